/**
 * Measures whether a thousand selected links out of ten thousand can be handled as easily as ten, in the page and on
 * the server.
 */
import { type Browser, chromium, type Page } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type { StackRecord } from "../shared/bookmarks/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { layoutOf, longestTaskOf } from "./lists.ts";

/**
 * A scratch server starts without seeded bookmarks, an account is registered, and a folder is
 * filled with links through the same POST route that the other steps use. The server is timed
 * first; the copies made for that are removed again, so the folder is back to its original links
 * when the page opens it. The page part then takes one layout of the whole list as its unit and
 * divides the longest tasks of choosing, listing, taking out and moving by it. The rounds use up
 * links, as each moves a thousand of them away.
 */
const ROWS = 10_000;
/**
 * Three rounds take 3,000 rows out of the list, so ROUNDS * CHOSEN must stay below ROWS. The names
 * of the figures spell these numbers out and have to be changed with them.
 */
const CHOSEN = 1000;
const ROUNDS = 3;
/** The number of links that are added one by one. The others are copies of these. */
const TYPED = 100;

type Post = <Answer>(fields: Record<string, string | number>) => Promise<Answer>;

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: "0" });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    const { hash, post } = await signIn(page, server.address);
    const target = await addFolder(post, "Target");
    const large = await addFolder(post, "Large");
    const links = await fill(post, large);
    // Timed while the page hasn't opened the account yet, so no long list is on display during the
    // requests.
    const onServer = await measureServer(post, large, links);
    await page.goto(`${server.address}/${hash}`);
    return [...(await measurePage(browser, page, { large, target })), ...onServer];
  } finally {
    await browser.close();
    await server.close();
  }
}

/**
 * The requests run as fetch inside the page. It must therefore be on the server's address first,
 * both for relative paths to resolve and for the browser to keep the session that registering
 * starts.
 */
async function signIn(page: Page, address: string): Promise<{ hash: string; post: Post }> {
  await page.goto(address);
  const send = (path: string, fields: Record<string, string>) =>
    page.evaluate(
      async ([path, fields]) => (await fetch(path, { method: "POST", body: new URLSearchParams(fields) })).json(),
      [path, fields] as const,
    );
  const { email, pass } = SEED_ACCOUNT;
  const account = { name: "Mira", email, pass };
  const { hash } = await send("/accounts", { proc: "register", ...account });
  const post: Post = (fields) =>
    send(
      `/bookmarks/index/acc/${hash}`,
      Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)])),
    );
  for (const proc of ["onboarded", "starting_choices_dismiss"]) await post({ proc, value: 1 });
  await post({ proc: "theme_first_run_complete", theme_system_enabled: 1, theme_id: "", status: "skipped" });
  return { hash, post };
}

async function addFolder(post: Post, nickname: string): Promise<number> {
  const folder = { proc: "new", parent_id: 0, is_url: "false", nickname, value: "" };
  return (await post<StackRecord>(folder)).stack_id;
}

/** Fills a folder with links and returns their ids. */
async function fill(post: Post, folder: number): Promise<number[]> {
  const ids: number[] = [];
  for (let index = 0; index < TYPED; index++) {
    const link = { proc: "new", parent_id: folder, is_url: "true", nickname: `Link ${index}`, value: "x%253A" };
    ids.push((await post<StackRecord>(link)).stack_id);
  }
  // The folder grows by copying what it already has: 100, 200, 400 and so on up to 6,400, then
  // 3,600 more, which makes seven requests instead of 9,900. Progress depends on each answer
  // listing the new copies, and order_id asks for the place after the existing links.
  while (ids.length < ROWS) {
    const copied = ids.slice(0, ROWS - ids.length).join(",");
    const copy = { proc: "duplicate", parent_id: folder, stack_ids: copied, order_id: ids.length + 1 };
    const { stacks } = await post<{ stacks: StackRecord[] }>(copy);
    ids.push(...stacks.map(({ stack_id }) => stack_id));
  }
  return ids;
}

/** Measures how much longer it takes to move links than to remove the same number. */
async function measureServer(post: Post, folder: number, links: readonly number[]): Promise<Figure[]> {
  // The time includes the way from this process to the page and back and the parsing of the
  // answer, not just the server's work.
  const time = async (fields: Record<string, string | number>) => {
    const begin = performance.now();
    await post(fields);
    return performance.now() - begin;
  };
  const other = await addFolder(post, "Other");
  const ids = links.slice(-CHOSEN).join(",");
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Each round works on fresh copies, because the removal at its end consumes them. The original
    // links stay untouched, so ROWS + 1 is the end of the folder in every round.
    const copy = { proc: "duplicate", parent_id: folder, stack_ids: ids, order_id: ROWS + 1 };
    const { stacks } = await post<{ stacks: StackRecord[] }>(copy);
    const copies = stacks.map(({ stack_id }) => stack_id).join(",");
    const moving = await time({ proc: "multi_move", parent_id: other, stack_ids: copies, order_id: 1 });
    // The same records are moved first and removed afterwards. Dividing the two makes the figure
    // depend less on the speed of the machine: 300 ms for moving and 200 ms for removing give 1.5.
    ratios.push(moving / (await time({ proc: "remove", stack_id: copies })));
  }
  const name = "1,000 links move on the server, compared with their removal";
  return [{ name, value: median(ratios), unit: "times" }];
}

async function measurePage(
  browser: Browser,
  page: Page,
  { large, target }: { large: number; target: number },
): Promise<Figure[]> {
  // This is source text, not a list of elements. Wherever it is inserted, the page runs the query
  // again and sees the rows of that moment.
  const rows = `document.querySelectorAll(".parent_id_${large} .menuItem")`;
  await page.click(`.stack_id_${large}`);
  // Rows are counted in the document, so the list is scrolled on until all of them are there. The
  // timeout inside the animation frame lets the page finish a frame before the next step.
  await page.evaluate(`(async () => {
    const { scrollElement: list } = document.querySelector("#menuStack");
    while (${rows}.length < ${ROWS}) {
      list.scrollTop += 3000;
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    }
    list.scrollTop = 0;
  })()`);
  await page.waitForTimeout(1500);
  const layout = await layoutOf(browser, page, `${rows}[${ROWS / 2}]`);
  await page.waitForTimeout(1500);
  // A dispatched event reaches a row that is scrolled out of view, which a real click could not do
  // without scrolling. Places count from zero, so 0 and CHOSEN - 1 enclose exactly 1,000 rows.
  const press = (place: number) =>
    `${rows}[${place}].dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, shiftKey: true }));`;
  const choose = `${press(0)} ${press(CHOSEN - 1)}`;
  const times: Record<string, number[]> = {};
  const time = async (name: string, happening: () => Promise<unknown>) => {
    // The extra second belongs to the observed span, so that work which the page puts off until
    // after the action still counts.
    const longest = await longestTaskOf(browser, page, async () => {
      await happening();
      await page.waitForTimeout(1000);
    });
    times[name] = [...(times[name] ?? []), longest];
  };
  // The menu's code is loaded with the first selection.
  await page.evaluate(press(0));
  await page.waitForSelector("#multiSelectWidget.open");
  for (let round = 1; round <= ROUNDS; round++) {
    // There has to be a selection to clear here: in the first round the one that loaded the menu,
    // later the one left from the move.
    await page.click(".multiSelectUnselect");
    await page.waitForTimeout(1000);
    // The start of the range is pressed outside the timing, so only its extension to 1,000 links
    // is measured.
    await page.evaluate(press(0));
    await page.waitForTimeout(500);
    await time("1,000 of 10,000 links are chosen", () => page.evaluate(press(CHOSEN - 1)));
    await time("they are listed", () => page.click(".multiSelectAmount"));
    // Marks the entries from index 500 on, without timing it. The Delete key then acts on 500 of
    // the 1,000.
    await page.evaluate(
      `for (const entry of [...document.querySelectorAll(".selectedItemsEntry")].slice(${CHOSEN / 2})) entry.click()`,
    );
    await page.focus(".selectedItemsEntry");
    await time("half of them are taken out", () => page.keyboard.press("Delete"));
    await page.keyboard.press("Escape");
    await page.click(".multiSelectUnselect");
    await page.waitForTimeout(1000);
    // Half of the earlier selection is gone, so the full thousand is chosen anew. The count at the
    // end relies on it.
    await page.evaluate(choose);
    await page.waitForTimeout(1000);
    const place = (await page.locator(`.menuItem.stack_id_${target}`).boundingBox())!;
    await time("they move to another folder", async () => {
      await page.click(".multiSelectMove");
      await page.mouse.move(place.x + 60, place.y + 20, { steps: 5 });
      await page.waitForTimeout(300);
      await page.mouse.down();
      await page.mouse.up();
      // Wait until the server has answered too.
      await page.waitForTimeout(2000);
    });
  }
  // After three rounds 7,000 rows must be left. Otherwise the times would describe moves that
  // didn't happen.
  if ((await page.evaluate(`${rows}.length`)) !== ROWS - ROUNDS * CHOSEN)
    throw new Error("The links have not been moved.");
  return [
    { name: "a list of 10,000 links is laid out once", value: layout, unit: "ms" },
    // Other programs can only make it longer, so the minimum is used.
    ...Object.entries(times).map(([name, longest]) => ({
      name: `${name}: longest task`,
      value: Math.min(...longest) / layout,
      unit: "layouts",
    })),
  ];
}
