/**
 * Measures how long users wait for their lists: an account with 50,000 bookmarks in 500 folders, from the start of the
 * navigation until the first rows are painted, compared with the browser's own bookmark manager with the same number of
 * bookmarks.
 */
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { type CDPSession, chromium, type Page, request } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { FOLDER, ROOT_ID, type StackEntry, type StackMap } from "../shared/bookmarks/stack-record.ts";
import type { LoadAnswer, SignedInAnswer } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

export const BOOKMARKS = 50_000;
const ROUNDS = 9;

/** The selectors of a row in each manager, one for each nested shadow tree */
export const OUR_ROW = ["#menuStack .menuItem"];
const THEIR_ROW = ["bookmarks-app", "bookmarks-list", "bookmarks-item"];

declare global {
  interface Window {
    /** Milliseconds from the start of the navigation to the frame with the first row */
    rowsPainted?: number;
    /** Milliseconds from the start of the navigation until every folder can be opened */
    allLoaded?: number;
  }
}

/** Runs in the page before its own scripts */
export function watchRows(path: readonly string[]): void {
  const findRow = () =>
    path.reduce<Element | ShadowRoot | Document | null>(
      (root, selector) => (root instanceof Element ? root.shadowRoot : root)?.querySelector(selector) ?? null,
      document,
    );
  /** Records the time of the first frame in which a condition is true. The frame is painted before the next task. */
  const note = (name: "rowsPainted" | "allLoaded", holds: () => unknown) => {
    const look = () => {
      if (!holds()) requestAnimationFrame(look);
      else setTimeout(() => Object.assign(window, { [name]: performance.now() }));
    };
    requestAnimationFrame(look);
  };
  note("rowsPainted", findRow);
  note("allLoaded", () => findRow() && !document.querySelector("main[aria-busy]"));
}

export async function timeReload(page: Page): Promise<{ rows: number; all: number }> {
  await page.reload({ waitUntil: "commit" });
  await page.waitForFunction(() => window.rowsPainted && window.allLoaded);
  return page.evaluate(() => ({ rows: window.rowsPainted!, all: window.allLoaded! }));
}

/**
 * Returns the private memory of a browser's renderer processes by process id, in megabytes. Empty if the system doesn't
 * provide it.
 */
async function memoryOfPages(session: CDPSession): Promise<Map<number, number>> {
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  const memory = new Map<number, number>();
  for (const { id, type } of processInfo) {
    if (type !== "renderer") continue;
    const text = await readFile(`/proc/${id}/smaps_rollup`, "utf8").catch(() => "");
    const own = [...text.matchAll(/^Private_\w+: +(\d+) kB/gm)].reduce((sum, [, size]) => sum + Number(size), 0);
    if (own) memory.set(id, own / 1024);
  }
  return memory;
}

/** Closes a page and returns its memory. Its process is the one that ends. */
async function closeAndWeigh(page: Page, session: CDPSession): Promise<number> {
  const client = await page.context().newCDPSession(page);
  await client.send("HeapProfiler.collectGarbage");
  const before = await memoryOfPages(session);
  await page.close();
  for (let time = 0; time < 50; time++) {
    const after = await memoryOfPages(session);
    const ended = [...before].find(([id]) => !after.has(id));
    if (ended) return ended[1];
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
  return Number.NaN;
}

/** Returns the tree in the format in which the browser stores bookmarks in its profile. */
function browserBookmarks(tree: StackMap): string {
  let id = 10;
  const children = (folder: number): object[] =>
    Object.values<StackEntry>(tree[folder] ?? {}).map(({ 0: { is_url, nickname, stack_id, value } }) =>
      is_url === FOLDER
        ? { id: String(id++), type: "folder", name: nickname, children: children(stack_id) }
        : { id: String(id++), type: "url", name: nickname, url: value },
    );
  const root = (name: string, items: object[]) => ({ id: String(id++), type: "folder", name, children: items });
  const roots = { bookmark_bar: root("Bar", children(ROOT_ID)), other: root("Other", []), synced: root("Mobile", []) };
  return JSON.stringify({ version: 1, roots });
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const { address } = server;
  const profile = join(server.folder, "profile");
  try {
    const { email, pass } = SEED_ACCOUNT;
    const account = await request.newContext({ baseURL: address, extraHTTPHeaders: { Origin: address } });
    const post = async (path: string, form: Record<string, string>) => (await account.post(path, { form })).json();
    const { hash } = (await post("/accounts", { proc: "login", email, pass })) as SignedInAnswer;
    const { stack } = (await post(`/bookmarks/index/acc/${hash}`, { proc: "load" })) as LoadAnswer;
    await mkdir(join(profile, "Default"), { recursive: true });
    await writeFile(join(profile, "Default", "Bookmarks"), browserBookmarks(stack));

    const browser = await chromium.launchPersistentContext(profile, {
      executablePath: requireChromium(),
      // A service worker would keep the page's process running after the page is closed, so that its memory couldn't be
      // measured
      serviceWorkers: "block",
    });
    await browser.addCookies((await account.storageState()).cookies);
    const open = async (target: string, path: readonly string[]) => {
      const page = await browser.newPage();
      await page.addInitScript(watchRows, path);
      await page.goto(target, { waitUntil: "commit" });
      return page;
    };
    const ours = await open(`${address}/${hash}`, OUR_ROW);
    const theirs = await open("chrome://bookmarks", THEIR_ROW);
    const times: Record<"ours" | "oursWhole" | "theirs", number[]> = { ours: [], oursWhole: [], theirs: [] };
    for (let round = 0; round < ROUNDS; round++) {
      await ours.bringToFront();
      const { all, rows } = await timeReload(ours);
      times.ours.push(rows);
      times.oursWhole.push(all);
      await theirs.bringToFront();
      times.theirs.push((await timeReload(theirs)).rows);
    }
    const session = await browser.browser()!.newBrowserCDPSession();
    const memory = { ours: await closeAndWeigh(ours, session), theirs: await closeAndWeigh(theirs, session) };
    await browser.close();
    return [
      { name: "50,000 bookmarks: navigation to the first painted rows", value: median(times.ours), unit: "ms" },
      { name: "the same in the browser's own bookmark manager", value: median(times.theirs), unit: "ms" },
      { name: "50,000 bookmarks: navigation until every folder opens", value: median(times.oursWhole), unit: "ms" },
      { name: "50,000 bookmarks: memory of the page", value: memory.ours, unit: "MiB" },
      { name: "the same in the browser's own bookmark manager", value: memory.theirs, unit: "MiB" },
    ];
  } finally {
    await server.close();
  }
}
