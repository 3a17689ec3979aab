/*
 * Sends requests that move, copy and remove items to a test server, and checks the answers, the
 * tree as a page loads it and, in places, the database itself. `beforeEach` replaces `server`,
 * `ada` and `hash`, so the tests share no items, and their SQL can name ada's account as 1.
 * `write` is for requests that must succeed. Requests that may be refused go through `post` or
 * `postTo` directly, because their answers have a `code` instead.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { QUICK_BAR_ID } from "../../shared/bookmarks/stack-record.ts";
import type { AnswerOf, PostOf, ProcedureName } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let ada: TestDevice;
let hash: string;

beforeEach(async () => {
  server = testServer();
  ada = new TestDevice(server);
  hash = await ada.register("ada");
});

type Accepted<Name extends ProcedureName> = Extract<AnswerOf<Name>, { success: "true" }>;

/**
 * Fails the test with the whole answer as the message if the request was refused, which also
 * justifies the cast below. A `sync` in `fields` replaces the 0. The default path is that of ada's
 * account, so another device needs its own `path`.
 */
async function write<Name extends ProcedureName>(
  name: Name,
  fields: PostOf<Name>,
  device = ada,
  path = `/bookmarks/index/acc/${hash}`,
): Promise<Accepted<Name>> {
  const answer = await device.postTo(path, name, { sync: 0, ...fields });
  expect(answer, JSON.stringify(answer)).toHaveProperty("success", "true");
  return answer as Accepted<Name>;
}

async function add(nickname: string, parent_id = 0, isLink = true): Promise<number> {
  // The address is percent-encoded twice: `%253A` becomes `%3A` and then a colon.
  const value = isLink ? `https%253A%252F%252F${nickname}.example` : "";
  return (await write("new", { parent_id, is_url: isLink, nickname, value })).stack_id;
}

/**
 * Sorts by `order_id`, because `Object.values` returns the entries by ascending id, which is the
 * order of creation and not that on the page. An absent folder gives an empty list.
 */
async function titles(parentId = 0): Promise<string[]> {
  const answer = await ada.post("load", {}, hash);
  const records = "stack" in answer ? Object.values(answer.stack[parentId] ?? {}).map((entry) => entry[0]) : [];
  return records.sort((one, other) => one.order_id - other.order_id).map(({ nickname }) => nickname);
}

it("moves several items before a given one, and reports each position as of its event", async () => {
  const ids: number[] = [];
  for (const name of ["a", "b", "c", "d", "e"]) ids.push(await add(name));
  // The five additions left five events, so syncing from here returns those of the move alone.
  const cursor = ids.length;
  // 4711 is no existing item, and the others are moved regardless.
  const moved = await write("multi_move", {
    parent_id: 0,
    stack_ids: `${ids[0]},${ids[1]},4711`,
    order_id: 3,
    stack_orders: "3,4",
    sync: cursor,
  });
  expect(await titles()).toEqual(["c", "d", "a", "b", "e"]);
  // The items move one after the other. Moving "a" gives b, c, d, a, e, with "a" at 4. Moving "b"
  // then gives c, d, a, b, e, with "b" at 4 and "a" back at 3. The event of "a" still says 4,
  // because pages apply the events in turn.
  expect(moved.updateSync?.map(({ key, stack_id, value }) => [key, stack_id, value])).toEqual([
    ["order_id", ids[0], 4],
    ["order_id", ids[1], 4],
  ]);
});

it("copies folders with everything in them, once, in the order of the originals, and repeats the answer to a repeated request", async () => {
  const folder = await add("folder", 0, false);
  const inner = await add("inner", folder, false);
  const deep = await add("deep", inner);
  const first = await add("first");
  // "first" now stands before "folder" despite its higher id, so the expected order can only come
  // from the positions, not from the ids or the request.
  await write("move", { stack_id: first, parent_id: 0, order_id: 1 });
  // Editing the title also sets `titled`, which the copy has to take over.
  await write("modify", { stack_id: deep, name: "nickname", value: "typed" });
  // The destination lies inside a folder being copied, so the copy must not include itself. "deep"
  // is listed but also lies in "folder", so it is copied only as part of that.
  const copy = {
    parent_id: inner,
    // One contains the other.
    stack_ids: [folder, deep, first].join(","),
    order_id: 1,
    request_id: "copy",
  };
  const { stacks, updateSync } = await write("duplicate", copy);
  const [firstCopy, folderCopy, innerCopy, deepCopy] = stacks;
  // The copies of the topmost originals come first, followed by the contents of the folder.
  // `duplicate` needs this order to match shortcuts to their origins.
  expect(stacks.map(({ nickname }) => nickname)).toEqual(["first", "folder", "inner", "typed"]);
  expect(stacks.map(({ parent_id }) => parent_id)).toEqual([inner, inner, folderCopy!.stack_id, innerCopy!.stack_id]);
  expect(await titles(inner)).toEqual(["first", "folder", "typed"]);
  expect(updateSync?.slice(-4).map(({ stack_id }) => stack_id)).toEqual(stacks.map(({ stack_id }) => stack_id));
  // Nothing says that the original was encrypted, and the title of the web page doesn't replace that of the copy.
  expect(deepCopy).toHaveProperty("ete_index", 0);
  expect(server.database.one("SELECT titled FROM stack WHERE stack_id = ?", deepCopy!.stack_id)).toEqual({ titled: 1 });

  // The same `request_id` gets the same answer again, and `inner` still has its three items: two
  // copies and "deep", now "typed".
  expect((await write("duplicate", copy)).stacks).toEqual(stacks);
  expect(await titles(inner)).toHaveLength(3);
  // The stored request refers to the copies by id and doesn't contain their texts.
  const kept = server.database.one<{ fields: string }>("SELECT fields FROM request WHERE request_id = 'copy'");
  expect(kept?.fields).toContain(String(firstCopy!.stack_id));
  expect(kept?.fields).not.toContain("typed");
});

it("refuses to copy more than other requests can wait for, without copying anything", async () => {
  const { database } = server;
  const copy = async (stack_ids: unknown) =>
    expect(
      await ada.post("duplicate", { stack_ids: String(stack_ids), parent_id: 0, order_id: 1 }, hash),
    ).toHaveProperty("code", "too_large");
  const folder = await add("folder", 0, false);
  // Inserts directly, since so many requests would be slow. The keys of `json_each` start at 0, so
  // the positions are 1 to 20,001.
  database.run(
    `INSERT INTO stack (account, parent_id, order_id, is_url, nickname, value, description, tags, notes, ete_index, web_data_id, created)
     SELECT 1, ?, key + 1, 1, '', '', '', '', '', 0, 0, '' FROM json_each(?)`,
    folder,
    JSON.stringify(Array(20_001).fill(0)),
  );
  await copy(folder);
  // The same items listed one by one must be refused just like the folder that contains them.
  const ids = database.all<{ stack_id: number }>("SELECT stack_id FROM stack WHERE parent_id = ?", folder);
  await copy(ids.map(({ stack_id }) => stack_id));

  const page = await add("page");
  let size = 0;
  // Each reading of the size is 2 ** 28 higher than the one before, so the database seems to grow
  // while a single page is copied.
  vi.spyOn(database, "size", "get").mockImplementation(() => (size += 2 ** 28));
  await copy(page);
  expect(await titles()).toEqual(["folder", "page"]);
});

it("remembers the origin of a shortcut until the shortcut is deleted", async () => {
  const origin = await add("page");
  const { stacks, updateSync } = await write("duplicate", { parent_id: QUICK_BAR_ID, stack_ids: origin, order_id: 1 });
  const { stack_id } = stacks[0]!;
  // The event of the origin comes last because `saveOrigin` runs after the copies have been
  // inserted.
  expect(updateSync?.at(-1)).toMatchObject({
    table: "settings",
    data_type: "quick_bar",
    event_action: "edit",
    key: `quick_bar_origin:${stack_id}`,
    value: String(origin),
    stack_id,
  });
  const origins = async () => {
    const answer = await ada.post("load", {}, hash);
    return "settings" in answer ? answer.settings.quick_bar_origin : undefined;
  };
  expect(await origins()).toEqual({ [stack_id]: String(origin) });
  const icon = new File(["GIF89a\x01\0\x01\0\0\0\0"], "icon.gif");
  const stored = (await (
    await ada.send("stack_icon", { stack_id, file_type: "gif", file: icon }, hash)
  ).json()) as AnswerOf<"stack_icon">;
  expect(stored).toHaveProperty("icon", expect.stringMatching(/\w/));
  // Nothing deletes the origin explicitly; it has to disappear together with the shortcut.
  await write("remove", { stack_id });
  expect(await origins()).toEqual({});

  await write("quick_bar_opened", {});
  const answer = await ada.post("load", {}, hash);
  expect("settings" in answer && answer.settings.config["quick_bar_opened"]).toBe(1);
});

it("only copies items of others that can currently be read in their public collections", async () => {
  // "open" is in the folder that becomes a collection, while "secret" stays outside it.
  const shared = await add("shared", 0, false);
  const [open, secret] = [await add("open", shared), await add("secret")];
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    shared,
  );
  const bob = new TestDevice(server);
  const bobs = await bob.register("bob");
  const own = await bob.post("new", { parent_id: 0, is_url: "false", nickname: "own", value: "" }, bobs);
  const ownId = "stack_id" in own ? own.stack_id : 0;
  // Returns the titles of the copies or the code of the refusal, so both outcomes can be compared
  // in one line.
  const copy = async (ids: number[], sources: unknown) => {
    const fields = { parent_id: 0, stack_ids: ids.join(","), order_id: 1, webfeed_sources: JSON.stringify(sources) };
    const answer = await bob.post("duplicate", fields, bobs);
    return "stacks" in answer ? answer.stacks.map(({ nickname }) => nickname) : answer.code;
  };
  // "secret" isn't in the collection, and the shared folder itself can't be copied, only what it
  // contains. The 7 is no path and does no harm.
  expect(await copy([open, secret, shared], ["garden", 7])).toEqual(["open"]);
  expect(await copy([open, ownId], [])).toEqual(["own"]);
  // An object isn't a list, so it counts as no sources, and nothing is left to copy.
  expect(await copy([open], { garden: 1 })).toBe("unknown_item");

  server.database.run("UPDATE collection SET password = 'hashed'");
  expect(await copy([open], ["garden"])).toBe("unknown_item");
  // Records a visit by the newest device, which is bob's, and this opens the collection despite
  // its password.
  server.database.run("INSERT INTO collection_visit SELECT 1, max(id) FROM device");
  expect(await copy([open], ["garden"])).toEqual(["open"]);
  // The recorded visit doesn't help once the collection is no longer published.
  server.database.run("UPDATE collection SET published = 0");
  expect(await copy([open], ["garden"])).toBe("unknown_item");

  // On its own page, a user with write access is limited to the collection.
  server.database.run("UPDATE collection SET published = 1");
  server.database.run("INSERT INTO collection_access VALUES (1, 2, 'write', 'approved')");
  const fields = { parent_id: shared, order_id: 1 };
  expect((await write("duplicate", { ...fields, stack_ids: open }, bob, "/w/garden")).stacks).toHaveLength(1);
  // Here one id outside the collection refuses the whole request, even if the item is bob's own.
  // In his account, such ids are just left out.
  for (const id of [secret, ownId]) {
    const answer = await bob.postTo("/w/garden", "duplicate", { ...fields, stack_ids: `${open},${id}` });
    expect(answer).toHaveProperty("code", "no_right");
  }
});
