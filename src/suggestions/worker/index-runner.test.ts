import { expect, it, vi } from "vitest";
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import { buildCategoryIndex } from "../engine/categories.ts";
import { recommendFolderNavigatorWithTools } from "../engine/recommendations.ts";
import { toIndexStackRecord } from "../index/index-record.ts";
import { IndexRunner } from "./index-runner.ts";
import type { FolderRecommendationMessage, FolderRecommendationReply } from "./messages.ts";
import type { RunAfter } from "./run-after.ts";

type Item = Partial<StackRecord> & { stack_id: number; parent_id: number };

const folder = (stack_id: number, parent_id: number, nickname: string): Item => ({
  stack_id,
  parent_id,
  nickname,
  is_url: 0,
});
const link = (stack_id: number, parent_id: number, nickname: string, more: Partial<StackRecord> = {}): Item => ({
  ...folder(stack_id, parent_id, nickname),
  is_url: 1,
  value: "https://example.org",
  ...more,
});
const records = (items: readonly Item[]) => items.map((item) => toIndexStackRecord(item as StackRecord)!);

/** A runner whose turns are controlled by the test */
function makeRunner() {
  const replies: FolderRecommendationReply[] = [];
  const turns: { delay: number; run(): void }[] = [];
  const later: RunAfter = (delay, run) => {
    const turn = { delay, run };
    turns.push(turn);
    return () => void (turns.includes(turn) && turns.splice(turns.indexOf(turn), 1));
  };
  const category = { id: "wine", label: "Wine", aliases: [], signals: ["riesling"], domains: [], terms: [] };
  const categories = [category];
  const catalog = { categories, categoryIndex: buildCategoryIndex(categories), wildcardCategories: [] };
  const runner = new IndexRunner({ catalog, post: (reply) => replies.push(reply), later });
  let requestId = 0;
  return {
    runner,
    catalog,
    replies,
    turns,
    send: (...messages: FolderRecommendationMessage[]) => {
      for (const message of messages) runner.receive(message);
    },
    finish() {
      while (turns.length) turns.shift()!.run();
      return replies.splice(0).filter(({ type }) => type !== "batch-taken");
    },
    ask(title: string, more = {}): FolderRecommendationMessage {
      return { type: "query", requestId: ++requestId, options: { draft: { title }, limit: 9, ...more } };
    },
  };
}

const batch = (...items: Item[]): FolderRecommendationMessage => ({ type: "batch", stacks: records(items) });
const remove = (...removed: number[]): FolderRecommendationMessage => ({ type: "batch", stacks: [], removed });
const BUILD: FolderRecommendationMessage = { type: "build" };

/** The folders in each answer with their scores */
function foldersOf(replies: readonly FolderRecommendationReply[]) {
  return replies.flatMap((reply) =>
    reply.type === "query-result"
      ? [
          Object.fromEntries(
            reply.recommendations.existingFolders.map((each) => [each.path, each.bookmarkHistoryScore]),
          ),
        ]
      : [],
  );
}

it("calculates the same scores as an engine that counts the whole tree", () => {
  const words = "apple bread cake dough egg flour grape honey".split(" ");
  let seed = 3;
  const any = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const text = () => Array.from({ length: 1 + any(4) }, () => words[any(words.length)]).join(" ");
  const items = Array.from({ length: 200 }, (_, index) => {
    const parent = any(Math.min(index + 1, 30));
    if (index < 30) return folder(index + 1, index ? parent : 0, text());
    return link(index + 1, parent, text(), { tags: text(), description: text(), wordcloud: `${text()} ${text()}` });
  });
  const tree: Record<number, Record<number, { 0: StackRecord }>> = {};
  for (const item of items) {
    tree[item.parent_id] ??= {};
    tree[item.parent_id]![item.stack_id] = { 0: item as StackRecord };
  }
  const { ask, catalog, finish, send } = makeRunner();
  const question = ask("bread and honey", { limit: 50 });
  send(batch(...items), BUILD, question);
  const answer = finish().find((reply) => reply.type === "query-result");
  const { options } = question as Extract<FolderRecommendationMessage, { type: "query" }>;
  expect(answer?.recommendations).toEqual(
    recommendFolderNavigatorWithTools({ ...options, stacksByParent: tree as StackMap }, catalog),
  );
  expect(answer?.recommendations.existingFolders.length).toBeGreaterThan(9);
});

it("answers when everything is there, and reports that once", () => {
  const { ask, finish, send } = makeRunner();
  send(ask("Riesling"), batch(folder(1, 0, "Wine"), link(2, 1, "Riesling")));
  expect(finish()).toEqual([]);
  send(BUILD);
  const replies = finish();
  expect(replies.map(({ type }) => type)).toEqual(["index-ready", "query-result"]);
  expect(foldersOf(replies)).toEqual([{ "Home › Wine": 64 }]);
  // Links don't affect names and paths.
  send(batch(link(3, 1, "Riesling")));
  expect(finish()).toEqual([]);
});

it("updates names and paths once for all folders that change together, but not after sorting", () => {
  const { ask, finish, runner, send } = makeRunner();
  const folders = Array.from({ length: 50 }, (_, index) => folder(index + 1, 0, `Wine ${index}`));
  send(batch(...folders), BUILD);
  finish();
  const locate = vi.spyOn(runner.index, "locate");
  send(batch(...folders), ask("wine"));
  expect(finish().map(({ type }) => type)).toEqual(["query-result"]);
  send(...folders.map((each) => batch({ ...each, nickname: `Cheese ${each.stack_id}` })), ask("Cheese"));
  const replies = finish();
  expect(replies.map(({ type }) => type)).toEqual(["index-ready", "query-result"]);
  expect(Object.keys(foldersOf(replies)[0]!)).toContain("Home › Cheese 1");
  expect(locate).toHaveBeenCalledOnce();
});

it("removes items together with their folder, but keeps those moved out before", () => {
  const { ask, finish, send } = makeRunner();
  send(batch(folder(1, 0, "A"), folder(2, 1, "B"), link(3, 2, "Riesling"), link(4, 1, "Riesling"), folder(5, 0, "C")));
  send(BUILD, ask("Riesling"));
  expect(foldersOf(finish())).toEqual([{ "Home › A": 128, "Home › A › B": 64 }]);
  send(batch(folder(2, 5, "B")), remove(1, 99), ask("Riesling"));
  expect(foldersOf(finish())).toEqual([{ "Home › C": 64, "Home › C › B": 64 }]);
  send(remove(3), ask("Riesling"));
  expect(foldersOf(finish())).toEqual([{}]);
});

it("returns tags in their most common spelling", () => {
  const { finish, send } = makeRunner();
  const tagged = (id: number, tags: string) => link(id, 0, "x", { tags });
  send(
    batch(tagged(1, 'News "red, dry"'), tagged(2, "News news"), tagged(3, "news"), tagged(3, "news"), tagged(4, "x")),
  );
  send(remove(4), BUILD, { type: "tag-query", requestId: 1, options: { draft: { tags: "other" } } });
  const answer = finish().find((reply) => reply.type === "tag-query-result");
  expect(answer?.recommendations.savedTags.map(({ count, tag }) => [tag, count])).toEqual([
    ["News", 3],
    ["red, dry", 1],
  ]);
});

it("skips an invalid item, reports its id, and continues", () => {
  const { ask, finish, runner, send } = makeRunner();
  const odd = { ...records([link(2, 1, "secret")])[0]!, tags: Symbol("secret") as unknown as string };
  send({ type: "batch", stacks: [odd, ...records([folder(1, 0, "Riesling")])] }, BUILD, ask("Riesling"));
  const replies = finish();
  expect(replies[0]).toEqual({ type: "item-failed", stackId: 2, error: "TypeError" });
  expect(foldersOf(replies)).toEqual([{ "Home › Riesling": 64 }]);
  vi.spyOn(runner.index, "answerFolderQuery").mockImplementationOnce(() => {
    throw new RangeError("secret");
  });
  send(ask("Riesling"), ask("Riesling"));
  expect(finish()).toMatchObject([{ type: "query-failed", error: "RangeError" }, { type: "query-result" }]);
});

it("pauses for longer while the user is typing, unless a request is waiting", () => {
  const { ask, send, turns } = makeRunner();
  const many = Array.from({ length: 3000 }, (_, index) => link(index + 1, 0, "Riesling ".repeat(20)));
  send({ type: "set-priority", priority: "interactive", isAwaited: false }, batch(...many));
  turns.shift()!.run();
  expect(turns.map(({ delay }) => delay)).toEqual([40]);
  send(ask("Riesling"));
  expect(turns.map(({ delay }) => delay)).toEqual([0]);
  turns.shift()!.run();
  expect(turns.map(({ delay }) => delay)).toEqual([0]);
});

it("only indexes the account's own links and folders", () => {
  const record = (more: Partial<StackRecord>) => toIndexStackRecord({ ...link(1, 0, "x"), ...more } as StackRecord);
  expect(record({ is_url: 2 })).toBeUndefined();
  expect(record({ webfeed: true })).toBeUndefined();
  // An open collection's link looks like a folder.
  expect(record({ is_url: 0, webfeed_source: "foehr" })).toMatchObject({ is_url: 1 });
  expect(record({ nickname: "", title: "Page" })).toMatchObject({ nickname: "Page" });
});
