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
/** The number of changes per window and round: a thousand in total */
const CHANGES = 84;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows();
}, 60_000);

afterAll(() => windows?.close());

/** Returns the faults for the next moment: late, lost or refused answers, or a server under maintenance. */
function nextFaults(random: (limit: number) => number): Fault[] {
  const proc = [undefined, "new", "modify", "move", "multi_move", "remove", "sync"][random(7)];
  const times = 1 + random(4);
  const choices: Fault[][] = [
    [],
    // Browsers automatically repeat a request if its connection has been used before.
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

/** Reloads the page of a window and opens the account there, repeatedly if the server doesn't answer. */
async function reopen(page: Page, hash: string): Promise<void> {
  const open = async () => {
    await windows.reload(page);
    await page.evaluate((hash) => window.client.open(hash), hash);
    return true;
  };
  await expect.poll(() => open().catch(() => false)).toBe(true);
}

it(`has the same tree in three windows and on the server after a thousand changes with many faults, reloads and power failures (seed ${SEED})`, async () => {
  const random = randomNumbers(SEED);
  const confirmed = new Set<unknown>();
  /** Texts that the user has entered and a page has accepted */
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
    // The page is closed in the middle of its changes, and another one replaces it.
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
      // Retry unsaved changes immediately, so that the test doesn't have to wait.
      for (const page of time % 5 ? [] : pages) {
        page.evaluate(() => window.dispatchEvent(new Event("online"))).catch(() => {});
      }
      await windows.setFaults(...nextFaults(random));
      await pause(50 + random(150));
    }
    // If a page has reloaded itself, its changes are lost and this fails.
    await changes;

    await windows.setFaults();
    // Twice, because the first time may have saved more changes from other windows.
    for (const page of [...pages, ...pages]) await page.evaluate(() => window.client.catchUp());
    const tree = await first.evaluate(() => window.client.serverTree());
    // The number of items depends on the order of removals, but there always are some.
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
  // Every text exists exactly once, however often it was sent.
  for (const text of taken) expect([text, texts.filter((each) => each === text).length]).toEqual([text, 1]);
}, 120_000);
