import type { Page, Request } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import { randomNumbers } from "../../../tests/sync/random.ts";
import { startWindows, type TestWindows } from "../../../tests/sync/windows.ts";
import type {} from "./import-client-fixture.ts";

const SEED = Number(process.env.DOVENIX_SEED_OF_CHANGES) || 1;
const ITEMS = 700;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows({}, "src/transfer/import/import-client-fixture.ts");
}, 60_000);
afterAll(() => windows?.close());

/** Resolves while the last of this many batches is being sent. */
function batchesSent(page: Page, count: number): Promise<void> {
  let left = count;
  return new Promise((resolve) => {
    const hear = (request: Request) => {
      if (!request.postData()?.includes("import_bookmarks") || --left) return;
      page.off("request", hear);
      resolve();
    };
    page.on("request", hear);
  });
}

it(`imports each item of a file once and unchanged, while answers are lost and the page crashes (seed ${SEED})`, async () => {
  const random = randomNumbers(SEED);
  const page = await windows.open();
  const hash = await page.evaluate(() => window.client.register());
  await page.evaluate((hash) => window.client.open(hash), hash);
  const file = await page.evaluate(([seed, size]) => window.importer.randomFile(seed, size), [SEED, ITEMS] as const);

  let deaths = 0;
  for (let isDone = false; !isDone; ) {
    await windows.setFaults({ kind: "lost", proc: "import_bookmarks", times: 1 + random(3) });
    const death = deaths < 5 ? batchesSent(page, 1 + random(6)).then(() => "dead") : undefined;
    const end = page.evaluate((file) => window.importer.importFile(file), file).catch(() => false);
    if ((await Promise.race([end, ...(death ? [death] : [])])) === "dead") {
      deaths++;
      await windows.reload(page);
      await page.evaluate((hash) => window.client.open(hash), hash);
    } else isDone = await end;
  }
  expect(deaths).toBeGreaterThan(2);
  expect(await page.evaluate(() => window.importer.accountAsFile())).toBe(file);
  // The page also knows about all items.
  const [own, server] = await page.evaluate(async () => [window.client.tree(), await window.client.serverTree()]);
  expect(own).toEqual(server);
}, 120_000);
