import { beforeEach, expect, it } from "vitest";
import type { PostOf } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let owner: TestDevice;
let hash: string;
let folder: number;

async function add(nickname: string): Promise<number> {
  const answer = await owner.post("new", { parent_id: 0, is_url: "false", nickname, value: "" }, hash);
  return "stack_id" in answer ? answer.stack_id : 0;
}

beforeEach(async () => {
  server = testServer();
  owner = new TestDevice(server);
  hash = await owner.register("ada");
  folder = await add("Balcony");
});

type Check = PostOf<"checkShareURL">;
const check = (path: string, more: Partial<Check> = {}) =>
  owner.post("checkShareURL", { stack_id: folder, path, web_feed_name: "", password: "", sync: 0, ...more }, hash);
const turn = (enabled: "true" | "") => owner.post("webfeed_enabled", { stack_id: folder, enabled }, hash);
const setPassword = (password: string) => owner.post("webfeed_password", { stack_id: folder, password }, hash);
const visit = (path: string, device = new TestDevice(server)) => device.postTo(`/w/${path}`, "load", {});
const shares = async () => {
  const answer = await owner.post("load", {}, hash);
  return "web_feeds" in answer ? answer.web_feeds : undefined;
};

it("publishes a folder under the name in its address once it is switched on", async () => {
  const answer = await check("  My   Garden ", { publish: 1, web_feed_name: "Balcony garden" });
  const share = { stack_id: folder, path: "my-garden", web_feed_name: "Balcony garden", publish: 0, password: "" };
  expect(answer).toMatchObject({ success: "true", path: "my-garden" });
  expect(answer).not.toHaveProperty("taken");
  // Other windows are notified.
  expect(answer).toHaveProperty("updateSync.1.value", { [folder]: share });
  expect(await shares()).toEqual({ [folder]: share });
  expect(await visit("my-garden")).toMatchObject({ disabled: "true" });

  expect(await turn("true")).toMatchObject({ publish: 1 });
  expect(await visit("My-Garden")).toMatchObject({ name: "Balcony garden", parent_id: folder });
  // A page that doesn't know about it yet doesn't unpublish or rename it.
  await check("new garden", { publish: 0, web_feed_name: "Old" });
  expect([await visit("new-garden"), await visit("my-garden")]).toMatchObject([
    { name: "Balcony garden" },
    { not_found: "true" },
  ]);
  expect(await turn("")).toMatchObject({ publish: 0 });
  expect(await visit("new-garden")).toMatchObject({ disabled: "true" });

  // The state after encrypting the account
  server.database.run("UPDATE collection SET path = '/1', title = ''");
  await check("garden");
  expect(await shares()).toMatchObject({ [folder]: { web_feed_name: "Balcony" } });
});

it("uses each name only once, and releases that of a deleted folder", async () => {
  await check("garden");
  const other = await add("Other");
  expect(await check("Garden", { stack_id: other })).toMatchObject({ path: "", taken: "true" });
  await check("other", { stack_id: other });
  expect(await check("garden", { stack_id: other })).toMatchObject({ path: "other", taken: "true" });
  for (const path of ["ab-c", "über uns", "a".repeat(106)]) {
    expect(await check(path), path).toHaveProperty("code", "malformed");
  }
  const removed = await owner.post("remove", { stack_id: folder, sync: 0 }, hash);
  expect(removed).toHaveProperty("updateSync");
  expect(Object.keys((await shares())!)).toEqual([String(other)]);
  expect(await check("garden", { stack_id: other })).toMatchObject({ path: "garden" });

  const made = await owner.post("generateShareURL", { stack_id: other, password: "" }, hash);
  expect(made).toHaveProperty("path", expect.stringMatching(/^[a-z\d]{10}$/));
  // The whole account can have a page too.
  await check("everything", { stack_id: 0 });
  expect((await shares())![0]).toMatchObject({ path: "everything", web_feed_name: "ada" });
});

it("asks for a password again after it was removed, or when the owner requests that", async () => {
  await check("garden", { password: "tidewater" });
  await turn("true");
  const device = new TestDevice(server);
  const enter = (password: string) => device.postTo("/w/garden", "web_feed_password", { password });
  expect(await visit("garden", device)).toMatchObject({ password_required: "true" });
  expect(await enter("tidewater")).toMatchObject({ success: "true" });
  await check("garden-2", { password: "true" });
  await check("garden", { password: "" });
  expect(await visit("garden", device)).toHaveProperty("stack");
  expect(await visit("garden")).toMatchObject({ password_required: "true" });

  await owner.post("webfeed_reset_visitors", { stack_id: folder }, hash);
  expect(await visit("garden", device)).toMatchObject({ password_required: "true" });
  await enter("tidewater");
  expect(await setPassword("")).toMatchObject({ password: "" });
  expect(await visit("garden")).toHaveProperty("stack");
  expect(await setPassword("lamplight")).toMatchObject({ password: "true" });
  expect(await visit("garden", device)).toMatchObject({ password_required: "true" });
});

it("only removes the address when the name is cleared, and refuses settings that would lock out the owner", async () => {
  await check("garden", { password: "tidewater" });
  await turn("true");
  const set = (scene: "kiosk" | "branding", key: string, value: string) =>
    owner.postTo("/w/garden", "web_feed_setting", { scene, key, value });
  await set("kiosk", "autoActivate", "1");
  await set("kiosk", "enabled", "1");
  expect(await set("branding", "wordmark", "Balcony")).toMatchObject({ settings: { kiosk: { enabled: 1 } } });
  expect(await check(" ")).toMatchObject({ path: "", removed: "true" });
  expect(await shares()).toEqual({});
  expect(await turn("true")).toHaveProperty("code", "unknown_collection");
  const { path } = server.database.one<{ path: string }>("SELECT path FROM collection")!;
  expect(await owner.post("web_feed_load", { name: path })).toHaveProperty("code", "unknown_collection");

  await check("garden");
  expect(await visit("garden")).toMatchObject({ disabled: "true" });
  const settings = { kiosk: {}, branding: { wordmark: "Balcony" } };
  expect(await visit("garden", owner)).toMatchObject({ web_feed_publish: 0, settings });
  expect((await shares())![folder]).toMatchObject({ password: "" });
});

it("shares nothing of an encrypted account", async () => {
  await check("garden");
  server.database.run("UPDATE account SET key_check = 'sealed', ete_index = 1");
  for (const answer of [await check("other"), await turn("true"), await setPassword("a")]) {
    expect(answer).toHaveProperty("code", "encrypted");
  }
  expect(await visit("garden", owner)).toMatchObject({ not_found: "true" });
});

it("saves the settings that administrators choose for a collection, and refuses unknown ones", async () => {
  await check("garden");
  const post = (scene: "access" | "display", key: string, value: string, device = owner) =>
    device.postTo("/w/garden", "web_feed_setting", { scene, key, value });
  expect(await post("access", "mode", "restricted")).toMatchObject({ settings: { access: { mode: "restricted" } } });
  expect(await post("display", "backgroundBlur", "7")).toMatchObject({ settings: { display: { backgroundBlur: 7 } } });
  for (const [key, value] of [
    ["mode", "everybody"],
    ["backgroundBlur", "7"],
    ["requestRead", ""],
  ] as const) {
    expect(await post("access", key, value), key).toHaveProperty("code", "malformed");
  }
  expect(await owner.postTo("/w/garden", "web_feed_remove_setting", { scene: "access", key: "mode" })).toHaveProperty(
    "settings.access",
    {},
  );
  expect(await post("access", "mode", "public", new TestDevice(server))).toHaveProperty("success", "false");
});
