import { openDB } from "idb";
import { beforeEach, expect, it, vi } from "vitest";
import type { IndexStackRecord } from "../index/index-record.ts";
import { IndexRunner } from "../worker/index-runner.ts";
import type { FolderRecommendationMessage, FolderRecommendationReply } from "../worker/messages.ts";
import { FolderRecommendationCache } from "./copy-store.ts";
import { getFolderRecommendationCacheKey, setFolderRecommendationPersistence } from "./keep-choice.ts";

const makeKey = (extractable = false) =>
  crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, extractable, ["encrypt", "decrypt"]);

const item = (stack_id: number, parent_id: number, is_url: number, nickname: string): IndexStackRecord => {
  const nothing = { keywords: "", description: "", value: "", wordcloud: "" };
  return { stack_id, parent_id, is_url, nickname, tags: is_url ? "Wine, red" : "", ...nothing };
};

async function records(): Promise<{ id: string; encryptedData?: ArrayBuffer }[]> {
  const database = await openDB("dovenix-folder-suggestions");
  const all = database.objectStoreNames.length ? await database.getAll("encrypted-index") : [];
  database.close();
  return all;
}

const running: IndexRunner[] = [];

/** An index that may store copies, on a hidden page */
function startIndex() {
  const replies: FolderRecommendationReply[] = [];
  const runner = new IndexRunner({ catalog: {}, post: (reply) => replies.push(reply), keepsCopies: true });
  running.push(runner);
  const send = (...messages: FolderRecommendationMessage[]) => {
    for (const message of messages) runner.receive(message);
  };
  send({ type: "set-priority", priority: "background", isAwaited: false });
  const reply = <Type extends FolderRecommendationReply["type"]>(type: Type) =>
    vi.waitFor(() => {
      const found = replies.find((each) => each.type === type);
      expect(found).toBeDefined();
      return found as Extract<FolderRecommendationReply, { type: Type }>;
    });
  return { runner, replies, send, reply };
}

const folders = Array.from({ length: 300 }, (_, index) => item(index + 1, 0, 0, `Folder ${index}`));
const links = Array.from({ length: 300 }, (_, index) => item(index + 1001, 1 + (index % 300), 1, "Riesling"));
const question: FolderRecommendationMessage = {
  type: "query",
  requestId: 1,
  options: { draft: { title: "Riesling" }, limit: 500 },
};
const copyOf = (key: CryptoKey, checkpoint: string, accountId = "anna") => ({ accountId, checkpoint, key });

/** Waits until the device has stored a copy of this state. */
const keptAt = (checkpoint: string) =>
  vi.waitFor(async () => expect(await records()).toContainEqual(expect.objectContaining({ checkpoint })));

async function keep(key: CryptoKey, checkpoint: string) {
  const index = startIndex();
  index.send({ type: "hydrate", ...copyOf(key, checkpoint) });
  await index.reply("cache-miss");
  index.send({ type: "batch", stacks: [...folders, ...links] }, { type: "build" });
  await keptAt(checkpoint);
  return index;
}

beforeEach(async () => {
  for (const runner of running.splice(0)) runner.end();
  for (const account of ["anna", "ben"]) await new FolderRecommendationCache(account).clear();
});

it("starts with its stored copy, but only for the same state of the account", async () => {
  const key = await makeKey();
  const first = await keep(key, "41");
  first.send(question);
  const { recommendations } = await first.reply("query-result");
  expect(recommendations.existingFolders).toHaveLength(300);
  const text = JSON.stringify((await records()).map((record) => [...new Uint8Array(record.encryptedData ?? [])]));
  expect(text).not.toContain([...new TextEncoder().encode("Folder 7")].join());

  const second = startIndex();
  second.send({ type: "hydrate", ...copyOf(key, "41") }, question);
  expect((await second.reply("query-result")).recommendations).toEqual(recommendations);
  expect(second.replies.map(({ type }) => type)).toContain("cache-hydrated");

  // A changed setting has added an event to the log. The parts stay as they are.
  const parts = () => records().then((all) => all.map(({ id }) => id));
  const before = await parts();
  second.send({ type: "checkpoint", checkpoint: "42" });
  await keptAt("42");
  expect(await parts()).toEqual(before);
  const third = startIndex();
  third.send({ type: "hydrate", ...copyOf(key, "42") });
  await third.reply("cache-hydrated");

  const late = startIndex();
  late.send({ type: "hydrate", ...copyOf(key, "43") });
  await late.reply("cache-miss");
  expect(await records()).toEqual([]);
});

it("decrypts nothing with another key, and deletes what can't be decrypted", async () => {
  await keep(await makeKey(), "41");
  vi.spyOn(console, "warn").mockReturnValue();
  const other = startIndex();
  other.send({ type: "hydrate", ...copyOf(await makeKey(), "41") });
  await other.reply("cache-miss");
  expect([other.runner.index.folders.size, await records()]).toEqual([0, []]);
  expect(() => new FolderRecommendationCache("")).toThrow("account ID");
  const open = await makeKey(true);
  expect(() => new FolderRecommendationCache("anna", open)).toThrow("can't protect");
});

it("removes an unfinished copy, and keeps the earlier one", async () => {
  const key = await makeKey();
  await keep(key, "41");
  const before = await records();
  const cache = new FolderRecommendationCache("anna", key);
  let parts = 0;
  const written = await cache.write("42", [new Uint8Array(9), new Uint8Array(9)], () => ++parts < 2);
  expect([written, await records()]).toEqual([false, before]);
  // Two windows write one after the other, and the same state only once.
  const both = await Promise.all(
    [cache, new FolderRecommendationCache("anna", key)].map((each) =>
      each.write("43", [new Uint8Array(9)], () => true),
    ),
  );
  expect(both.toSorted()).toEqual([false, true]);
  expect(await records()).toHaveLength(2);
});

it("stores no copy after it was told not to, and keeps those of other accounts", async () => {
  const key = await makeKey();
  const ben = new FolderRecommendationCache("ben", key);
  await ben.write("1", [new Uint8Array(9)], () => true);
  const { reply, send } = await keep(key, "41");
  send({ type: "configure-cache", requestId: 5, copy: null });
  expect(await reply("cache-configured")).toMatchObject({ requestId: 5, success: true });
  await new FolderRecommendationCache("anna").clear();
  send({ type: "checkpoint", checkpoint: "42" });
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(await records()).toHaveLength(2);
});

it("returns a key for encrypted accounts unless the user has turned this off", async () => {
  const key = await makeKey();
  const ask = (isEncrypted: boolean) => getFolderRecommendationCacheKey("anna", isEncrypted, async () => key);
  expect([await ask(false), await ask(true)]).toEqual([null, key]);
  await setFolderRecommendationPersistence("anna", false);
  expect(await ask(true)).toBeNull();
  await setFolderRecommendationPersistence("anna", true);
  expect(await ask(true)).toBe(key);
  await expect(setFolderRecommendationPersistence("", true)).rejects.toThrow();
});
