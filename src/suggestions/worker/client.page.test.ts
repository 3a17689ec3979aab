import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem, removeItem, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { type ConnectIndex, IndexClient, type IndexListener } from "./client.ts";
import type { FolderRecommendationMessage } from "./messages.ts";
import { connectPage, connectWorker } from "./ports.ts";

let tree: StackMap;
let visit: AbortController;

const record = (stack_id: number, parent_id: number, is_url: number, nickname = `Item ${stack_id}`) =>
  ({ stack_id, parent_id, is_url, nickname, value: "" }) as StackRecord;
const add = (stack_id: number, parent_id: number, is_url: number, nickname?: string) =>
  insertItem(tree, record(stack_id, parent_id, is_url, nickname), "end");

beforeEach(() => {
  tree = {};
  visit = new AbortController();
  vi.spyOn(console, "error").mockReturnValue();
});
afterEach(() => visit.abort());

/** A client whose index only records its messages */
function startRecorded(...before: ConnectIndex[]) {
  const posted: FolderRecommendationMessage[] = [];
  const ended = vi.fn();
  let listener: IndexListener | undefined;
  const waiting = { now: 0, most: 0 };
  const record: ConnectIndex = (each) => {
    listener = each;
    const take = () => {
      waiting.now--;
      each.onReply({ type: "batch-taken" });
    };
    const post = (message: FolderRecommendationMessage) => {
      posted.push(message);
      if (message.type !== "batch") return;
      waiting.most = Math.max(waiting.most, ++waiting.now);
      setTimeout(take, 10);
    };
    return { post, end: ended };
  };
  const client = new IndexClient([...before, record]);
  const start = (more = {}) => {
    client.start({ accountId: "anna", tree: () => tree, checkpoint: "41", ...more }, visit.signal);
    client.subscribe(() => {});
  };
  const types = () => posted.map(({ type }) => type).filter((type) => type !== "set-priority");
  const batches = () =>
    posted.flatMap((each) =>
      each.type === "batch" ? [[each.stacks.map(({ stack_id }) => stack_id), each.removed ?? []]] : [],
    );
  return { client, start, posted, types, batches, waiting, ended, listener: () => listener! };
}

const draft = { title: "Riesling" };

it("sends the tree in parts, one after the other, without items that the index doesn't use", async () => {
  for (let id = 1; id <= 250; id++) add(id, 0, 1);
  add(300, 0, 2);
  const { batches, start, types, waiting } = startRecorded();
  let open = () => {};
  start({ whenOpen: new Promise<void>((resolve) => (open = resolve)) });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(types()).toEqual([]);
  open();
  await vi.waitFor(() => expect(types()).toContain("build"));
  expect(batches().flatMap(([sent]) => sent)).toHaveLength(250);
  expect(Math.max(...batches().map(([sent]) => sent!.length))).toBeLessThanOrEqual(100);
  expect(types().at(-1)).toBe("build");
  expect(waiting.most).toBe(1);
});

it("reports the current items first, then deleted ones, and then the position in the log", async () => {
  for (const [id, parent] of [
    [1, 0],
    [2, 1],
    [3, 0],
  ] as const)
    add(id, parent, 0);
  add(4, 3, 1);
  const { batches, client, posted, start, types } = startRecorded();
  start();
  await vi.waitFor(() => expect(types()).toContain("build"));
  posted.length = 0;
  // A single answer empties and deletes a folder, and deletes a link together with the folder it was moved to.
  add(2, 3, 0);
  add(4, 1, 1);
  removeItem(tree, { stack_id: 1, parent_id: 0 });
  client.follow([1, 4, 2], "44");
  await vi.waitFor(() => expect(types()).toEqual(["batch", "checkpoint"]));
  expect(batches()).toEqual([[[2], [1, 4]]]);
  expect(posted.at(-1)).toEqual({ type: "checkpoint", checkpoint: "44" });
  // Changes made before a request are reported before it.
  client.follow([3], "45");
  void client.recommend({ draft });
  expect(types().slice(2)).toEqual(["batch", "checkpoint", "query"]);
});

it("starts indexing at the first request, and ends the index after a time without any", async () => {
  add(1, 0, 0);
  const later = vi.spyOn(scheduler, "postTask");
  const { client, ended, listener, posted, types } = startRecorded();
  client.start({ accountId: "anna", tree: () => tree, checkpoint: "41" }, visit.signal);
  const handler = client.createRequestHandler()!;
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(posted).toEqual([]);
  const answer = handler({ draft });
  await vi.waitFor(() => expect(types()).toEqual(["query", "batch", "build"]));
  listener().onReply({ type: "query-failed", requestId: 1, error: "Error" });
  await expect(answer).rejects.toThrow();
  const [rest] = later.mock.calls.findLast(([, options]) => options!.delay! > 60_000)!;
  rest();
  expect(ended).toHaveBeenCalledOnce();
  await vi.waitFor(() => {
    client.prepare();
    expect(types().slice(3)).toEqual(["batch", "build"]);
  });
});

it("starts with a stored copy, and sends the tree if there is none", async () => {
  add(1, 0, 0);
  const key = {} as CryptoKey;
  const { client, listener, posted, start, types } = startRecorded();
  start({ getKey: async () => key });
  // Starting a second time has no effect.
  start();
  client.follow([1], "42");
  await vi.waitFor(() => expect(types()).toEqual(["hydrate", "batch", "checkpoint"]));
  expect(posted).toContainEqual({ type: "hydrate", accountId: "anna", checkpoint: "42", key });
  listener().onReply({ type: "cache-miss" });
  await vi.waitFor(() => expect(types().slice(3)).toEqual(["batch", "build"]));
});

it("uses another way if an index fails, and repeats pending requests", async () => {
  add(1, 0, 0, "Riesling");
  let first: IndexListener | undefined;
  const failing: ConnectIndex = (listener) => {
    first = listener;
    return { post: () => {}, end: () => {} };
  };
  const { client, listener, start, types } = startRecorded(() => {
    throw new Error("No worker");
  }, failing);
  start();
  const answer = client.recommend({ draft });
  await vi.waitFor(() => expect(first).toBeDefined());
  first!.onError(new Error("Crashed"));
  await vi.waitFor(() => expect(types()).toEqual(["query", "batch", "build"]));
  const recommendations = { existingFolders: [], newFolders: [], catalogAvailable: true };
  listener().onReply({ type: "query-result", requestId: 1, recommendations });
  expect(await answer).toBe(recommendations);

  const states = vi.fn();
  client.subscribe(states);
  const lost = client.recommend({ draft });
  listener().onError(new Error("Crashed, too"));
  await expect(lost).rejects.toThrow();
  expect(states).toHaveBeenCalledWith(expect.objectContaining({ failed: true }));
  expect([client.isOperational(), client.createRequestHandler()]).toEqual([false, undefined]);
});

it("starts again when the network is back, if it couldn't be loaded without it", async () => {
  const isOnline = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const connect = vi.fn<ConnectIndex>(() => {
    throw new Error("Failed to fetch");
  });
  const client = new IndexClient([connect]);
  client.start({ accountId: "anna", tree: () => tree, checkpoint: "41" }, visit.signal);
  await expect(client.recommend({ draft })).rejects.toThrow();
  isOnline.mockRestore();
  connect.mockReturnValue({ post: () => {}, end: () => {} });
  window.dispatchEvent(new Event("online"));
  expect(client.isOperational()).toBe(true);
  void client.recommend({ draft });
  await vi.waitFor(() => expect(connect).toHaveBeenCalledTimes(2));
});

it("returns nothing for requests about an account that was closed", async () => {
  const { client, ended, start, types } = startRecorded();
  expect(await client.recommend({ draft })).toBeNull();
  start();
  await vi.waitFor(() => expect(types()).toContain("build"));
  const handler = client.createRequestHandler()!;
  const waiting = handler({ draft });
  visit.abort();
  expect([await waiting, await handler({ draft }), client.isOperational()]).toEqual([null, null, false]);
  expect(ended).toHaveBeenCalledOnce();
});

it.each([
  ["in a worker", connectWorker],
  ["on the page", connectPage],
])("answers %s", async (_, connect) => {
  add(1, 0, 0, "Riesling");
  add(2, 0, 0, "Other");
  const client = new IndexClient([connect]);
  client.start({ accountId: "anna", tree: () => tree, checkpoint: "1" }, visit.signal);
  const answer = await client.recommend({ draft, limit: 3 });
  expect(answer?.existingFolders?.map(({ id }) => id)).toEqual([1]);
  expect(answer?.catalogAvailable).toBe(true);
  const tags = await client.queryTags({ draft: { title: "Django tutorial" } });
  expect(tags?.suggestedTags.length).toBeGreaterThan(0);
});
