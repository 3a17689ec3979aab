import { randomUUID } from "node:crypto";
import type { Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { LINK } from "../../shared/bookmarks/index.ts";
import { randomNumbers } from "./random.ts";
import { startWindows, type TestWindows } from "./windows.ts";

const SEED = Number(process.env.DOVENIX_SEED_OF_CHANGES) || 1;
const WINDOWS = 3;
const ROUNDS = 4;
/** Of one window in one round: a thousand in all. */
const CHANGES = 84;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows();
}, 60_000);

afterAll(() => windows?.close());

/** What goes wrong in the next moment: answers that are late, lost or refused, or a server that asks for patience. */
function nextFaults(random: (limit: number) => number): Fault[] {
  const proc = [undefined, "new", "modify", "move", "multi_move", "remove", "sync"][random(7)];
  const times = 1 + random(4);
  const choices: Fault[][] = [
    [],
    // A browser sends once more by itself when the connection of a request has been used before.
    [{ kind: "lost", proc, times: 1 }],
    [{ kind: "lost", proc, times: times + 1 }],
    [{ kind: "lost", proc: "move", times }],
    [{ kind: "delay", proc, times, delay: 50 + random(250) }],
    [{ kind: "delay", proc: "move", times: 9, delay: 20 + random(150) }],
    [{ kind: "delay", proc: "new", times: 9, delay: 20 + random(150) }],
    [{ kind: "refusal", proc, times }],
    [
      { kind: "refusal", proc: "move", times: 2 },
      { kind: "lost", proc: "sync", times },
    ],
    [{ kind: random(2) ? "rotation" : "maintenance", proc, times: 1 }],
  ];
  return choices[random(choices.length)]!;
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Loads a window's page anew and opens the account there, whatever the server makes of the first tries. */
async function reopen(page: Page, hash: string): Promise<void> {
  const open = async () => {
    await windows.reload(page);
    await page.evaluate((hash) => window.client.open(hash), hash);
    return true;
  };
  await expect.poll(() => open().catch(() => false)).toBe(true);
}

it(`has three windows and the server agree after a thousand changes, many faults, reloads and power cuts (seed ${SEED})`, async () => {
  const random = randomNumbers(SEED);
  const confirmed = new Set<unknown>();
  /** What somebody has typed. */
  const taken = new Set<unknown>();
  const note: Window["note"] = (what, value) => {
    if (what === "confirmed") confirmed.add(value);
    else taken.add(value);
  };
  const pages = await Promise.all(Array.from({ length: WINDOWS }, () => windows.open(note)));
  const [first] = pages as [Page];
  const email = `${randomUUID()}@example.org`;
  const hash = await first.evaluate((email) => window.client.signIn(email, true), email);
  for (const page of pages) {
    await page.evaluate((email) => window.client.signIn(email, false), email);
    await page.evaluate((hash) => window.client.open(hash), hash);
  }

  const change = async (page: Page, index: number, round: number) => {
    const seed = SEED * 1000 + (round * WINDOWS + index) * 2 + 1;
    const make = (count: number, seed: number) =>
      page.evaluate(([count, seed]) => window.client.makeChanges(count, seed), [count, seed] as const);
    if (index !== round % WINDOWS) return make(CHANGES, seed);
    // Its page goes in the middle of everything, and another one takes its place.
    const interrupted = make(CHANGES / 2, seed).catch(() => {});
    await pause(100 + random(300));
    await reopen(page, hash);
    await interrupted;
    return make(CHANGES / 2, seed + 1);
  };

  for (let round = 0; round < ROUNDS; round++) {
    let areChanging = true;
    const changes = Promise.all(pages.map((page, index) => change(page, index, round))).finally(() => {
      areChanging = false;
    });
    for (let time = 0; areChanging; time++) {
      if (time === 4) await windows.cutPower();
      // What couldn't be saved is tried again at once: a test needn't wait for that.
      for (const page of time % 5 ? [] : pages) {
        page.evaluate(() => window.dispatchEvent(new Event("online"))).catch(() => {});
      }
      await windows.setFaults(...nextFaults(random));
      await pause(50 + random(150));
    }
    // A page that was loaded anew by itself would have lost what it was doing, and fails here.
    await changes;

    await windows.setFaults();
    // Twice, for what the first time has saved in the other windows.
    for (const page of [...pages, ...pages]) await page.evaluate(() => window.client.catchUp());
    const tree = await first.evaluate(() => window.client.serverTree());
    // How many there are hangs on which removal came first, but never have all gone.
    expect(tree).not.toEqual([]);
    for (const page of pages) expect(await page.evaluate(() => window.client.tree())).toEqual(tree);
    tree.forEach(({ folder, place }, index) => {
      const before = tree[index - 1];
      expect(place).toBe(before?.folder === folder ? before.place + 1 : 1);
    });
  }

  const events = await first.evaluate(() => window.client.events());
  const ids = new Set(events.map(({ sync_id }) => sync_id));
  expect([...confirmed].filter((id) => !ids.has(id as number))).toEqual([]);
  const added = events.flatMap(({ event_action, stack }) => (event_action === "add" ? (stack ?? []) : []));
  const texts = added.map(({ is_url, nickname, value }) => (is_url === LINK ? value : nickname));
  const givenBack = await Promise.all(pages.map((page) => page.evaluate(() => window.client.givenBack())));
  for (const text of givenBack.flat()) taken.delete(text);
  expect(taken.size).toBeGreaterThan(100);
  // Each once, however often it was sent.
  for (const text of taken) expect([text, texts.filter((each) => each === text).length]).toEqual([text, 1]);
}, 120_000);
