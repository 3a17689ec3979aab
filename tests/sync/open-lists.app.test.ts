/*
 * Changes accounts through the sync engine in a page without a screen, then checks what reaches
 * the user. In two tests, a second page of the same browser context shows the real lists while the
 * first page makes changes. The third switches one page between two accounts and reopens them to
 * read what was saved. All tests share one server, so each registers new accounts, and results are
 * polled because they arrive some time after the call.
 */
import type { Page } from "playwright";
import { afterAll, beforeAll, expect, it } from "vitest";
import { startWindows, type TestWindows } from "./windows.ts";

/** Long enough for busy machines */
const TIMEOUT = { timeout: 20_000 };
/**
 * Has to exceed the polls of a test together: two of them may take 20 seconds each.
 */
const LIMIT = 60_000;

let windows: TestWindows;

beforeAll(async () => {
  windows = await startWindows();
}, 60_000);

// `windows` is still undefined if the start has failed.
afterAll(() => windows?.close());

const rows = (page: Page) => page.locator("#menuStack .menuItem").allTextContents();

it(
  "automatically shows changes from another window of the device in the open lists",
  async () => {
    const other = await windows.open();
    const hash = await other.evaluate(async () => {
      const hash = await window.client.register();
      await window.client.open(hash);
      for (const title of ["Tea", "Bread", "Maps"]) await window.client.state.addBookmark(title, 0);
      return hash;
    });
    // A page in the same context shares its storage, like two windows of one device.
    // `windows.open` would create a separate context.
    const lists = await other.context().newPage();
    await lists.goto(`${windows.address}/${hash}`);
    await expect.poll(() => rows(lists), TIMEOUT).toEqual(["Tea", "Bread", "Maps"]);

    await other.evaluate(async () => {
      const { edit, find, move, state } = window.client;
      await state.addBookmark("example.org/milk", find("Tea").stack_id, { createFolderNames: ["Black", "Assam"] });
      await state.addBookmark("example.org", 0, { orderId: 2 });
      await edit(find("Bread"), "nickname", "<b>Rye</b>");
      // Place 9 is past the end, so Tea becomes the last row. Example was added ahead of Bread,
      // which leaves Example, Rye, Tea once Maps is removed.
      await move({ stack_id: find("Tea").stack_id, parent_id: 0, order_id: 9 });
      await state.proc.sync.removeItems!([find("Maps").stack_id]);
    });
    // The tags are part of the text content only if the title was inserted as text. Parsed as
    // HTML, the row would read Rye.
    await expect.poll(() => rows(lists), TIMEOUT).toEqual(["Example", "<b>Rye</b>", "Tea"]);

    await lists.getByText("Tea").click();
    await lists.getByText("Black").click();
    await lists.getByText("Assam").click();
    await lists.getByText("Example Milk").waitFor();
  },
  LIMIT,
);

it(
  "shows every row in its place after hundreds of changes",
  async () => {
    const other = await windows.open();
    const hash = await other.evaluate(async () => {
      const hash = await window.client.register();
      await window.client.open(hash);
      await window.client.makeChanges(60, 3);
      return hash;
    });
    const lists = await other.context().newPage();
    await lists.goto(`${windows.address}/${hash}`);
    await lists.locator(".menuItem").first().waitFor();
    // Not awaited yet, so that the focus events below arrive while changes are being made.
    const changes = other.evaluate(() => window.client.makeChanges(200, 4));
    for (let time = 0; time < 10; time++) {
      await lists.evaluate(() => window.dispatchEvent(new Event("focus")));
      await lists.waitForTimeout(100);
    }
    await changes;
    // Read after the last change has ended, so this order is final. `tree` sorts the rows by
    // folder and place.
    const titles = await other.evaluate(() =>
      window.client
        .tree()
        .filter(({ folder }) => folder === 0)
        .map(({ nickname, value }) => nickname || value),
    );
    await lists.evaluate(() => window.dispatchEvent(new Event("focus")));
    await expect.poll(() => rows(lists), TIMEOUT).toEqual(titles);
  },
  LIMIT,
);

it(
  "saves changes in the account in which they were made, however often the user switches accounts",
  async () => {
    const page = await windows.open();
    const titles = await page.evaluate(async () => {
      const { client } = window;
      const accounts = [await client.register(), await client.register()];
      return { accounts, last: accounts[1]! };
    });
    // Far longer than the 20 milliseconds before `leave`, so that saves outlast the switch to the
    // other account.
    await windows.setFaults({ kind: "delay", delay: 200 });
    const [first, second] = titles.accounts as [string, string];
    for (let time = 1; time <= 5; time++) {
      await page.evaluate(
        async ([first, second, time]) => {
          const { client } = window;
          for (const [hash, name] of [
            [first, "Bea"],
            [second, "Carl"],
          ] as const) {
            await client.open(hash);
            // Still being saved when the account is closed.
            client.state.addBookmark(`${name} ${time}`, 0).catch(() => {});
            await new Promise((resolve) => setTimeout(resolve, 20));
            client.leave();
          }
        },
        [first, second, time] as const,
      );
    }
    await windows.setFaults();
    const titlesIn = (hash: string) =>
      page.evaluate(async (hash) => {
        // `open` also adds unsaved typed items again without waiting for them, so a later poll may
        // find more than the first.
        await window.client.open(hash);
        const titles = window.client.tree().map(({ nickname }) => nickname);
        window.client.leave();
        return titles;
      }, hash);
    const numbered = (name: string) => [1, 2, 3, 4, 5].map((time) => `${name} ${time}`);
    await expect.poll(() => titlesIn(first), TIMEOUT).toEqual(numbered("Bea"));
    await expect.poll(() => titlesIn(second), TIMEOUT).toEqual(numbered("Carl"));
  },
  LIMIT,
);
