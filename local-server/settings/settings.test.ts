/*
 * Tests the procedures for settings and app values, and the forwarding address, with a simulated
 * device that posts to a test server. Each test starts its own server and registers its own
 * accounts, so nothing carries over between them. Changes are posted first, then checked in their
 * own answer or in a later read. The server's clock moves when a test moves it, which makes the
 * times of changes exact.
 */
import { expect, it } from "vitest";
import { HEADERS } from "../../shared/protocol/headers.ts";
import { AUTO_FORWARD_PATH } from "../../shared/protocol/index.ts";
import { TEST_ADDRESS, TestDevice, testServer } from "../server/test-device.ts";

it("stores each setting in its group with the time of the change, and notifies other windows", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const folder = await device.post("new", { parent_id: 0, is_url: "false", nickname: "Folder", value: "" }, hash);
  const id = "stack_id" in folder ? folder.stack_id : 0;
  await device.post("language", { value: "de-AT" }, hash);
  await device.post("javascriptBookmarksEnabled", { value: 1 }, hash);
  // Nothing has stored `sticky_toggle` yet, so this 1 is the default that `readSettings` fills in.
  expect(await device.post("load", {}, hash)).toMatchObject({ settings: { ui: { sticky_toggle: 1 } } });
  await device.post("sticky_toggle", { value: 1 }, hash);
  // Without this step, one time shared by all settings would pass the check of `_modified` below.
  server.clock.now += 1000;
  // The folder and three settings took the numbers 1 to 4, so `sync: 4` leaves just the fifth
  // event, which is this change.
  const answer = await device.post("sticky_toggle", { value: 0, sync: 4 }, hash);
  expect(answer).toMatchObject({
    success: "true",
    updateSync: [{ seq: 5, event_action: "edit", table: "settings", key: "sticky_toggle", value: 0 }],
  });
  await device.post("pinnedFolder", { value: id }, hash);

  // The language was posted as `de-AT` but is stored as `de`.
  const loaded = await device.post("load", {}, hash);
  const { now } = server.clock;
  expect(loaded).toMatchObject({
    settings: {
      config: { language: "de", javascriptBookmarksEnabled: 1 },
      ui: { sticky_toggle: 0, pinnedFolder: id },
      _modified: { config: { language: now - 1000 }, ui: { sticky_toggle: now } },
    },
  });
  expect(await device.post("sticky_toggle", { value: "x" }, hash)).toHaveProperty("success", "false");
});

it("answers a change of the look with all settings, and refuses unknown ones", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  // The cast lets invalid combinations past the type check, so that the server has to refuse them.
  const look = (proc: "displaySetting" | "mixBlendMode", key: string, value: string) =>
    device.post(proc, { scene: "display", key, value, sync: 0 } as never, hash);
  await device.post("moveConfirmation", { value: 1 }, hash);
  // `sync: 0` asks for all events, so the earlier change is listed too. `newsletter` was never
  // posted: it comes from the account's row.
  expect(await look("displaySetting", "stackTextColor", "#AABBCC")).toMatchObject({
    success: "true",
    updateSync: [{ key: "moveConfirmation" }, { table: "settings", key: "stackTextColor", value: "#aabbcc" }],
    settings: { config: { moveConfirmation: 1, reminders: 1, newsletter: 0 }, display: { stackTextColor: "#aabbcc" } },
  });
  // `language` is a valid setting, but it has its own procedure and must not be reachable through
  // a shared one.
  for (const [proc, key, value] of [
    ["displaySetting", "stackTextColor", "red"],
    ["displaySetting", "stackBackgroundOpacity", "101"],
    ["displaySetting", "mixBlendMode", "screen"],
    ["displaySetting", "language", "de"],
    ["mixBlendMode", "mixBlendMode", "normal"],
  ] as const) {
    expect(await look(proc, key, value), `${key}: ${value}`).toHaveProperty("code", "malformed");
  }
  expect(await device.post("motionPreference", { value: 3 }, hash)).toHaveProperty("code", "malformed");
});

it("stores the values of apps separately", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const value = { size: 3, list: ["ä", null] };
  expect(await device.post("app_data_set", { app_key: "clock", data: JSON.stringify(value) }, hash)).toEqual({
    success: "true",
    value,
  });
  // This value has no `list`, which must survive: keys are merged into the stored value instead of
  // replacing it.
  await device.post("app_data_set", { app_key: "clock", data: '{"size":4}' }, hash);
  const read = async (app_key: string, data_keys: string) => {
    const answer = await device.post("app_data_get", { app_key, data_keys }, hash);
    return "list" in answer && answer.list;
  };
  expect(await read("clock", "size,list,none")).toEqual({ size: 4, list: ["ä", null] });
  expect(await read("calendar", "size")).toEqual({});
  // An array is valid JSON but has no keys to merge; the other two can't be parsed.
  for (const data of ["[]", "x", "{}}"]) {
    expect(await device.post("app_data_set", { app_key: "clock", data }, hash)).toHaveProperty("success", "false");
  }
});

it("redirects to the account that was open last, or to the only one", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  // Builds the headers for each call, so that they carry the token that the device has at that
  // time.
  const forward = async () => {
    const headers = { [HEADERS.nativeSession]: "1", [HEADERS.session]: device.token };
    return (await server.fetch(new Request(TEST_ADDRESS + AUTO_FORWARD_PATH, { headers }))).json();
  };
  expect(await forward()).toEqual({});
  const ada = await device.register("ada");
  expect(await forward()).toEqual({ account: ada });
  const bob = await device.register("bob");
  // Two accounts and none opened yet: the target would be ambiguous. The `load` below counts as
  // opening one.
  expect(await forward()).toEqual({});
  await device.post("load", {}, bob);
  expect(await forward()).toEqual({ account: bob });
});
