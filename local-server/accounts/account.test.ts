import { beforeEach, expect, it } from "vitest";
import type { PostOf } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

const PASS = "ada's password";
const GIF = new File(["GIF89a\x01\0\x01\0\0\0\0"], "me.gif");

let server: TestServer;
let device: TestDevice;
let hash: string;

beforeEach(async () => {
  server = testServer();
  device = new TestDevice(server);
  hash = await device.register("ada");
});

const change = (fields: PostOf<"account">) => device.post("account", { sync: 0, ...fields }, hash);
const eventsOf = (answer: object) =>
  (answer as { updateSync: { key: string; value: unknown }[] }).updateSync.map(({ key, value }) => [key, value]);

it("saves a new name immediately, and everything else with the current password", async () => {
  const renamed = await change({ name: " Ada L. " });
  expect(renamed).toMatchObject({ success: "true", name: "Ada L." });
  expect(eventsOf(renamed)).toEqual([["name", "Ada L."]]);

  const wrong = {
    success: "false",
    failure: expect.stringMatching("password"),
    item: "pass",
    password_incorrect: "true",
  };
  for (const fields of [{ email: "ada@example.com" }, { new_pass: "another password" }]) {
    expect(await change(fields)).toMatchObject(wrong);
    expect(await change({ ...fields, pass: "wrong" })).toMatchObject(wrong);
  }
  expect(await change({ email: "ada@example.com", pass: PASS })).toHaveProperty("email", "ada@example.com");
  expect(await device.post("load", {}, hash)).toMatchObject({ name: "Ada L.", email: "ada@example.com" });
});

it.each([
  ["a missing name", { name: " " }, "name"],
  ["a missing address", { email: "ada" }, "email"],
  ["the address of another user", { email: "BOB@example.org" }, "email"],
  ["a short password", { new_pass: "short" }, "new_pass"],
  ["a short password if long ones are required", { new_pass: "eleven char" }, "new_pass", "strongPassword"],
] as const)("refuses %s and names the field", async (_case, fields, item, setting?) => {
  await new TestDevice(server).register("bob");
  if (setting) await device.post(setting, { value: 1 }, hash);
  const before = server.database.one("SELECT * FROM account WHERE hash = ?", hash);
  const answer = await change({ ...fields, pass: PASS });
  expect(answer).toMatchObject({ success: "false", failure: expect.any(String), item, settings: "true" });
  expect(server.database.one("SELECT * FROM account WHERE hash = ?", hash)).toEqual(before);
});

it("signs out all other devices after a change of the password, and repeats the answer if it was lost", async () => {
  const phone = new TestDevice(server);
  await phone.post("login", { email: "ada@example.org", pass: PASS });
  const request = { new_pass: "another password", pass: PASS, request_id: "one" };
  server.faults.set({ kind: "lost", times: 1 });
  await expect(change(request)).rejects.toThrow("lost");
  expect(await change(request)).toHaveProperty("success", "true");
  expect(await phone.post("load", {}, hash)).toHaveProperty("redirect_to_login");
  expect(await device.post("load", {}, hash)).toHaveProperty("stack");
  expect(await phone.post("login", { email: "ada@example.org", pass: PASS })).toHaveProperty("success", "false");
  expect(await phone.post("login", { email: "ada@example.org", pass: "another password" })).toHaveProperty("hash");
});

it("notifies other windows when the picture is changed or removed", async () => {
  const { icon } = (await (await device.send("account_icon", { file: GIF }, hash)).json()) as { icon: string };
  const removed = await device.post("account_icon_remove", { sync: 0 }, hash);
  expect(eventsOf(removed)).toEqual([
    ["icon", icon],
    ["icon", ""],
  ]);
  expect(await device.post("load", {}, hash)).toHaveProperty("icon", "");
});
