import { expect, it } from "vitest";
import { encodeFolderId } from "../../shared/bookmarks/index.ts";
import { type AnswerOf, DEVICE_CODE_LIFE } from "../../shared/protocol/index.ts";
import { GUESS_LIMIT } from "../access/guesses.ts";
import { TEST_ADDRESS, TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { addNotification, NOTIFICATION_LIFE } from "./notifications.ts";
import { RECOVERY_LIFE } from "./recovery.ts";

const email = "ada@example.org";
const pass = "ada's password";

async function makeAccount() {
  const server = testServer();
  const home = new TestDevice(server);
  return { server, home, hash: await home.register("ada"), device: new TestDevice(server) };
}

const opens = async (device: TestDevice, hash: string) => "stack" in (await device.post("load", {}, hash));

/** Requests a recovery link, and returns its path. */
async function recoveryPath(server: TestServer, device: TestDevice): Promise<string> {
  expect(await device.postTo("/forgot", "recovery_send", { email })).toEqual({ success: "true" });
  const [, path] = new RegExp(`^${TEST_ADDRESS}(/forgot/recover/[a-z0-9]{30})$`, "m").exec(
    server.outbox.list()[0]!.text,
  )!;
  return path!;
}

const recover = (device: TestDevice, path: string, fields: object) =>
  device.postTo(path, "recover", fields) as Promise<Exclude<AnswerOf<"recover">, { failure: string }>>;

it("sets a new password once with a link from an e-mail, and signs out everywhere else", async () => {
  const { device, hash, home, server } = await makeAccount();
  await home.post("twoFactor", { value: 1 }, hash);
  const path = await recoveryPath(server, device);
  expect(await recover(device, path, { load: 1 })).toEqual({ success: "true", valid: 1, email });
  const change = { pass: "a new password", stayLoggedIn: 1, change_password: "true" };
  expect(await recover(device, path, { ...change, pass: "short" })).toMatchObject({
    success: "false",
    failure: "pass",
  });
  expect(await recover(device, path, change)).toMatchObject({ success: "true", valid: 1, hash });
  expect([await opens(device, hash), await opens(home, hash)]).toEqual([true, false]);
  expect(await recover(device, path, change)).toEqual({ success: "true", valid: 0, used: 1 });
  const login = (typed: string) => new TestDevice(server).post("login", { email, pass: typed });
  expect(await login(pass)).toHaveProperty("success", "false");
  expect(await login("a new password")).toHaveProperty("success", "true");
});

it("accepts the new password immediately, however many wrong ones were tried before, and keeps that session signed in", async () => {
  const { device, hash, home, server } = await makeAccount();
  const login = (typed: string) => new TestDevice(server).post("login", { email, pass: typed });
  for (let guess = 0; guess <= GUESS_LIMIT.most; guess++) await login("wrong");
  expect(await login(pass)).toHaveProperty("success", "false");
  const path = await recoveryPath(server, device);
  await recover(device, path, { pass: "a new password", stayLoggedIn: 1, change_password: "true" });
  expect(await home.post("login", { email, pass: "a new password" })).toHaveProperty("success", "true");
  expect([await opens(device, hash), await opens(home, hash)]).toEqual([true, true]);
});

it("answers the same for every address if the password was forgotten, and refuses the link after an hour", async () => {
  const { device, home, server } = await makeAccount();
  const path = await recoveryPath(server, device);
  expect(await device.postTo("/forgot", "recovery_send", { email })).toMatchObject({ failure: "email_throttled" });
  expect(await device.postTo("/forgot", "recovery_send", { email: "bob@example.org" })).toEqual({ success: "true" });
  expect(server.outbox.list()[0]!.text).not.toContain("/recover/");
  // One kind of e-mail doesn't affect the limit of another.
  const request = "r".repeat(43);
  expect(await device.post("email_login_send", { email, request })).toHaveProperty("success", "true");
  server.clock.now += RECOVERY_LIFE;
  expect(await recover(home, path, { load: 1 })).toEqual({ success: "true", valid: 0 });
});

it("signs in another device with a code, once and within five minutes", async () => {
  const { device, hash, home, server } = await makeAccount();
  await home.post("twoFactor", { value: 1 }, hash);
  const start = async () =>
    (await home.post("qr_auth_start", { account: hash, confirm: "1" })) as { code: string; monitor: string };
  const stateOf = async (secrets: { code: string; monitor: string }) =>
    (await device.post("qr_auth_status", secrets)).state;
  expect(await device.post("qr_auth_start", { account: hash, confirm: "1" })).toHaveProperty("redirect_to_login");
  await device.register("bob");
  expect(await device.post("qr_auth_start", { account: hash, confirm: "1" })).toHaveProperty("success", "false");

  const { code, monitor } = await start();
  expect(await device.post("qr_auth_login", { code })).toEqual({ success: "true", name: "ada", email, icon: "" });
  expect([await stateOf({ code, monitor }), await stateOf({ code, monitor: code })]).toEqual(["waiting", "expired"]);
  expect(await device.post("qr_auth_login", { code, confirm: "1" })).toMatchObject({ success: "true", hash });
  expect([await opens(device, hash), await stateOf({ code, monitor })]).toEqual([true, "used"]);
  const stranger = new TestDevice(server);
  expect(await stranger.post("qr_auth_login", { code, confirm: "1" })).toHaveProperty("failure", "device_code_closed");

  const [canceled, ended, late] = [await start(), await start(), await start()];
  await home.post("qr_auth_cancel", { ...canceled, monitor: "guessed" });
  expect(await stateOf(canceled)).toBe("waiting");
  await home.post("qr_auth_cancel", canceled);
  server.clock.now += DEVICE_CODE_LIFE;
  expect([await stateOf(canceled), await stateOf(late)]).toEqual(["expired", "expired"]);
  expect(await stranger.post("qr_auth_login", { code: ended.code })).toHaveProperty("success", "false");
});

it.each<[string, (home: TestDevice, hash: string) => Promise<unknown>]>([
  ["the account is signed out elsewhere", (home, hash) => home.post("revoke_other_tokens", { pass }, hash)],
  ["its address changes", (home, hash) => home.post("account", { email: "ada@new.example", pass }, hash)],
])("revokes every pending way of signing in when %s", async (_case, change) => {
  const { device, hash, home, server } = await makeAccount();
  const path = await recoveryPath(server, device);
  const request = "r".repeat(43);
  await device.post("email_login_send", { email, request });
  const code = /^\d{6}$/m.exec(server.outbox.list()[0]!.text)![0];
  const made = (await home.post("qr_auth_start", { account: hash, confirm: "1" })) as { code: string };
  await change(home, hash);
  expect(await recover(device, path, { load: 1 })).toHaveProperty("valid", 0);
  expect(await device.post("email_login_verify", { request, code, stayLoggedIn: 1 })).toHaveProperty("failure");
  expect(await device.post("qr_auth_login", { code: made.code, confirm: "1" })).toHaveProperty("failure");
});

it("opens the account from a notification: with its password, or immediately if it is signed in", async () => {
  const { device, hash, home, server } = await makeAccount();
  const item = { parent_id: 0, nickname: "Garden", is_url: "false", value: "" } as const;
  const { stack_id } = (await home.post("new", item, hash)) as { stack_id: number };
  const target = `#~/${encodeFolderId(stack_id)}`;
  const { now } = server.clock;
  const path = addNotification(server.database, { account: 1, text: "Water it", target }, now);
  const notification_hash = path.slice("/notify/".length);
  expect(await device.post("notify_get", { notification_hash })).toEqual({
    ...{ success: "true", card: "true", text: "Water it" },
    ...{ name: "ada", email, icon: "" },
  });
  expect(await home.post("notify_get", { notification_hash })).toMatchObject({ logged_in: "true", hash, target });
  const wrong = await device.post("notify_login", { notification_hash, password: "guessed" });
  expect(Object.keys(wrong)).toEqual(["success", "password"]);
  expect(await device.post("notify_login", { notification_hash, password: pass })).toMatchObject({ hash, target });
  expect(await opens(device, hash)).toBe(true);

  const stranger = new TestDevice(server);
  await home.post("remove", { stack_id }, hash);
  expect(await stranger.post("notify_get", { notification_hash })).toEqual({ success: "true", gone: "true" });
  server.clock.now += NOTIFICATION_LIFE;
  expect(await stranger.post("notify_get", { notification_hash })).toEqual({ success: "false", expired: "true" });
});

it("deletes an account with all of its data, and nothing of others", async () => {
  const { device, hash, home, server } = await makeAccount();
  const other = await home.register("bob");
  const picture = (color: string) => new File([`GIF89a\x01\0\x01\0\0\0\0;${color}`], "a.gif");
  const { database } = server;
  for (const [owner, color] of [
    [hash, "red"],
    [hash, "blue"],
    [other, "blue"],
  ] as const) {
    const item = { parent_id: 0, nickname: color, is_url: "true", value: "https%253A%252F%252Fa.example" } as const;
    const { stack_id } = (await home.post("new", item, owner)) as { stack_id: number };
    await home.send("stack_icon", { stack_id, format: "gif", file: picture(color) }, owner);
  }
  expect(database.all("SELECT name FROM picture")).toHaveLength(2);
  await device.post("login", { email, pass });
  await recoveryPath(server, device);

  expect(await home.post("terminate", { pass: "guessed" }, hash)).toHaveProperty("item", "pass");
  expect(await opens(home, hash)).toBe(true);
  expect(await home.post("terminate", { pass }, hash)).toHaveProperty("success", "true");
  expect(await opens(home, other)).toBe(true);
  expect(database.all("SELECT name FROM picture")).toHaveLength(1);
  const tables = database.all<{ name: string }>(
    `SELECT item.name FROM sqlite_schema AS item, pragma_table_info(item.name) AS part
     WHERE item.type = 'table' AND part.name = 'account'`,
  );
  expect(tables.length).toBeGreaterThan(10);
  for (const { name } of tables) expect(database.all(`SELECT * FROM ${name} WHERE account = 1`), name).toEqual([]);
  expect(database.all("SELECT * FROM email_login WHERE email = ?", email)).toEqual([]);
  expect(server.outbox.list()).toEqual([]);
  for (const name of ["load", "sync", "onboarded"] as const) {
    const answer = await device.post(name, { sync: 0, value: 1 }, hash);
    expect(answer, name).toMatchObject({ success: "false", not_found: "true" });
  }
});
