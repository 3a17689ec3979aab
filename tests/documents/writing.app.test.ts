/**
 * Tests three windows that write in one document with the real account server, while answers are late, lost or refused.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Fault } from "../../local-server/server/index.ts";
import { diffDocumentRows } from "../../src/documents/model/index.ts";
import { START } from "../../src/documents/model/writing-fixture.ts";
import { randomNumbers } from "../sync/random.ts";
import { startWindows, type TestWindows } from "../sync/windows.ts";
import type {} from "./client.ts";

/**
 * A missing, non-numeric or zero seed becomes 1. A seed repeats the random choices, but not the
 * timing between windows and server.
 */
const SEED = Number(process.env.DOVENIX_SEED_OF_CHANGES) || 1;
const PASSWORD = "a long password";
/**
 * Attempts per window, not accepted words: a word aimed at a locked section is dropped.
 */
const WORDS = 60;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows({}, "tests/documents/client.ts");
}, 60_000);

afterAll(() => windows?.close());

/** Returns the faults for the next moment. */
function nextFaults(random: (limit: number) => number): Fault[] {
  // Listing text_save twice makes it two of five draws.
  const proc = ["text_save", "text_save", "text_load", "sync", undefined][random(5)];
  const times = 1 + random(3);
  // All entries are built before one is chosen, so each call draws four random numbers whatever
  // the result, including the delay of 50 to 449 ms that may go unused.
  const choices: Fault[][] = [
    [],
    [{ kind: "lost", proc, times }],
    [{ kind: "delay", proc, times, delay: 50 + random(400) }],
    [{ kind: "refusal", proc: "text_save", times }],
  ];
  return choices[random(choices.length)]!;
}

/** Opens windows of an account with a document in a folder. Each window has its own device by default. */
async function openWindows(
  count: number,
  isOneDevice = false,
): Promise<{ pages: Page[]; stackId: number; folder: number; email: string }> {
  const pages = [await windows.open()];
  while (pages.length < count) {
    const page = isOneDevice ? await pages[0]!.context().newPage() : await windows.open();
    // A new page of the context starts blank, and window.owner exists only once the test page has
    // run in it.
    if (isOneDevice) await windows.reload(page);
    pages.push(page);
  }
  const email = `${randomUUID()}@example.org`;
  const [first] = pages as [Page];
  let hash = "";
  // The windows sign in one after another, because the first registers the account that the others
  // log in to.
  for (const page of pages) {
    const isNew = page === first;
    hash = await page.evaluate(([email, pass, isNew]) => window.owner.signIn(email, isNew, pass), [
      email,
      PASSWORD,
      isNew,
    ] as const);
  }
  // Comparing an empty document with START yields all its rows as insertions. The creation request
  // takes each row's payload as a JSON string named body, so the rows are converted below.
  const { sections } = diffDocumentRows({ rows: [], value: { title: "", sections: [] } }, START);
  const chunks = JSON.stringify({
    sections: sections.map((entry) => ({
      ...entry,
      upsert: entry.upsert.map(({ payload, ...row }) => ({ ...row, body: JSON.stringify(payload) })),
    })),
  });
  // The first window must be open before it posts, since opening sets the address that writer.post
  // uses.
  await first.evaluate((hash) => window.owner.open(hash), hash);
  const { folder, stackId } = await first.evaluate(async (chunks) => {
    const made = await window.writer.post("new", { parent_id: 0, nickname: "Shared", value: "", is_url: "false" });
    const folder = (made as { stack_id: number }).stack_id;
    const fields = { parent_id: folder, nickname: "", chunks, ete_index: 0, creation_id: crypto.randomUUID() };
    const { stack } = (await window.writer.post("text_create", fields)) as { stack: { stack_id: number } };
    return { folder, stackId: stack.stack_id };
  }, chunks);
  // Every window, the first included, loads the account again now. Its tree then contains the new
  // document, which writer.open looks up by id.
  for (const page of pages) await page.evaluate((hash) => window.owner.open(hash), hash);
  return { pages, stackId, folder, email };
}

/** Writes in all windows, and checks that in the end all of them contain every accepted word. */
async function writeAndAgree(pages: Page[], random: (limit: number) => number): Promise<void> {
  let areWriting = true;
  // Each window gets its own seed, such as 100, 101 and 102 for seed 1. The seed is part of each
  // word, so two windows never write the same one.
  const writing = Promise.all(
    pages.map((page, index) =>
      page.evaluate(([count, seed]) => window.writer.write(count, seed), [WORDS, SEED * 100 + index] as const),
    ),
  ).finally(() => {
    // This also runs if a window fails. Otherwise the loop below would never end and the error
    // would not surface at the await after it.
    areWriting = false;
  });
  while (areWriting) {
    await windows.setFaults(...nextFaults(random));
    await new Promise((resolve) => setTimeout(resolve, 50 + random(250)));
  }
  const words = (await writing).flat();
  // Without faults, pending saves can get through and the windows can converge.
  await windows.setFaults();
  const read = async () => {
    const values: string[] = [];
    for (const page of pages) values.push(await page.evaluate(() => window.writer.catchUp()));
    return new Set(values);
  };
  // Windows are read in turn, so an early one may miss what a later one saves. Reading repeats
  // until all return identical JSON, which leaves one value in the set.
  await expect.poll(async () => (await read()).size, { timeout: 25_000, interval: 500 }).toBe(1);
  const [value] = await read();
  // Guards against an empty success: if nearly all words were refused, the next check would prove
  // little. At least 31 of the 180 attempts must be accepted.
  expect(words.length).toBeGreaterThan(WORDS / 2);
  // Splitting at a word gives two parts if it occurs exactly once, one if it was lost and three if
  // it was doubled. The final "e" of each word keeps w100x1e from matching inside w100x10e.
  expect(words.filter((word) => value!.split(word).length !== 2)).toEqual([]);
}

it(`keeps every word of three windows that write in the same sections (seed ${SEED})`, async () => {
  const { pages, stackId } = await openWindows(3);
  for (const page of pages) await page.evaluate((id) => window.writer.open(id), stackId);
  await writeAndAgree(pages, randomNumbers(SEED));
}, 120_000);

it(`keeps every word if other users may write too and each section belongs to one window (seed ${SEED})`, async () => {
  const { folder, pages, stackId } = await openWindows(3);
  const guest = await windows.open();
  const email = `${randomUUID()}@example.org`;
  await guest.evaluate(([email, pass]) => window.owner.signIn(email, true, pass), [email, PASSWORD] as const);
  // The folder is shared before the document is opened, so that the panels start with sharing. The
  // guest itself writes nothing.
  await pages[0]!.evaluate(
    async ([stack_id, email]) => {
      const { writer } = window;
      const { path } = (await writer.post("generateShareURL", { stack_id, password: "" })) as { path: string };
      await writer.post("webfeed_enabled", { stack_id, enabled: "true" });
      // The third argument replaces the account's part of the address, from "/bookmarks/" on, with
      // the path of the share.
      await writer.post("web_feed_access_add", { email, role: "write" }, `/w/${path}`);
    },
    [folder, email] as const,
  );
  for (const page of pages) await page.evaluate((id) => window.writer.open(id), stackId);
  for (const page of pages) expect(await page.evaluate(() => window.writer.isShared())).toBe(true);
  await writeAndAgree(pages, randomNumbers(SEED));
}, 120_000);

/** Reloads the page of a window, which opens its account automatically. */
async function reopen(page: Page): Promise<void> {
  await windows.reload(page);
  // Evaluating fails while the page navigates, which counts as not open yet.
  await expect.poll(() => page.evaluate(() => window.owner.isOpen).catch(() => false)).toBe(true);
}

it("keeps every word while another window turns encryption on and off again", async () => {
  const { pages, stackId } = await openWindows(2, true);
  const [driver, writer] = pages as [Page, Page];
  for (const key of ["tidewater", ""]) {
    for (const page of pages) await page.evaluate((id) => window.writer.open(id), stackId);
    // The writing window must know the key before the switch, because after a reload it tries its
    // remembered keys to unlock the account.
    await writer.evaluate((key) => window.owner.learn(key), key);
    // Seeds are 10 and 11 in the first round and 20 and 21 in the second, so words stay unique
    // across rounds.
    const seed = key ? 1 : 2;
    const writing = pages.map((page, index) =>
      // The page may be reloaded in the meantime.
      page
        .evaluate(([count, seed]) => window.writer.write(count, seed), [WORDS, seed * 10 + index] as const)
        .catch(() => {}),
    );
    // Lets both windows get into their writing before the key changes.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(await driver.evaluate(([key, pass]) => window.owner.switchTo(key, pass), [key, PASSWORD] as const)).toBe("");
    await Promise.all(writing);
    for (const page of pages) {
      // Each poll also clicks the button to retry or to close the summary, so polling itself moves
      // the conversion forward.
      const isOver = () => page.evaluate(() => window.owner.isOpen && !window.owner.press());
      await expect.poll(() => isOver().catch(() => false), { timeout: 40_000 }).toBe(true);
      // Changes kept on the device are restored first, since isSaved counts them too.
      await page.evaluate(() => window.writer.restoreUnsavedDocumentChanges());
      await expect.poll(() => page.evaluate(() => window.writer.isSaved()), { timeout: 20_000 }).toBe(true);
    }
    // The results of write are lost if a page reloads, so the words come from sessionStorage. It
    // survives reloads, so the second round checks the words of the first again.
    const words = (await Promise.all(pages.map((page) => page.evaluate(() => window.writer.words())))).flat();
    // After a reload, the driver shows what the server has stored rather than what its open panel
    // held.
    await reopen(driver);
    await driver.evaluate((id) => window.writer.open(id), stackId);
    const value = await driver.evaluate(() => window.writer.catchUp());
    expect(words.filter((word) => value.split(word).length !== 2)).toEqual([]);
    // Reloading closes the panels of this round, and the next one opens the document afresh.
    await Promise.all(pages.map(reopen));
  }
}, 180_000);
