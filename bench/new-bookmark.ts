/** Measures whether the form for new bookmarks opens as quickly with 50,000 bookmarks in 5,000 folders as with 20. */
import { type Browser, chromium } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { workOf } from "./lists.ts";

/**
 * The first opening is reported by itself, so the median is taken from the other six.
 */
const ROUNDS = 7;
/** Folders are nested in chains of this length. */
const CHAIN = 10;
/**
 * An animation frame callback runs before its frame is painted; the timeout inside it ends the
 * wait in a later task, so the work for that frame is included.
 */
const FIRST_FRAME = "await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));";
const OPEN = `document.querySelector("#addBookmark").click();
  while (!document.querySelector("#add-helper")) await new Promise((done) => setTimeout(done));
  ${FIRST_FRAME}`;
const CLOSE = 'document.querySelector(".add-helper-close").click();';

interface Openings {
  first: number;
  later: number;
}

/**
 * Each size gets its own server and browser context, so neither data nor cached code from the
 * small account can speed up the large one.
 */
async function openingsAmong(browser: Browser, bookmarks: number, folders: number): Promise<Openings> {
  const server = await startScratchServer({ DOVENIX_SEED: String(bookmarks) });
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
  try {
    const { address } = server;
    // The context's request object shares its cookies with the context's pages, so the login below
    // also signs in the page that is opened later.
    const post = async (path: string, form: Record<string, string | number>) =>
      (await context.request.post(address + path, { form, headers: { Origin: address } })).json();
    const { email, pass } = SEED_ACCOUNT;
    const { hash } = await post("/accounts", { proc: "login", email, pass });
    // A request sends the names of one whole chain: with made = 20 they are Folder 20 to Folder
    // 29. 4,500 folders take 450 requests, and 0 folders take none.
    for (let made = 0; made < folders; made += CHAIN) {
      const names = JSON.stringify(Array.from({ length: CHAIN }, (_, depth) => `Folder ${made + depth}`));
      // The address is percent-encoded twice: %253A becomes %3A after one decoding and a colon
      // after the second.
      const link = { parent_id: 0, is_url: "true", nickname: "Link", value: "https%253A%252F%252Fexample.org" };
      await post(`/bookmarks/index/acc/${hash}`, { proc: "new_with_folder", folder_nicknames: names, ...link });
    }

    const page = await context.newPage();
    await page.goto(`${address}/${hash}`);
    await page.locator("#menuStack .menuItem").first().waitFor({ timeout: 90_000 });
    // The form's code is loaded when the page is idle.
    await page.waitForTimeout(4000);
    const session = await context.newCDPSession(page);
    // With thread ticks, the durations count the time in which the thread really ran, not the time
    // it waited.
    await session.send("Performance.enable", { timeDomain: "threadTicks" });
    const openings: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      openings.push(await workOf(page, session, OPEN));
      // The form has to be fully open before it is closed, and the pause afterwards keeps the work
      // of closing out of the next round.
      await page.locator("#add-helper.open").waitFor();
      await page.evaluate(CLOSE);
      await page.waitForTimeout(1000);
    }
    // The default only satisfies the type, since there is at least one round.
    const [first = Number.NaN, ...later] = openings;
    return { first, later: median(later) };
  } finally {
    await context.close();
    await server.close();
  }
}

export async function measure(): Promise<Figure[]> {
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const few = await openingsAmong(browser, 20, 0);
    const many = await openingsAmong(browser, 50_000, 4500);
    const name = (which: string) => `the form for new bookmarks opens ${which}: work up to its first frame`;
    return [
      { name: name("among 20 bookmarks, at first"), value: few.first, unit: "ms" },
      { name: name("among 20 bookmarks, later"), value: few.later, unit: "ms" },
      { name: name("among 50,000, at first"), value: many.first, unit: "ms" },
      { name: name("among 50,000, later"), value: many.later, unit: "ms" },
    ];
  } finally {
    await browser.close();
  }
}
