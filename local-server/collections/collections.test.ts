import { beforeEach, expect, it } from "vitest";
import type { StackMap } from "../../shared/bookmarks/stack-record.ts";
import type { AnswerOf, PostOf, ProcedureName } from "../../shared/protocol/index.ts";
import { accountByEmail } from "../access/accounts.ts";
import { GUESS_LIMIT } from "../access/guesses.ts";
import { Passwords, TEST_PASSWORD_COST } from "../access/passwords.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let owner: TestDevice;
let hash: string;
/** The published folder, a subfolder, a link in that, and private items of the owner */
let ids: { shared: number; inner: number; link: number; own: number; secret: number };

const newItem = (parent_id: number, nickname: string, is_url: "true" | "false" = "false") =>
  ({ parent_id, is_url, nickname, value: is_url === "true" ? "https%253A%252F%252Fa.example" : "" }) as const;

async function add(parent: number, nickname: string, is_url?: "true" | "false"): Promise<number> {
  const answer = await owner.post("new", newItem(parent, nickname, is_url), hash);
  return "stack_id" in answer ? answer.stack_id : 0;
}

beforeEach(async () => {
  server = testServer();
  owner = new TestDevice(server);
  hash = await owner.register("ada");
  const shared = await add(0, "Shared");
  const own = await add(0, "Own");
  const inner = await add(shared, "Inner");
  ids = { shared, own, inner, link: await add(inner, "Link", "true"), secret: await add(own, "Secret", "true") };
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (?, ?, 'garden', 'Garden', 0)",
    accountByEmail(server.database, "ada@example.org")!.id,
    shared,
  );
});

function setUp(column: "password" | "kiosk_password" | "published", value: string | number): void {
  server.database.run(`UPDATE collection SET ${column} = ?`, value);
}

function setting(category: string, name: string, value: unknown): void {
  server.database.run(
    "INSERT OR REPLACE INTO collection_setting VALUES (1, ?, ?, ?)",
    category,
    name,
    JSON.stringify(value),
  );
}

function grant(name: string, role: string): void {
  const { id } = accountByEmail(server.database, `${name}@example.org`)!;
  server.database.run("INSERT OR REPLACE INTO collection_access VALUES (1, ?, ?, 'approved')", id, role);
}

const visit = <Name extends ProcedureName>(device: TestDevice, name: Name, fields: PostOf<Name>) =>
  device.postTo("/w/garden", name, fields);

async function load(device: TestDevice) {
  const answer = await visit(device, "load", {});
  if (!("stack" in answer)) throw new Error(JSON.stringify(answer));
  return answer as AnswerOf<"load"> & { stack: StackMap; sync: number };
}

const titles = (stack: StackMap) =>
  Object.values(stack).flatMap((children) => Object.values(children).map((entry) => entry[0].nickname));

it("shows visitors the published folder, and nothing else of the account", async () => {
  const answer = await load(new TestDevice(server));
  expect(answer).toMatchObject({
    layout: "public",
    name: "Garden",
    parent_id: ids.shared,
    web_feed_admin: "false",
    web_feed_can_write: "false",
    user: null,
  });
  expect(Object.keys(answer.stack).map(Number)).toEqual([ids.shared, ids.inner]);
  expect(titles(answer.stack)).toEqual(["Inner", "Link"]);
  expect(JSON.stringify(answer)).not.toMatch(/ada|Secret/);
  expect(await load(owner)).toMatchObject({ web_feed_admin: "true", web_feed_can_write: "true", user: { hash } });

  expect(await owner.postTo("/w/nowhere", "load", {})).toEqual({ success: "false", not_found: "true" });
  await owner.post("remove", { stack_id: ids.shared }, hash);
  expect(await visit(owner, "load", {})).toEqual({ success: "false", not_found: "true" });
});

it("opens with its password, and then stays open on that device", async () => {
  setUp("password", await new Passwords(TEST_PASSWORD_COST).hash("tidewater"));
  const device = new TestDevice(server);
  const closed = { success: "false", password_required: "true" };
  expect(await visit(device, "load", {})).toEqual(closed);
  expect(await visit(device, "web_feed_password", { password: "lamplight" })).toEqual({ success: "false" });
  expect(await visit(device, "load", {})).toEqual(closed);
  expect(await visit(device, "web_feed_password", { password: "tidewater" })).toEqual({ success: "true" });
  expect(titles((await load(device)).stack)).toEqual(["Inner", "Link"]);
  expect(await visit(new TestDevice(server), "load", {})).toEqual(closed);
  await load(owner);

  // Adding a link to it to another account also asks for the password, and then returns the items immediately.
  const reader = new TestDevice(server);
  const readerHash = await reader.register("bo");
  expect(await reader.post("web_feed_load", { name: "garden" }, readerHash)).toHaveProperty(
    "password_required",
    "true",
  );
  const opened = await reader.post("web_feed_password", { name: "garden", password: "tidewater" }, readerHash);
  expect(titles(opened.data?.stack ?? {})).toEqual(["Inner", "Link"]);
  expect(await reader.post("web_feed_load", { name: "garden" }, readerHash)).toEqual(opened.data);
});

it("opens for users who have access, and accepts requests from others", async () => {
  const device = new TestDevice(server);
  setUp("published", 0);
  expect(await visit(device, "load", {})).toEqual({ success: "false", disabled: "true" });
  setUp("published", 1);
  setting("access", "mode", "restricted");
  setting("access", "requestWrite", 0);
  const refusal = { access_restricted: "true", request_read: "true", request_write: "false" };
  expect(await visit(device, "load", {})).toMatchObject({ ...refusal, login_required: "true" });
  expect(await visit(device, "web_feed_request_access", { role: "read" })).toHaveProperty("login_required", "true");

  await device.register("bo");
  expect(await visit(device, "load", {})).toMatchObject({ ...refusal, login_required: "false" });
  expect(await visit(device, "web_feed_request_access", { role: "write" })).toHaveProperty("requests_closed", "true");
  expect(await visit(device, "web_feed_request_access", { role: "read" })).toEqual({ success: "true" });
  expect(await visit(device, "load", {})).toMatchObject(refusal);
  grant("bo", "read");
  await load(device);
  expect(await visit(device, "web_feed_request_access", { role: "read" })).toHaveProperty("already_has_access", "true");
});

it("sends visitors the changes in the collection, and no others", async () => {
  const device = new TestDevice(server);
  let { sync } = await load(device);
  const news = async () => {
    const { updateSync } = await visit(device, "sync", { sync });
    expect(updateSync.map(({ seq }) => seq)).toEqual(updateSync.map((_, index) => sync + 1 + index));
    sync += updateSync.length;
    return updateSync.map(({ event_action, key, stack_id }) => [event_action, key, stack_id]);
  };
  await owner.post("modify", { stack_id: ids.secret, name: "nickname", value: "Diary" }, hash);
  await owner.post("language", { value: "de" }, hash);
  expect(await news()).toEqual([]);
  await owner.post("modify", { stack_id: ids.link, name: "nickname", value: "Seeds" }, hash);
  expect(await news()).toEqual([["edit", "nickname", ids.link]]);

  // An item moved into the collection is new to visitors, with everything in it. An item moved out is deleted for them.
  await owner.post("move", { stack_id: ids.own, parent_id: ids.inner, order_id: 1 }, hash);
  expect(await news()).toEqual([
    ["add", "order_id", ids.own],
    ["add", "order_id", ids.secret],
    ["move", "order_id", ids.own],
  ]);
  await owner.post("move", { stack_id: ids.inner, parent_id: 0, order_id: 1 }, hash);
  expect(await news()).toEqual([["remove", undefined, ids.inner]]);
  // An item that arrives together with its folder is only moved from there on.
  const alone = await add(ids.own, "Alone", "true");
  const several = { stack_ids: `${alone},${ids.own},${ids.secret}`, order_id: 1 };
  await owner.post("multi_move", { ...several, parent_id: ids.shared }, hash);
  expect(await news()).toEqual([
    ["add", "order_id", alone],
    ["move", "order_id", alone],
    ["add", "order_id", ids.own],
    ["add", "order_id", ids.secret],
    ["move", "order_id", ids.own],
    ["move", "parent_id", ids.secret],
    ["move", "order_id", ids.secret],
  ]);

  setting("display", "brightness", "dim");
  expect(await visit(device, "sync", { sync, public_theme: 1 })).toMatchObject({
    settings: { display: { brightness: "dim" } },
  });
  setUp("published", 0);
  expect(await visit(device, "sync", { sync })).toHaveProperty("refresh_required", true);
});

it("doesn't reveal the texts of deleted or removed items, however far back a visitor reads the log", async () => {
  await owner.post("modify", { stack_id: ids.link, name: "notes", value: "First words" }, hash);
  await owner.post("modify", { stack_id: ids.link, name: "notes", value: "Last words" }, hash);
  const [gone, moved] = [await add(ids.inner, "Gone", "true"), await add(ids.inner, "Private", "true")];
  await owner.post("modify", { stack_id: gone, name: "notes", value: "Gone for good" }, hash);
  await owner.post("remove", { stack_id: gone }, hash);
  await owner.post("move", { stack_id: moved, parent_id: ids.own, order_id: 1 }, hash);
  await owner.post("modify", { stack_id: moved, name: "nickname", value: "Private, too" }, hash);

  const device = new TestDevice(server);
  const { updateSync } = await visit(device, "sync", { sync: 0 });
  expect(JSON.stringify(updateSync)).not.toMatch(/Gone|Private|First/);
  expect(updateSync.map(({ event_action, seq, stack_id }) => [seq, event_action, stack_id])).toEqual([
    [1, "edit", ids.link],
    [2, "edit", ids.link],
    [3, "add", gone],
    [4, "add", moved],
    [5, "edit", gone],
    [6, "remove", gone],
    [7, "remove", moved],
  ]);
  expect(updateSync[0]).toMatchObject({ key: "notes", value: "Last words" });
  expect(updateSync[2]).toMatchObject({
    parent_id: ids.inner,
    value: 2,
    stack: { nickname: "", value: "", is_url: 1 },
  });
  expect(JSON.stringify(server.database.all("SELECT body FROM collection_event"))).not.toMatch(
    /First|Last|Gone|Private/,
  );
});

it("lets users with write access change the collection, and nothing else", async () => {
  const writer = new TestDevice(server);
  await writer.register("bo");
  const item = newItem(ids.inner, "Rake");
  const refused = { success: "false", code: "no_right" };
  expect(await visit(writer, "new", item)).toMatchObject(refused);
  grant("bo", "write");
  const { sync } = await load(writer);

  const added = await visit(writer, "new", { ...item, sync });
  const event = "updateSync" in added ? added.updateSync?.[0] : undefined;
  expect(event).toMatchObject({ seq: sync + 1, event_action: "add", stack: { nickname: "Rake" } });
  expect(added).toMatchObject({ success: "true", parent_id: ids.inner, sync_id: event?.sync_id });
  expect(titles((await load(new TestDevice(server))).stack)).toContain("Rake");

  const { inner, link, own, secret, shared } = ids;
  const elsewhere = [
    visit(writer, "new", newItem(own, "x")),
    visit(writer, "modify", { stack_id: secret, name: "nickname", value: "x" }),
    visit(writer, "modify", { stack_id: shared, name: "nickname", value: "x" }),
    visit(writer, "move", { stack_id: link, parent_id: own, order_id: 1 }),
    visit(writer, "move", { stack_id: secret, parent_id: inner, order_id: 1 }),
    visit(writer, "remove", { stack_id: `${link},${secret}` }),
    visit(writer, "save_order", { orders: `1:${secret}` }),
    visit(writer, "prepare_proxy_icons", { stack_ids: `[${secret}]`, source: "background" }),
  ];
  for (const answer of await Promise.all(elsewhere)) expect(answer).toMatchObject(refused);
  // Settings belong to accounts.
  expect(await visit(writer, "language", { value: "fr" })).toEqual({ success: "false", redirect_to_login: "true" });
});

it("is only configured by its administrators, and leaves kiosk mode with a separate password", async () => {
  const [visitor, picture] = [new TestDevice(server), new File(["GIF89a\x01\0\x01\0\0\0\0"], "a.gif")];
  expect(await visit(visitor, "web_feed_title", { value: "Mine" })).toHaveProperty("code", "no_right");
  const image = (device: TestDevice) =>
    device.postTo("/w/garden", "web_feed_image", { file_type: "gif", file: picture } as PostOf<"web_feed_image">);
  expect(await image(visitor)).toHaveProperty("code", "no_right");

  await visit(owner, "web_feed_title", { value: " The <b>garden</b> " });
  await visit(owner, "web_feed_description", { value: "Seeds" });
  const { icon } = (await image(owner)) as { icon: string };
  expect(await load(visitor)).toMatchObject({
    name: "The <b>garden</b>",
    web_feed_description: "Seeds",
    icon,
    icon_custom: "true",
  });

  setUp("kiosk_password", await new Passwords(TEST_PASSWORD_COST).hash("lamplight"));
  expect((await load(visitor)).stack).toBeDefined();
  expect(await visit(visitor, "web_feed_kiosk_unlock", { password: "tidewater" })).toEqual({ success: "false" });
  expect(await visit(visitor, "web_feed_kiosk_unlock", { password: "lamplight" })).toEqual({ success: "true" });
});

it("delays a network that tries many passwords, but no other", async () => {
  const password = await new Passwords(TEST_PASSWORD_COST).hash("tidewater");
  setUp("kiosk_password", password);
  const wait = { success: "false", failure: expect.stringContaining("Too many") };
  for (const name of ["web_feed_kiosk_unlock", "web_feed_password"] as const) {
    if (name === "web_feed_password") setUp("password", password);
    // A new session is easy to get, so it doesn't matter.
    const enter = (word: string, address?: string) =>
      visit(Object.assign(new TestDevice(server), address && { address }), name, { password: word });
    for (let guess = 0; guess < GUESS_LIMIT.most; guess++) expect(await enter("x")).toEqual({ success: "false" });
    expect([await enter("tidewater"), await enter("tidewater", "192.0.2.2")]).toEqual([wait, { success: "true" }]);
  }
});
