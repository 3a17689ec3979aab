import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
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
  const proc = [undefined, "new", "modify", "move", "remove", "sync"][random(6)];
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

it(`has three windows and the server agree after a thousand changes and many faults (seed ${SEED})`, async () => {
  const random = randomNumbers(SEED);
  const pages = await Promise.all(Array.from({ length: WINDOWS }, () => windows.open()));
  const [first] = pages as [(typeof pages)[0]];
  const email = `${randomUUID()}@example.org`;
  const hash = await first.evaluate((email) => window.client.signIn(email, true), email);
  for (const page of pages) {
    await page.evaluate(
      async ([email, hash]) => {
        await window.client.signIn(email, false);
        await window.client.open(hash);
      },
      [email, hash] as const,
    );
  }

  for (let round = 0; round < ROUNDS; round++) {
    let areChanging = true;
    const changes = Promise.all(
      pages.map((page, index) => {
        const seed = SEED * 1000 + round * WINDOWS + index + 1;
        return page.evaluate(([count, seed]) => window.client.makeChanges(count, seed), [CHANGES, seed] as const);
      }),
    ).finally(() => {
      areChanging = false;
    });
    while (areChanging) {
      await windows.setFaults(...nextFaults(random));
      await new Promise((resolve) => setTimeout(resolve, 50 + random(150)));
    }
    // A page that was loaded anew in between would have lost what it was doing, and fails here.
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
}, 120_000);
