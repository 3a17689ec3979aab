import { expect, it } from "vitest";
import { HEADERS } from "../../shared/protocol/headers.ts";
import { TEST_ADDRESS, TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { REPLACED_TOKEN_LIFE, TOKEN_LIFE, TOKEN_RENEWAL } from "./sessions.ts";

async function signedIn(server: TestServer, token: string): Promise<number> {
  const window = new TestDevice(server);
  window.token = token;
  return (await window.post("accounts_get", {})).users.length;
}

it("renews a token and accepts the old one for another minute", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  await device.register("ada");
  const first = device.token;
  await device.post("accounts_get", {});
  expect(device.token).toBe(first);

  server.clock.now += TOKEN_RENEWAL;
  await device.post("accounts_get", {});
  const second = device.token;
  expect(second).not.toBe(first);
  // A request that was already running doesn't create a third token.
  const other = new TestDevice(server);
  other.token = first;
  await other.post("accounts_get", {});
  expect(other.token).toBe(first);

  expect(await signedIn(server, second)).toBe(1);
  server.clock.now += REPLACED_TOKEN_LIFE - 1;
  expect(await signedIn(server, first)).toBe(1);
  server.clock.now += 1;
  expect(await signedIn(server, first)).toBe(0);
  expect(await signedIn(server, second)).toBe(1);
  server.clock.now += TOKEN_LIFE;
  expect(await signedIn(server, second)).toBe(0);
});

it("keeps a device signed in if its renewed token was lost on the way", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  await device.register("ada");
  const first = device.token;
  server.clock.now += TOKEN_RENEWAL;
  await device.post("accounts_get", {});
  expect(device.token).not.toBe(first);

  device.token = first;
  server.clock.now += 2 * REPLACED_TOKEN_LIFE;
  expect((await device.post("accounts_get", {})).users).toHaveLength(1);
  expect(device.token).not.toBe(first);
  expect(await signedIn(server, device.token)).toBe(1);
});

it("gives no new access to someone who knew a device's session before another user signed in there", async () => {
  const server = testServer();
  const planter = new TestDevice(server);
  await planter.register("eve");
  const owner = planter.copy();
  const hash = await owner.register("ada");
  expect([await signedIn(server, planter.token), await signedIn(server, owner.token)]).toEqual([1, 2]);
  // Signing in again with the old session doesn't help either.
  const second = planter.copy();
  await second.register("mallory");
  expect(await second.post("load", {}, hash)).toHaveProperty("redirect_to_login");
  expect(await signedIn(server, owner.token)).toBe(2);
  server.clock.now += REPLACED_TOKEN_LIFE;
  expect([await signedIn(server, planter.token), await signedIn(server, owner.token)]).toEqual([0, 2]);
});

it("keeps the old session if the answer to a sign-in is lost, and signs out of both", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const lost = device.copy();
  await lost.register("bob");
  server.clock.now += 2 * REPLACED_TOKEN_LIFE;
  expect(await signedIn(server, device.token)).toBe(1);

  const window = device.copy();
  await device.post("login", { email: "bob@example.org", pass: "bob's password" });
  expect([await signedIn(server, device.token), await signedIn(server, window.token)]).toEqual([2, 1]);
  // The window's answer must not contain a session that replaces the newer one in their shared storage.
  const { token } = window;
  await window.send("logout", {}, hash, "logout");
  expect([window.token, await signedIn(server, token), await signedIn(server, device.token)]).toEqual([token, 0, 1]);
});

it("stores the session of an ordinary browser in a cookie that only works from the server's own pages", async () => {
  const server = testServer();
  const browse = (headers: Record<string, string>, fields: Record<string, string>) =>
    server.fetch(
      new Request(`${TEST_ADDRESS}/accounts`, { method: "POST", headers, body: new URLSearchParams(fields) }),
    );

  const ada = { proc: "register", name: "ada", email: "ada@example.org", pass: "ada's password" };
  const answer = await browse({ Origin: TEST_ADDRESS }, ada);
  const cookie = answer.headers.get("set-cookie") ?? "";
  expect(cookie).toMatch(/^dovenix_session=[\w-]{43}; Max-Age=\d+; Path=\/; HttpOnly; SameSite=Strict$/);
  expect(answer.headers.has(HEADERS.session)).toBe(false);
  expect(await answer.json()).toMatchObject({ success: "true", token: "" });

  const users = async (headers: Record<string, string>) => {
    const list = await browse({ Cookie: cookie.split(";")[0] ?? "", ...headers }, { proc: "accounts_get" });
    return ((await list.json()) as { users: unknown[] }).users.length;
  };
  expect(await users({ Origin: TEST_ADDRESS })).toBe(1);
  expect(await users({ Origin: "dovenix-desktop://app" })).toBe(0);
  expect(await users({})).toBe(0);

  const second = { ...ada, email: "a@example.org" };
  const forgetful = await browse({ Origin: TEST_ADDRESS }, { ...second, stay_logged_in: "0" });
  const untilTheEnd = forgetful.headers.get("set-cookie") ?? "";
  expect(untilTheEnd).not.toContain("Max-Age");
  const login = { ...second, proc: "login", stay_logged_in: "1" };
  const remembered = await browse({ Origin: TEST_ADDRESS, Cookie: untilTheEnd.split(";")[0] ?? "" }, login);
  expect(remembered.headers.get("set-cookie")).toContain("Max-Age");
});
