/**
 * Measures how long the account server takes with large accounts: to load one, to store another bookmark, and to remove
 * thousands.
 */
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import type { StackMap } from "../shared/bookmarks/index.ts";
import { HEADERS } from "../shared/protocol/headers.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

/**
 * Sends form posts to a scratch server and times the answers, in two separate runs with accounts
 * of different size. `withAccount` owns the server and the session and hands a ready `post` to the
 * measuring callback, together with the loaded account. Work that can be repeated goes through
 * `medianTime`, whereas a removal can happen only once and is timed singly.
 */
const ROUNDS = 9;

async function time(measured: () => Promise<unknown>): Promise<number> {
  const begin = performance.now();
  await measured();
  return performance.now() - begin;
}

/**
 * Rounds run one after another, so they don't compete. With nine of them, a single slow round
 * can't become the median.
 */
async function medianTime(measured: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) times.push(await time(measured));
  return median(times);
}

type Post = (fields: Record<string, string>, path?: string) => Promise<Buffer>;

/** Starts a server with an account that contains this many bookmarks, and signs in. */
async function withAccount(
  bookmarks: number,
  measure: (post: Post, loaded: { stack: StackMap; sync: string }) => Promise<Figure[]>,
): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(bookmarks) });
  try {
    let session = "";
    let endpoint = "/accounts";
    // The default path is evaluated at each call, so posts go to `/accounts` until the login
    // answer has provided the hash, and to the account afterwards. The session is carried over
    // from any answer that names one.
    const post: Post = async (fields, path = endpoint) => {
      const headers = { [HEADERS.nativeSession]: "1", [HEADERS.session]: session };
      const answer = await fetch(server.address + path, { method: "POST", headers, body: new URLSearchParams(fields) });
      session = answer.headers.get(HEADERS.session) ?? session;
      return Buffer.from(await answer.arrayBuffer());
    };
    const { email, pass } = SEED_ACCOUNT;
    const { hash } = JSON.parse(String(await post({ proc: "login", email, pass })));
    endpoint = `/bookmarks/index/acc/${hash}`;
    return await measure(post, JSON.parse(String(await post({ proc: "load" }))));
  } finally {
    await server.close();
  }
}

function measureEveryday(): Promise<Figure[]> {
  return withAccount(50_000, async (post, { stack, sync }) => {
    // Integer keys are listed in ascending order, so this is the highest folder id.
    const parent_id = Object.keys(stack).at(-1) ?? "0";
    const add = { proc: "new", parent_id, order_id: "1", is_url: "true", nickname: "Page", value: "x%253A", sync };
    return [
      { name: "load answer of 50,000 bookmarks", value: await medianTime(() => post({ proc: "load" })), unit: "ms" },
      { name: "one add, stored and answered", value: await medianTime(() => post(add)), unit: "ms" },
    ];
  });
}

function measureRemovals(): Promise<Figure[]> {
  return withAccount(100_000, async (post, { stack, sync }) => {
    /** Folders with a hundred links each */
    const leaves = Object.keys(stack).filter((id) =>
      Object.values(stack[Number(id)] ?? {}).every(({ 0: item }) => item.is_url),
    );
    // Prepares a removal without sending it, so the moves stay out of the measured time. `splice`
    // takes the folders out of `leaves`, so none is moved twice: 900 links use up 9 of them, 4500
    // another 45.
    const fillFolder = async (count: number) => {
      const folder = { proc: "new", parent_id: "0", is_url: "false", nickname: "Large", value: "" };
      const { stack_id } = JSON.parse(String(await post(folder)));
      for (const id of leaves.splice(0, count)) {
        await post({ proc: "move", stack_id: id, parent_id: String(stack_id), order_id: "1" });
      }
      return { proc: "remove", stack_id: String(stack_id) };
    };

    const figures: Figure[] = [];
    for (const links of [900, 4500]) {
      const removal = await fillFolder(links / 100);
      const name = `removing a folder of ${links.toLocaleString("en")} among 100,000 bookmarks`;
      figures.push({ name, value: await time(() => post(removal)), unit: "ms" });
    }
    const collection = await medianTime(() => post({ proc: "load" }, "/w/travel"));
    figures.push({ name: "load answer of a public collection there", value: collection, unit: "ms" });

    const removal = await fillFolder(300);
    let isRemoving = true;
    // Not awaited here, because the pings have to run meanwhile. `finally` ends their loop even if
    // the removal fails, and awaiting `removed` later passes that error on.
    const removed = post(removal).finally(() => {
      isRemoving = false;
    });
    const pings: number[] = [];
    while (isRemoving) pings.push(await time(() => post({ proc: "sync", sync })));
    await removed;
    return [...figures, { name: "longest ping while 30,000 are removed", value: Math.max(...pings), unit: "ms" }];
  });
}

export async function measure(): Promise<Figure[]> {
  // The second server starts only after the first is closed.
  return [...(await measureEveryday()), ...(await measureRemovals())];
}
