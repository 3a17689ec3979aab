/** Measures how long the server needs to encrypt a large account. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Passwords, TEST_PASSWORD_COST } from "../local-server/access/index.ts";
import { Database } from "../local-server/database/index.ts";
import { ConvertingPage, keyCheck, recordsOf } from "../local-server/encryption/converting-fixture.ts";
import { SEED_ACCOUNT, seedAccount } from "../local-server/seed/index.ts";
import { TestDevice, testServer } from "../local-server/server/test-device.ts";
import type { Figure } from "../scripts/bench.ts";

/**
 * Runs one seeded account through two conversions against a server and database in a temporary
 * folder. The first is cancelled once all items are converted, the second is carried on to its
 * end, so both ways out are timed on a full account. `begin` has to come before `convert`, which
 * works through the items the page lists as left. All steps add to one shared list of figures, so
 * the key switch and the slowest chunk appear in it twice.
 */
const BOOKMARKS = 50_000;
/** About as many items as fit into a chunk of four megabytes */
const CHUNK = 4000;

export async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-bench-"));
  const database = new Database(join(folder, "accounts.db"));
  const server = testServer({ database, now: Date.now });
  const figures: Figure[] = [];
  // Adds a figure only after the work has succeeded. An error skips it and goes on to the
  // `finally` block below.
  const time = async <Result>(name: string, work: () => Promise<Result>): Promise<Result> => {
    const begin = performance.now();
    const result = await work();
    figures.push({
      name: `${name}, ${BOOKMARKS.toLocaleString("en")} bookmarks`,
      value: performance.now() - begin,
      unit: "ms",
    });
    return result;
  };
  try {
    await seedAccount(database, new Passwords(TEST_PASSWORD_COST), BOOKMARKS);
    // Accounts with published folders can't be encrypted.
    database.run("DELETE FROM collection");
    // The document is the last item, and `ConvertingPage` doesn't support documents.
    database.run("DELETE FROM stack WHERE is_url = 2");
    const { email, pass } = SEED_ACCOUNT;
    const device = new TestDevice(server);
    const signedIn = await device.post("login", { email, pass });
    const page = new ConvertingPage(device, "hash" in signedIn ? signedIn.hash : "");
    // Loads on both sides of the switch: the second load lets `convert` start from the state after
    // it.
    const begin = async () => {
      await page.load();
      const post = { value: "1", password: pass, key_check: keyCheck("a") } as const;
      await time("switch to a new key", () => page.post("endToEndSwitch", post));
      await page.load();
    };
    const convert = async () => {
      const { left } = page;
      let slowest = 0;
      // The last chunk may be shorter: 10,000 records go out as 4000, 4000 and 2000. Converting
      // and serializing them happens before the clock starts, so only the request counts.
      for (let at = 0; at < left.length; at += CHUNK) {
        const chunk = JSON.stringify(left.slice(at, at + CHUNK).map((record) => page.converted(record)));
        const start = performance.now();
        await page.chunk([], { chunk });
        slowest = Math.max(slowest, performance.now() - start);
      }
      figures.push({ name: `slowest chunk of ${CHUNK.toLocaleString("en")} items`, value: slowest, unit: "ms" });
    };
    await begin();
    await convert();
    await time("cancel when all is converted", () => page.steer("cancel"));
    await begin();
    await convert();
    await page.load();
    const icons = recordsOf(page.loaded.stack).filter(({ icon }) => icon.startsWith("!"));
    const start = performance.now();
    for (const record of icons.slice(0, 500)) await page.icon(record);
    figures.push({ name: "reading and storing one icon", value: (performance.now() - start) / 500, unit: "ms" });
    // Only 500 icons are sent one by one. This strips the mark from those still carrying it,
    // turning `!abc` into `abc`, before the conversion is ended.
    database.run("UPDATE stack SET icon = substr(icon, 2) WHERE icon LIKE '!%'");
    await time("end, without a trace", () => page.done());
    return figures;
  } finally {
    // The database file lies in the folder, so it is closed before the folder is removed.
    server.close();
    database.close();
    rmSync(folder, { recursive: true });
  }
}
