import { beforeEach, expect, it } from "vitest";
import { FOLDER, LINK, QUICK_BAR_ID, type StackMap, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import type { AnswerOf, PostOf, ProcedureName, WriteAnswer } from "../../shared/protocol/index.ts";
import type { SyncEvent } from "../../shared/protocol/sync-event.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let device: TestDevice;
let hash: string;
/** The cursor for the next write, as if the page had applied every event so far */
let cursor: number;

beforeEach(async () => {
  server = testServer();
  device = new TestDevice(server);
  hash = await device.register("ada");
  cursor = 0;
});

const twice = (text: string) => encodeURIComponent(encodeURIComponent(text));

type Accepted<Name extends ProcedureName> = Extract<AnswerOf<Name>, { success: "true" }>;

async function write<Name extends ProcedureName>(name: Name, fields: PostOf<Name>): Promise<Accepted<Name>> {
  const answer = await device.post(name, { sync: cursor, ...fields }, hash);
  expect(answer, JSON.stringify(answer)).toHaveProperty("success", "true");
  cursor = Number((answer as WriteAnswer).updateSync?.at(-1)?.seq ?? cursor);
  return answer as Accepted<Name>;
}

const newFolder = (nickname: string, parent_id = 0, more: Partial<PostOf<"new">> = {}) =>
  write("new", { parent_id, is_url: "false", nickname, value: twice(nickname), ...more });
const newLink = (value: string, parent_id = 0, more: Partial<PostOf<"new">> = {}) =>
  write("new", { parent_id, is_url: "true", nickname: value, value: twice(value), ...more });

async function tree(): Promise<StackMap> {
  const answer = await device.post("load", {}, hash);
  if (!("stack" in answer)) throw new Error(JSON.stringify(answer));
  return answer.stack;
}

const recordsOf = (stack: StackMap) =>
  Object.values(stack).flatMap((children) => Object.values(children).map((entry) => entry[0]));

/** The titles in a folder, in order */
async function titles(parentId = 0): Promise<string[]> {
  const records = Object.values((await tree())[parentId] ?? {}).map((entry) => entry[0]);
  records.sort((one, other) => one.order_id - other.order_id);
  expect(records.map((record) => record.order_id)).toEqual(records.map((_, index) => index + 1));
  return records.map((record) => record.nickname);
}

it("keeps the title that the user has entered for a new link", async () => {
  await newLink("https://a.example/");
  await newLink("https://b.example/", 0, { titled: "true" });
  const kept = server.database.all("SELECT nickname FROM stack WHERE titled = 1");
  expect(kept).toEqual([{ nickname: "https://b.example/" }]);
});

it("answers an addition with the whole record and with every event since the cursor", async () => {
  const first = await newFolder("Lesen & Hören", 0, { notes: "a%20b" });
  const address = "https://example.org/ä?q=100%25&x=%2541#+";
  const link = await newLink(address, first.stack_id, { tags: "news", sync: 0 });

  expect(link).toMatchObject({
    parent_id: first.stack_id,
    order_id: 1,
    is_url: LINK,
    value: address,
    tags: "news",
    icon: "",
    ete_index: 0,
    created: "2030-01-01 00:00:00",
  });
  expect(link.web_data_id).toBeGreaterThan(0);
  expect(link.updateSync?.map(({ seq, sync_id, event_action, key }) => [seq, sync_id, event_action, key])).toEqual([
    [1, first.sync_id, "add", "order_id"],
    [2, link.sync_id, "add", "order_id"],
  ]);
  const { updateSync: _, success: __, sync_id: ___, ...record } = link;
  expect(link.updateSync?.[1]).toMatchObject({ stack_id: link.stack_id, parent_id: first.stack_id, stack: record });
  expect(await tree()).toEqual({
    0: { [first.stack_id]: [expect.objectContaining({ notes: "a%20b", value: "", is_url: FOLDER })] },
    [first.stack_id]: { [link.stack_id]: [record] },
  });
});

it("adds a chain of folders with the item in the last one", async () => {
  await newFolder("Other");
  const answer = await write("new_with_folder", {
    parent_id: 0,
    order_id: 1,
    folder_nicknames: JSON.stringify(["Outer", "Inner"]),
    is_url: "true",
    nickname: "Page",
    value: twice("https://example.org"),
  });
  const [outer, inner] = answer.folders;
  expect(inner?.parent_id).toBe(outer?.stack_id);
  expect(answer.bookmark.parent_id).toBe(inner?.stack_id);
  const own = [outer, inner, answer.bookmark].map((record) => record?.sync_id);
  expect(answer.sync_ids).toEqual(own);
  expect(answer.updateSync?.map(({ sync_id }) => sync_id)).toEqual(own);
  expect(await titles()).toEqual(["Outer", "Other"]);
});

it("adds an item once, however often the request is sent", async () => {
  const add = { parent_id: 0, is_url: "true", nickname: "Page", value: twice("https://example.org"), sync: 0 } as const;
  server.faults.set({ kind: "lost", times: 1 });
  await expect(device.post("new", { ...add, request_id: "a1" }, hash)).rejects.toThrow("lost");
  const second = await write("new", { ...add, request_id: "a1" });
  expect(second.updateSync).toHaveLength(1);
  expect(second.sync_id).toBe(second.updateSync?.[0]?.sync_id);
  expect((await write("new", { ...add, request_id: "a2" })).stack_id).not.toBe(second.stack_id);

  const chain = { ...add, folder_nicknames: '["A","B"]', request_id: "b1" };
  const added = await write("new_with_folder", chain);
  const repeated = await write("new_with_folder", { ...chain, sync: cursor });
  expect(repeated).toEqual({ ...added, updateSync: [] });
  expect(await titles()).toEqual(["Page", "Page", "A"]);

  // The request id only applies to its account.
  const bob = await device.register("bob");
  expect(await device.post("new", { ...add, request_id: "a1" }, bob)).toMatchObject({ order_id: 1 });
});

it("moves an item to a folder and then to a position, and sorts a folder with an event for each item", async () => {
  const folder = await newFolder("Folder");
  const [a, b, c] = [await newLink("a:"), await newLink("b:"), await newLink("c:", folder.stack_id)];
  const moved = await write("move", { stack_id: a.stack_id, parent_id: folder.stack_id, order_id: 1 });
  expect(moved.updateSync).toMatchObject([
    { event_action: "move", key: "parent_id", value: folder.stack_id, stack_id: a.stack_id },
    { event_action: "move", key: "order_id", value: 1, stack_id: a.stack_id },
  ]);
  expect(moved.sync_ids).toEqual(moved.updateSync?.map(({ sync_id }) => sync_id));
  expect(await titles()).toEqual(["Folder", "b:"]);
  await write("move", { stack_id: b.stack_id, parent_id: folder.stack_id, order_id: 99 });
  expect(await titles(folder.stack_id)).toEqual(["a:", "c:", "b:"]);

  const sorted = await write("save_order", { orders: `2:${a.stack_id},1:${b.stack_id}` });
  expect(sorted.saved.split(",").map(Number).sort()).toEqual([a.stack_id, b.stack_id].sort());
  expect(sorted.updateSync?.map(({ stack_id, value }) => [stack_id, value])).toEqual([
    [b.stack_id, 1],
    [a.stack_id, 2],
  ]);
  expect(await titles(folder.stack_id)).toEqual(["b:", "a:", "c:"]);
  expect(c.order_id).toBe(1);
});

it("deletes folders with everything below, and returns what existed", async () => {
  const outer = await newFolder("Outer");
  const inner = await newFolder("Inner", outer.stack_id);
  const deep = await newLink("deep:", inner.stack_id);
  const last = await newLink("last:");
  const ids = [outer.stack_id, deep.stack_id, 4711].join(",");
  const answer = await write("remove", { stack_id: ids });
  expect(answer.removed).toEqual([outer.stack_id, deep.stack_id]);
  expect(answer.updateSync).toMatchObject([{ event_action: "remove", stack_id: outer.stack_id, parent_id: 0 }]);
  expect(recordsOf(await tree())).toMatchObject([{ stack_id: last.stack_id, order_id: 1 }]);
  expect((await write("remove", { stack_id: ids })).removed).toEqual([]);
});

it("deletes everything including the quick bar, with an event for each item at the top", async () => {
  const folder = await newFolder("Folder");
  await newLink("inside:", folder.stack_id);
  const shortcut = await newLink("shortcut:", -1);
  const answer = await write("delete_all_bookmarks", {});
  expect(answer.removed).toEqual([shortcut.stack_id, folder.stack_id]);
  expect(answer.updateSync).toMatchObject([
    { event_action: "remove", stack_id: shortcut.stack_id, parent_id: -1 },
    { event_action: "remove", stack_id: folder.stack_id, parent_id: 0 },
  ]);
  expect(await tree()).toEqual({});
  expect((await newLink("next:")).order_id).toBe(1);
});

it("edits one field, and assigns new site data to a changed address", async () => {
  const link = await newLink("https://example.org");
  const title = "100 % “Käse” 🧀";
  const renamed = await write("modify", { stack_id: link.stack_id, name: "nickname", value: twice(title) });
  expect(renamed.updateSync).toMatchObject([{ event_action: "edit", key: "nickname", value: title }]);
  const sent = await write("modify", { stack_id: link.stack_id, name: "value", value: twice("https://example.com") });
  expect(sent.web_data_id).not.toBe(link.web_data_id);
  expect(recordsOf(await tree())).toMatchObject([
    { nickname: title, value: "https://example.com", web_data_id: sent.web_data_id },
  ]);
});

it("doesn't replace a text that others have edited since the page loaded it", async () => {
  const { stack_id } = await newLink("https://example.org");
  const edit = (value: string, known?: number) => write("modify", { stack_id, name: "notes", value, known });
  const known = cursor;
  await write("modify", { stack_id, name: "nickname", value: "Theirs" });
  expect(await edit("First", known)).toMatchObject({ updateSync: [{ value: "First" }] });
  expect(await edit("Second", known)).toMatchObject({ is_overtaken: "true", updateSync: [] });
  expect(recordsOf(await tree())).toMatchObject([{ notes: "First" }]);
  for (const seen of [cursor, undefined]) expect(await edit("Third", seen)).not.toHaveProperty("is_overtaken");
  expect(recordsOf(await tree())).toMatchObject([{ notes: "Third" }]);

  // If events are missing from the log, one of them may have been such an edit.
  server.database.run("DELETE FROM event WHERE seq = ?", known + 1);
  const late = await write("modify", { stack_id, name: "description", value: "Late", known, sync: known });
  expect(late).toMatchObject({ is_overtaken: "true", refresh_required: true });
});

it("changes a web address to https and back, and leaves all others unchanged", async () => {
  const link = await newLink("HTTP://Example.org/?to=http://a");
  const other = await newLink("about:config");
  const change = (stack_id: number, protocol: "http" | "https") => write("set_url_protocol", { stack_id, protocol });
  const secure = { value: "https://Example.org/?to=http://a", web_data_id: link.web_data_id! + 1 };
  const changed = await change(link.stack_id, "https");
  expect(changed).toMatchObject({ is_web_address: "true", applied: secure, value: secure.value });
  expect(changed.updateSync?.map(({ key }) => key)).toEqual(["value", "web_data_id"]);
  expect(recordsOf(await tree())[0]).toMatchObject(secure);
  expect(await change(link.stack_id, "https")).toMatchObject({ applied: {}, updateSync: [] });
  expect((await change(link.stack_id, "http")).value).toBe("http://Example.org/?to=http://a");
  expect(await change(other.stack_id, "https")).toMatchObject({ is_web_address: "false", value: "about:config" });
});

it("refuses changes that would break the tree or lose a text, without changing anything", async () => {
  const outer = await newFolder("Outer");
  const inner = await newFolder("Inner", outer.stack_id);
  const link = await newLink("https://example.org", inner.stack_id);
  const bob = await device.register("bob");
  const foreign = await device.post("new", { parent_id: 0, is_url: "false", nickname: "Bob's", value: "" }, bob);
  const bobs = "stack_id" in foreign ? foreign.stack_id : 0;

  const before = await device.post("load", {}, hash);
  const add = { parent_id: 0, is_url: "true", nickname: "Page", value: "https://example.org" } as const;
  const sealed = 70_000;
  const refused: { [Name in ProcedureName]?: PostOf<Name>[] } = {
    new: [
      { ...add, parent_id: 4711 },
      { ...add, parent_id: bobs },
      { ...add, parent_id: link.stack_id },
      { ...add, parent_id: QUICK_BAR_ID, is_url: "false" },
      { ...add, nickname: "x".repeat(sealed) },
      { ...add, value: "" },
      { ...add, value: "%E0%A4%A" },
      { ...add, is_ete: "true" },
      { ...add, parent_id: "" },
    ],
    new_with_folder: [
      { ...add, folder_nicknames: JSON.stringify(["Fine", "x".repeat(sealed)]) },
      { ...add, folder_nicknames: JSON.stringify(["Fine"]), notes: "x".repeat(sealed) },
      { ...add, folder_nicknames: "[]" },
      { ...add, folder_nicknames: "Fine" },
    ],
    modify: [
      { stack_id: 4711, name: "nickname", value: "x" },
      { stack_id: bobs, name: "nickname", value: "x" },
      { stack_id: link.stack_id, name: "notes", value: "ä".repeat(sealed / 2) },
      { stack_id: link.stack_id, name: "value", value: " " },
      { stack_id: link.stack_id, name: "account" as "notes", value: "2" },
    ],
    move: [
      { stack_id: outer.stack_id, parent_id: outer.stack_id, order_id: 1 },
      { stack_id: outer.stack_id, parent_id: inner.stack_id, order_id: 1 },
      { stack_id: outer.stack_id, parent_id: QUICK_BAR_ID, order_id: 1 },
      { stack_id: link.stack_id, parent_id: bobs, order_id: 1 },
      { stack_id: bobs, parent_id: 0, order_id: 1 },
    ],
    multi_move: [
      { stack_ids: `${link.stack_id},${outer.stack_id}`, parent_id: inner.stack_id, order_id: 1 },
      { stack_ids: `${link.stack_id},${outer.stack_id}`, parent_id: QUICK_BAR_ID, order_id: 1 },
      { stack_ids: bobs, parent_id: 0, order_id: 1 },
    ],
    duplicate: [
      { stack_ids: bobs, parent_id: 0, order_id: 1 },
      { stack_ids: outer.stack_id, parent_id: QUICK_BAR_ID, order_id: 1 },
      { stack_ids: outer.stack_id, parent_id: bobs, order_id: 1 },
    ],
    remove: [{ stack_id: "" }, { stack_id: `${link.stack_id},x` }],
    save_order: [{ orders: `1:${outer.stack_id},2:${link.stack_id}` }, { orders: `1:${bobs}` }, { orders: "" }],
    pinnedFolder: [{ value: bobs }],
    language: [{ value: "xx" }],
  };
  for (const [name, posts] of Object.entries(refused) as [ProcedureName, object[]][]) {
    for (const post of posts) {
      const answer = await device.post(name, { sync: 0, ...post } as never, hash);
      expect(answer, `${name} ${JSON.stringify(post).slice(0, 100)}`).toMatchObject({
        success: "false",
        error: expect.stringMatching(/^\[\[.+ =\w{6}\]\]$/),
      });
    }
  }
  expect(await device.post("load", {}, hash)).toEqual({ ...before, login_count: 2 });
  await write("move", { stack_id: link.stack_id, parent_id: QUICK_BAR_ID, order_id: 1 });
});

/** Small and seeded, so that a failure can be reproduced */
function randomNumbers(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * below);
  };
}

/** The simplest possible tree: an array of ids for each folder */
class Model {
  readonly folders = new Map<number, number[]>([[0, []]]);

  parentOf(id: number): number {
    return [...this.folders].find(([, ids]) => ids.includes(id))![0];
  }

  isBelow(id: number, folder: number): boolean {
    for (let at = id; at; at = this.parentOf(at)) if (at === folder) return true;
    return false;
  }

  insert(id: number, folder: number, place: number): void {
    this.folders.get(folder)!.splice(place - 1, 0, id);
  }

  takeOut(id: number): void {
    const siblings = this.folders.get(this.parentOf(id))!;
    siblings.splice(siblings.indexOf(id), 1);
  }

  remove(id: number): void {
    this.takeOut(id);
    for (const child of [...(this.folders.get(id) ?? [])]) this.remove(child);
    this.folders.delete(id);
  }

  /** Applies an event like another window does. */
  apply({ event_action, key, value, stack_id, parent_id, data_type }: SyncEvent): void {
    const id = Number(stack_id);
    if (event_action === "remove") {
      this.remove(id);
      return;
    }
    if (event_action === "move") this.takeOut(id);
    if (event_action === "add" && data_type === "folder") this.folders.set(id, []);
    const folder = Number(key === "parent_id" ? value : parent_id);
    this.insert(id, folder, key === "parent_id" ? Number.MAX_SAFE_INTEGER : Number(value));
  }

  static from(stack: StackMap): Model {
    const model = new Model();
    const records: StackRecord[] = recordsOf(stack).sort((one, other) => one.order_id - other.order_id);
    for (const { stack_id, is_url } of records) if (is_url === FOLDER) model.folders.set(stack_id, []);
    for (const { stack_id, parent_id, order_id } of records) {
      model.insert(stack_id, parent_id, order_id);
      // This fails if there is a gap or a duplicate position.
      expect(model.folders.get(parent_id)!.length).toBe(order_id);
    }
    return model;
  }
}

it("keeps positions 1 to n, and a log that reproduces every change, for any sequence of operations", async () => {
  const random = randomNumbers(20300101);
  const model = new Model();
  const pick = <Item>(items: Item[]) => items[random(items.length)]!;
  for (let step = 0; step < 600; step++) {
    const folders = [...model.folders.keys()];
    const ids = [...model.folders.values()].flat();
    const folder = pick(folders);
    // Includes positions beyond the end
    const place = 1 + random(model.folders.get(folder)!.length + 3);
    const kind = random(12);
    if (kind < 4 || ids.length < 5) {
      const isFolder = kind === 0;
      const add = isFolder ? newFolder : newLink;
      const { stack_id } = await add("x:", folder, { order_id: place });
      if (isFolder) model.folders.set(stack_id, []);
      model.insert(stack_id, folder, place);
    } else if (kind < 7) {
      const id = pick(ids);
      const post = { stack_id: id, parent_id: folder, order_id: place };
      if (model.isBelow(folder, id)) {
        expect(await device.post("move", post, hash)).toHaveProperty("success", "false");
        continue;
      }
      await write("move", post);
      model.takeOut(id);
      model.insert(id, folder, place);
    } else if (kind === 10) {
      const chosen = [...new Set([pick(ids), pick(ids), pick(ids)])];
      if (chosen.some((id) => model.isBelow(folder, id))) continue;
      await write("multi_move", { stack_ids: chosen.join(","), parent_id: folder, order_id: place });
      for (const id of chosen) model.takeOut(id);
      const first = Math.min(place, model.folders.get(folder)!.length + 1);
      for (const [index, id] of chosen.entries()) model.insert(id, folder, first + index);
    } else if (kind === 11) {
      // Even into itself
      const { stacks } = await write("duplicate", { stack_ids: `${pick(ids)}`, parent_id: folder, order_id: place });
      for (const { is_url, order_id, parent_id, stack_id } of stacks) {
        if (is_url === FOLDER) model.folders.set(stack_id, []);
        model.insert(stack_id, parent_id, order_id);
      }
    } else if (kind < 9) {
      const removed = [pick(ids), pick(ids)];
      await write("remove", { stack_id: removed.join(",") });
      for (const id of removed) if ([...model.folders.values()].flat().includes(id)) model.remove(id);
    } else {
      const order = [...model.folders.get(folder)!].sort(() => random(3) - 1);
      if (!order.length) continue;
      await write("save_order", { orders: order.map((id, index) => `${index + 1}:${id}`).join(",") });
      model.folders.set(folder, order);
    }
  }
  expect(Model.from(await tree())).toEqual(model);

  const { updateSync } = await device.post("sync", { sync: 0 }, hash);
  expect(updateSync.map(({ seq }) => seq)).toEqual(updateSync.map((_, index) => index + 1));
  const follower = new Model();
  for (const event of updateSync) follower.apply(event);
  expect(follower).toEqual(model);
});
