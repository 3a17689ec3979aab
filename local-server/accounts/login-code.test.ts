import { expect, it } from "vitest";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { CODE_LIFE, MAX_WRONG_CODES } from "./mailed-codes.ts";

const MINUTE = 60_000;
const PASSWORD = { email: "ada@example.org", pass: "ada's password" };

interface Account {
  server: TestServer;
  /** A device on which the account is signed in */
  home: TestDevice;
  hash: string;
}

async function makeAccount(): Promise<Account> {
  const server = testServer();
  const home = new TestDevice(server);
  const hash = await home.register("ada");
  await home.post("twoFactor", { value: 1 }, hash);
  return { server, home, hash };
}

const codeIn = (server: TestServer) => /^\d{6}$/m.exec(server.outbox.list()[0]!.text)![0];
const opens = async (device: TestDevice, hash: string) => "stack" in (await device.post("load", {}, hash));

it("with the password alone, only allows listing the account and signing out", async () => {
  const { hash, home, server } = await makeAccount();
  expect(await home.post("login", PASSWORD)).not.toHaveProperty("confirm_email");
  const device = new TestDevice(server);
  const other = await device.register("bob");
  expect(await device.post("login", PASSWORD)).toMatchObject({ success: "true", hash, confirm_email: "true" });
  expect(await device.post("load", {}, hash)).toEqual({
    success: "false",
    confirm_email: "true",
    email: PASSWORD.email,
  });
  expect(await device.post("sync", { sync: 0 }, hash)).toMatchObject({ redirect_to_login: "true" });
  expect(await device.post("revoke_all_tokens", { pass: PASSWORD.pass }, hash)).toHaveProperty("redirect_to_login");
  expect(await device.post("account_switch", { email: PASSWORD.email })).toMatchObject({ hash, confirm_email: "true" });
  server.database.run("INSERT INTO collection (account, folder, path, title, created) VALUES (1, 0, 'garden', '', 0)");
  const stranger = new TestDevice(server);
  await stranger.post("login", PASSWORD);
  expect(await stranger.postTo("/w/garden", "reminder_list", { sync: "" })).toHaveProperty("redirect_to_login");
  const { users } = await device.post("accounts_get", {});
  expect(users.map(({ confirm_email, name }) => [name, confirm_email])).toEqual([
    ["bob", undefined],
    ["ada", "true"],
  ]);
  await device.post("logout", {}, hash);
  expect((await device.post("accounts_get", {})).users).toHaveLength(1);
  expect(await opens(device, other)).toBe(true);
});

it("opens with the code from the e-mail, even after another sign-in, for as long as the user has chosen", async () => {
  const { hash, server } = await makeAccount();
  const device = new TestDevice(server);
  await device.post("login", { ...PASSWORD, stay_logged_in: 0 });
  const sent = { success: "true", sent: server.clock.now / 1000, address_fixed: "true" };
  expect(await device.post("login_code_send", {}, hash)).toEqual(sent);
  server.clock.now += 2 * MINUTE;
  await device.register("bob");
  // The page was reloaded. The first code is still valid.
  expect(await device.post("login_code_send", {}, hash)).toEqual(sent);
  const [first, count] = [codeIn(server), server.outbox.list().length];
  expect(await device.post("login_code_send", { resend: 1 }, hash)).toMatchObject({ success: "true" });
  expect(server.outbox.list()).toHaveLength(count + 1);
  const code = codeIn(server);
  if (code !== first)
    expect(await device.post("login_code_verify", { otp: first }, hash)).toHaveProperty("validation", "wrong");
  const stranger = new TestDevice(server);
  expect(await stranger.post("login_code_verify", { otp: code }, hash)).toHaveProperty("redirect_to_login");
  expect(await device.post("login_code_verify", { otp: code }, hash)).toMatchObject({ validation: "success", hash });
  expect(await opens(device, hash)).toBe(true);
  expect(await device.post("login_code_send", {}, hash)).toHaveProperty("signed_in", "true");
  server.clock.now += 25 * 60 * MINUTE;
  expect(await opens(device, hash)).toBe(false);
});

it.each<[string, (account: Account, device: TestDevice) => unknown]>([
  ["has expired", ({ server }) => (server.clock.now += CODE_LIFE)],
  [
    "follows too many wrong ones",
    async ({ hash, server }, device) => {
      const wrong = codeIn(server) === "000000" ? "000001" : "000000";
      for (let tries = 0; tries < MAX_WRONG_CODES; tries++)
        await device.post("login_code_verify", { otp: wrong }, hash);
    },
  ],
  [
    "was requested before the account was signed out everywhere else",
    ({ hash, home }) => home.post("revoke_other_tokens", { pass: PASSWORD.pass }, hash),
  ],
])("refuses a code that %s", async (_case, happens) => {
  const account = await makeAccount();
  const { hash, server } = account;
  const device = new TestDevice(server);
  await device.post("login", PASSWORD);
  await device.post("login_code_send", {}, hash);
  await happens(account, device);
  const answer = await device.post("login_code_verify", { otp: codeIn(server) }, hash);
  expect(answer).not.toHaveProperty("validation", "success");
  expect(await opens(device, hash)).toBe(false);
});

it("sends the code to another address only from a device that the account knows, and only while its address hasn't been confirmed", async () => {
  const { hash, home, server } = await makeAccount();
  const email = "ada@elsewhere.example";
  const device = new TestDevice(server);
  await device.post("login", PASSWORD);
  expect(await device.post("login_code_send", { email }, hash)).toHaveProperty("failure", "email_other");

  await home.post("logout", {}, hash);
  await home.post("login", PASSWORD);
  expect(await home.post("login_code_send", { email: "ada@" }, hash)).toHaveProperty("failure", "email_invalid");
  expect(await home.post("login_code_send", { email }, hash)).toHaveProperty("success", "true");
  expect(server.outbox.list()[0]).toHaveProperty("to", email);
  await home.post("login_code_verify", { otp: codeIn(server) }, hash);
  expect(await home.post("load", {}, hash)).toHaveProperty("email", email);

  await home.post("logout", {}, hash);
  await home.post("login", { ...PASSWORD, email });
  expect(await home.post("login_code_send", { email: "a@b.example" }, hash)).toHaveProperty("failure", "email_other");
});
