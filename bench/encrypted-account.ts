/** Measures how long users wait for the lists of a large encrypted account, and how long it takes to encrypt one. */
import { join } from "node:path";
import type { Page } from "playwright";
import { Database } from "../local-server/database/index.ts";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import type {} from "../tests/encryption/client.ts";
import { startWindows, type TestWindows } from "../tests/sync/windows.ts";

const ROUNDS = 9;
/** The number of links with an icon. Each icon takes two more requests. */
const ICONS = 500;

interface Times {
  /** Milliseconds from the click on the account until its first rows are painted */
  rows: number;
  /** The longest time during which the page didn't react to clicks, until everything is decrypted */
  longestTask: number;
}

/** Runs in the page before its own scripts */
function watchPage(): void {
  const watched = { rows: 0, longestTask: 0 };
  Object.assign(window, { watched });
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) watched.longestTask = Math.max(watched.longestTask, duration);
  }).observe({ type: "longtask", buffered: true });
  const look = () => {
    if (!document.querySelector("#menuStack .menuItem")) requestAnimationFrame(look);
    else setTimeout(() => (watched.rows = performance.now()));
  };
  requestAnimationFrame(look);
}

async function openAccount(page: Page, address: string): Promise<Times> {
  const times: Times[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.goto(address, { waitUntil: "commit" });
    await page.waitForFunction(() => (window as unknown as { watched?: Times }).watched?.rows);
    // Texts are being decrypted until the search works.
    await page.waitForTimeout(1000);
    times.push(await page.evaluate(() => (window as unknown as { watched: Times }).watched));
  }
  return {
    rows: median(times.map(({ rows }) => rows)),
    longestTask: Math.max(...times.map((each) => each.longestTask)),
  };
}

async function measureAccount(windows: TestWindows, count: string): Promise<Figure[]> {
  const { email, pass } = SEED_ACCOUNT;
  const page = await windows.open();
  const hash = await page.evaluate(([email, pass]) => window.owner.signIn(email, false, pass), [email, pass] as const);
  const address = `${windows.address}/${hash}`;
  const watching = await page.context().newPage();
  await watching.addInitScript(watchPage);
  const plain = await openAccount(watching, address);
  await watching.goto("about:blank");

  await page.evaluate((hash) => window.owner.open(hash), hash);
  const bare = await page.evaluate(() => window.owner.timeCipher());
  const begin = performance.now();
  const refusal = await page.evaluate((pass) => window.owner.switchTo("first", pass), pass);
  if (refusal) throw new Error(refusal);
  await page.waitForFunction(() => window.owner.areAllSealed(), undefined, { timeout: 0 });
  const converted = performance.now();
  await page.waitForFunction(() => document.querySelector("#conversionCompleteTitle"), undefined, { timeout: 0 });
  const done = performance.now();
  await page.close();
  const sealed = await openAccount(watching, address);
  return [
    { name: `first rows of an account with ${count} links, in the clear`, value: plain.rows, unit: "ms" },
    { name: "the same, encrypted", value: sealed.rows, unit: "ms" },
    { name: "longest task meanwhile, in the clear", value: plain.longestTask, unit: "ms" },
    { name: "the same, encrypted", value: sealed.longestTask, unit: "ms" },
    { name: `opening and sealing the texts of ${count} links, and nothing else`, value: bare / 1000, unit: "s" },
    { name: `encrypting ${count} links`, value: (converted - begin) / 1000, unit: "s" },
    { name: "converting one icon", value: (done - converted) / ICONS, unit: "ms" },
  ];
}

export async function measure(): Promise<Figure[]> {
  const count = 10_000;
  const windows = await startWindows({ DOVENIX_SEED: String(count) }, "tests/documents/client.ts");
  try {
    // Accounts with published folders can't be encrypted.
    const database = new Database(join(windows.folder, "accounts.db"));
    database.run("DELETE FROM collection");
    database.run(
      "UPDATE stack SET icon = '' WHERE stack_id NOT IN (SELECT stack_id FROM stack WHERE icon <> '' LIMIT ?)",
      ICONS,
    );
    database.close();
    return await measureAccount(windows, count.toLocaleString("en"));
  } finally {
    await windows.close();
  }
}
