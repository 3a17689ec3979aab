import { expect, it } from "vitest";
import { ACCOUNT_SIGNED_OUT } from "../../shared/protocol/index.ts";
import { GUESS_LIMIT } from "../access/guesses.ts";
import { SHORT_SIGN_IN, TOKEN_RENEWAL } from "../access/sessions.ts";
import { TestDevice, testServer } from "../server/test-device.ts";

const ada = { name: "ada", email: "ada@example.org", icon: "" };
const bob = { name: "bob", email: "bob@example.org", icon: "" };

it("keeps the accounts of a device together, and separate from those of other devices", async () => {
  const server = testServer();
  const laptop = new TestDevice(server);
  const adasHash = await laptop.register("ada");
  const bobsHash = await laptop.register("bob");
  expect(adasHash).toMatch(/^[a-z0-9]{30}$/);
  expect((await laptop.post("accounts_get", {})).users).toEqual([ada, bob]);
  expect(await laptop.post("account_switch", { email: ada.email })).toEqual({ success: "true", hash: adasHash });

  const phone = new TestDevice(server);
  expect(await phone.post("accounts_get", {})).toEqual({ success: "true", users: [] });
  expect(await phone.post("load", {}, adasHash)).toEqual({ success: "false", redirect_to_login: "true" });
  const login = await phone.post("login", { email: "BOB@example.org", pass: "bob's password" });
  expect(login).toMatchObject({ success: "true", token: phone.token, hash: bobsHash, ...bob });
  expect(await phone.post("account_switch", { email: ada.email })).toMatchObject({ failure: ACCOUNT_SIGNED_OUT });
  expect(await phone.post("load", {}, adasHash)).toHaveProperty("redirect_to_login");
});

it("loads an empty account", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const answer = await device.post("load", {}, hash);
  expect(answer).toMatchObject({ success: "true", hash, ...ada, layout: "user", sync: 0, stack: {}, login_count: 1 });
  expect(answer).toHaveProperty("created", server.clock.now / 1000);
  expect(answer).toHaveProperty("settings._modified.quick_bar_origin", {});
  const notFound = { success: "false", not_found: "true" };
  expect(await device.post("load", {})).toEqual(notFound);
  expect(await device.post("load", {}, "x".repeat(30))).toEqual(notFound);
});

it("signs out automatically if the user didn't want to stay signed in", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  await device.register("ada");
  await device.post("register", { name: "bob", email: "bob@example.org", pass: "bob's password", stay_logged_in: 0 });
  server.clock.now += SHORT_SIGN_IN;
  expect((await device.post("accounts_get", {})).users).toEqual([ada]);
});

it("names every invalid field of a refused form and stores nothing", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const refused = await device.send("register", { name: " ", email: "ada", pass: "short" });
  expect(refused.status).toBe(200);
  expect(Object.keys((await refused.json()) as object)).toEqual(["success", "name", "email", "pass"]);
  expect(Object.keys(await device.post("register", {} as never))).toEqual(["success", "name", "email", "pass"]);

  // Only one of two simultaneous registrations gets the address.
  const answers = await Promise.all(
    ["one password", "two passwords"].map((pass) =>
      new TestDevice(server).post("register", { name: "ada", email: "Ada@example.org", pass }),
    ),
  );
  expect(answers.map(({ success }) => success).sort()).toEqual(["false", "true"]);
  expect(answers.find(({ success }) => success === "false")).toHaveProperty("email");

  const wrongPassword = await device.post("login", { email: "ada@example.org", pass: "wrong" });
  expect(wrongPassword).toEqual({ success: "false", pass: expect.any(String) });
  expect(await device.post("login", { email: "nobody@example.org", pass: "wrong" })).toEqual(wrongPassword);
  expect(device.token).toBe("");
});

it("blocks an e-mail address for a while after ten wrong passwords, wherever they come from", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  await device.register("ada");
  const login = (pass: string) => new TestDevice(server).post("login", { email: "ada@example.org", pass });
  for (let right = 0; right < 12; right++) expect(await login("ada's password")).toHaveProperty("hash");
  const answers = await Promise.all(Array.from({ length: GUESS_LIMIT.most + 1 }, () => login("wrong")));
  const messages = answers.map((answer) => ("pass" in answer ? answer.pass : ""));
  expect(new Set(messages.slice(0, -1)).size).toBe(1);
  expect(messages.at(-1)).toContain("Too many attempts");
  expect(await login("ada's password")).toHaveProperty("pass", messages.at(-1));
  server.clock.now += GUESS_LIMIT.within;
  expect(await login("ada's password")).toHaveProperty("hash");
});

it("signs out of one account, and ends the session with the last one", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hashes = [await device.register("ada"), await device.register("bob")] as const;
  const logout = (hash: string) => device.send("logout", {}, hash, "logout");
  expect(await (await logout(hashes[0])).json()).toEqual({ success: "true", token: "" });
  expect(await device.post("load", {}, hashes[0])).toHaveProperty("redirect_to_login");
  expect((await device.post("accounts_get", {})).users).toEqual([bob]);
  const old = device.copy();
  await logout(hashes[1]);
  expect(device.token).not.toBe(old.token);
  for (const window of [old, device]) expect((await window.post("accounts_get", {})).users).toEqual([]);
});

it("doesn't let a stranger lock out the owner, or gain more guesses by signing in elsewhere", async () => {
  const server = testServer();
  const owner = new TestDevice(server);
  const hash = await owner.register("ada");
  await owner.send("logout", {}, hash, "logout");
  const login = async (device: TestDevice, pass = "ada's password") =>
    "hash" in (await device.post("login", { email: "Ada@example.org", pass }));
  for (let guess = 0; guess < GUESS_LIMIT.most; guess++) await login(new TestDevice(server), "wrong");
  expect([await login(new TestDevice(server)), await login(owner)]).toEqual([false, true]);
  server.clock.now += GUESS_LIMIT.within;
  // The right password doesn't count as a guess, however often it is sent at once.
  const all = Array.from({ length: 3 * GUESS_LIMIT.most }, () => login(new TestDevice(server)));
  expect(new Set(await Promise.all(all))).toEqual(new Set([true]));

  for (let guess = 0; guess < GUESS_LIMIT.most; guess++) await login(owner, "wrong");
  await owner.register("bob");
  await owner.send("logout", {}, hash, "logout");
  expect(await login(owner)).toBe(false);
});

it("refuses an old password whose check was waiting while the password was changed", async () => {
  const server = testServer();
  const [owner, thief] = [new TestDevice(server), new TestDevice(server)];
  const hash = await owner.register("ada");
  const login = { email: "ada@example.org", pass: "ada's password" };
  const waiting = Array.from({ length: 40 }, () => thief.copy().post("login", login));
  await owner.post("account", { pass: login.pass, new_pass: "another password" }, hash);
  expect((await Promise.all(waiting)).at(-1)).not.toHaveProperty("hash");
});

it("makes a lost device delete the account's keys, but not devices signed out for other reasons", async () => {
  const server = testServer();
  const [owner, laptop] = [new TestDevice(server), new TestDevice(server)];
  const hash = await owner.register("ada");
  const login = { email: "ada@example.org", pass: "ada's password", stay_logged_in: "0" } as const;
  const pass = "another password";
  await laptop.post("login", login);
  await owner.post("account", { pass: login.pass, new_pass: pass }, hash);
  expect(await laptop.post("load", {}, hash)).toEqual({ success: "false", redirect_to_login: "true" });

  await laptop.post("login", { ...login, pass });
  server.clock.now += SHORT_SIGN_IN;
  expect(await laptop.post("load", {}, hash)).toEqual({ success: "false", redirect_to_login: "true" });
  await owner.post("revoke_other_tokens", { pass }, hash);
  const ended = { success: "false", redirect_to_login: "true", forget_keys: "true" };
  expect(await laptop.post("load", {}, hash)).toEqual(ended);
  // Signing in to another account there and out again doesn't change that, because a stranger could do so too.
  await laptop.send("logout", {}, await laptop.register("eve"), "logout");
  expect(await laptop.post("load", {}, hash)).toEqual(ended);
  // Neither does a sign-in there that is waiting for its code.
  await owner.post("twoFactor", { value: 1 }, hash);
  expect(await laptop.post("login", { ...login, pass })).toHaveProperty("confirm_email");
  expect(await laptop.post("sync", { sync: 0 }, hash)).toEqual(ended);
  await owner.post("twoFactor", { value: 0 }, hash);
  for (let guess = 0; guess < GUESS_LIMIT.most; guess++) await new TestDevice(server).post("login", login);
  expect(await laptop.post("login", { ...login, pass })).not.toHaveProperty("hash");
  server.clock.now += GUESS_LIMIT.within;
  await laptop.post("login", { ...login, pass });
  expect(await laptop.post("load", {}, hash)).toHaveProperty("stack");
});

it("signs out all other devices with the current password, including anyone with a copy of this session", async () => {
  const server = testServer();
  const [owner, phone, program] = [new TestDevice(server), new TestDevice(server), new TestDevice(server)];
  const hash = await owner.register("ada");
  await owner.register("bob");
  const login = { email: "ada@example.org", pass: "ada's password" };
  for (const device of [phone, program]) await device.post("login", login);
  await program.register("eve");
  const isIn = async (device: TestDevice) => "stack" in (await device.post("load", {}, hash));
  const thief = owner.copy();

  const { pass } = login;
  const refused = { success: "false", failure: expect.any(String), item: "pass", password_incorrect: "true" };
  expect(await owner.post("revoke_other_tokens", { pass: "wrong" }, hash)).toEqual(refused);
  expect([await isIn(phone), await isIn(program)]).toEqual([true, true]);
  expect(await owner.post("revoke_other_tokens", { pass }, hash)).toEqual({ success: "true", revoked_count: 2 });
  expect([await isIn(phone), await isIn(program)]).toEqual([false, false]);
  expect((await program.post("accounts_get", {})).users).toHaveLength(1);

  // Until the new session arrives, the old one is the owner's only one. Whatever a thief does with it in the meantime
  // ends too.
  const lair = thief.copy();
  await lair.register("mallory");
  expect([await isIn(lair), await isIn(thief)]).toEqual([true, true]);
  expect([await isIn(owner), await isIn(thief), await isIn(lair)]).toEqual([true, false, false]);
  await phone.post("login", login);
  server.clock.now += TOKEN_RENEWAL;
  for (let request = 0; request < 2; request++) expect([await isIn(owner), await isIn(phone)]).toEqual([true, true]);

  const other = owner.copy();
  expect(await owner.post("revoke_all_tokens", { pass }, hash)).toEqual({ success: "true", revoked_count: 2 });
  expect([await isIn(owner), await isIn(phone), await isIn(other)]).toEqual([false, false, false]);
  expect((await owner.post("accounts_get", {})).users).toEqual([bob]);
  expect((await other.post("accounts_get", {})).users).toEqual([]);

  // Being signed in doesn't help to guess the password.
  await phone.post("login", login);
  for (let guess = 0; guess < GUESS_LIMIT.most; guess++) await phone.post("revoke_all_tokens", { pass: "x" }, hash);
  expect(await phone.post("revoke_all_tokens", { pass }, hash)).toHaveProperty("failure", expect.stringMatching("Too"));
});
