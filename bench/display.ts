/** Measures whether the page keeps up with the pointer while the user changes the look of ten open lists. */
import { type Browser, chromium, type Page } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { FOLDER, ROOT_ID, type StackEntry } from "../shared/bookmarks/stack-record.ts";
import type { LoadAnswer, SignedInAnswer } from "../shared/protocol/index.ts";
import { browserOptions } from "../tests/browser.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { longestTaskOf } from "./lists.ts";

/**
 * Prepares an account whose folders lie inside one another, opens them all in a browser and drags
 * two controls of the settings while watching for long tasks. `openTenLists` changes the account
 * by requests before the page is loaded, so the page sees the final nesting from the start.
 * `measure` then opens the panels the controls are in, since `dragAcross` needs them visible to
 * find their position.
 */
const BOOKMARKS = 50_000;
const LISTS = 10;
const ROUNDS = 5;
const STEPS = 30;
/** How long it takes until a change is saved and applied everywhere, in milliseconds */
const SAVING_TIME = 2500;

/** Drags across a control and back, one step per frame. */
async function dragAcross(page: Page, control: string): Promise<void> {
  const { height, width, x, y } = (await page.locator(control).boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  for (let step = 0; step <= STEPS; step++) {
    // Falls from 1 to 0 and rises again: step 0 gives 1, step 15 gives 0 and step 30 gives 1. The
    // pointer thus goes from the bottom right corner to the top left and back.
    const share = Math.abs(1 - (2 * step) / STEPS);
    await page.mouse.move(x + width * share, y + height * share);
    // Waits for a frame, so that the moves aren't sent faster than the page draws.
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  await page.mouse.up();
}

/** Opens an account with ten nested folders of links. `post` sends requests to its server like another window. */
export async function openTenLists(
  browser: Browser,
  address: string,
): Promise<{ page: Page; hash: string; post(fields: Record<string, string | number>): Promise<unknown> }> {
  const context = await browser.newContext({ viewport: { width: 1920, height: 1080 } });
  // Requests of the context share its cookies, so signing in here also signs in the page opened
  // later.
  const send = async (path: string, form: Record<string, string | number>) =>
    (await context.request.post(address + path, { form, headers: { Origin: address } })).json();
  const { email, pass } = SEED_ACCOUNT;
  const { hash } = (await send("/accounts", { proc: "login", email, pass })) as SignedInAnswer;
  const post = (fields: Record<string, string | number>) => send(`/bookmarks/index/acc/${hash}`, fields);
  const { stack } = (await post({ proc: "load" })) as LoadAnswer;

  const isFolder = ({ 0: { is_url } }: StackEntry) => is_url === FOLDER;
  // Folders without subfolders, so that moving one brings along no further levels.
  const folders = Object.keys(stack).filter((id) => !Object.values<StackEntry>(stack[Number(id)]!).some(isFolder));
  let parent = ROOT_ID;
  // Each folder goes into the one before it: 5, 8 and 9 become 5 in the root, 8 in 5, and 9 in 8.
  // Nine folders and the root make ten lists.
  for (const folder of folders.slice(0, LISTS - 1)) {
    await post({ proc: "move", stack_id: folder, parent_id: parent, order_id: 1 });
    parent = Number(folder);
  }

  const page = await context.newPage();
  await page.goto(`${address}/${hash}`);
  const lists = page.locator("#menuStack > .menuList");
  // Relies on the moved folder being the first item of its list. Each click waits until the list
  // opened by the previous one has that item.
  for (let list = 0; list < LISTS - 1; list++) await lists.nth(list).locator(".menuItem").first().click();
  await lists
    .nth(LISTS - 1)
    .locator(".menuItem")
    .first()
    .waitFor();
  return { page, hash, post };
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const browser = await chromium.launch(browserOptions());
  try {
    const { page } = await openTenLists(browser, server.address);
    await page.click("#settings");
    await page.click("#settingsBackground");
    for (const control of ["stackBrightnessSlider", "stackBackgroundColorPicker"]) {
      await page.click(`.settings-control-accordion:has(#${control}) > button`);
    }
    await page.click("#stackBackgroundColorPicker .trigger");

    const figures: Figure[] = [];
    for (const [name, control] of [
      ["the lists' brightness", "#stackBrightnessSlider"],
      ["the lists' color", "#stackBackgroundColorPicker [data-picker=sv]"],
    ] as const) {
      const longest: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        // Lets the saving of the previous drag, or of the clicks above, finish before the next one
        // is watched.
        await page.waitForTimeout(SAVING_TIME);
        longest.push(await longestTaskOf(browser, page, () => dragAcross(page, control)));
      }
      figures.push({ name: `${name} is dragged over ten lists: longest task`, value: median(longest), unit: "ms" });
    }
    return figures;
  } finally {
    await browser.close();
    await server.close();
  }
}
