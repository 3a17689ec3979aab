/**
 * Measures whether reminders slow down a page with 50,000 bookmarks: its longest task when reminders arrive, with none
 * and with 2,000.
 */
import { chromium, type Page, request } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { LINK, type StackEntry } from "../shared/bookmarks/stack-record.ts";
import type { LoadAnswer, SignedInAnswer } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";

const BOOKMARKS = 50_000;
const REMINDERS = 2000;
const ROUNDS = 5;
const DAY = 86_400_000;
/** Everything that reminders cause has ended after this time, in milliseconds */
const WATCHED = 1500;

/**
 * Optional, because the property exists only in pages where the script below has run.
 */
declare global {
  interface Window {
    longTasks?: { end: number; duration: number }[];
  }
}

/** Runs in the page before its own scripts */
function watchTasks(): void {
  // The script runs again for every document, so after a reload the list holds only tasks of the
  // new page.
  window.longTasks = [];
  new PerformanceObserver((list) => {
    for (const { duration, startTime } of list.getEntries()) {
      window.longTasks!.push({ end: startTime + duration, duration });
    }
  }).observe({ type: "longtask" });
}

/**
 * Reloads the page, and returns the duration of its longest task after the reminders have arrived; 0 if none takes more
 * than 50 ms.
 */
async function longestTask(page: Page): Promise<number> {
  // The wait starts before the reload, since the response could otherwise arrive unnoticed. The
  // request is recognised by the text of its body.
  const arrived = page.waitForResponse((response) => response.request().postData()?.includes("reminder_list") === true);
  // Returns as soon as the new document is committed, without waiting for it to load, so the wait
  // for the reminders follows directly.
  await page.reload({ waitUntil: "commit" });
  await (await arrived).finished();
  // Taken from the page's own clock, which has the same origin as the start times of the recorded
  // tasks.
  const now = await page.evaluate(() => performance.now());
  await page.waitForTimeout(WATCHED);
  const tasks = await page.evaluate(() => window.longTasks!);
  // A task counts with its full duration if it ends after the arrival: with now = 900, one from
  // 850 to 980 gives 130. The leading 0 is the result when no task is left; without it, Math.max
  // would return minus infinity.
  return Math.max(0, ...tasks.filter(({ end }) => end > now).map(({ duration }) => duration));
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const { address } = server;
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const { email, pass } = SEED_ACCOUNT;
    const account = await request.newContext({ baseURL: address, extraHTTPHeaders: { Origin: address } });
    const post = async (path: string, form: Record<string, string | number>) =>
      (await account.post(path, { form })).json();
    const { hash } = (await post("/accounts", { proc: "login", email, pass })) as SignedInAnswer;
    const endpoint = `/bookmarks/index/acc/${hash}`;
    const { stack } = (await post(endpoint, { proc: "load" })) as LoadAnswer;
    const context = await browser.newContext();
    // The login was made in a separate request context, so its cookies have to be copied before
    // the page can open the account.
    await context.addCookies((await account.storageState()).cookies);
    // Has to be added before the page is opened, because init scripts apply only to documents
    // created afterwards.
    await context.addInitScript(watchTasks);
    const page = await context.newPage();
    await page.goto(`${address}/${hash}`);
    const figure = async (name: string): Promise<Figure> => {
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) times.push(await longestTask(page));
      return { name, value: median(times), unit: "ms" };
    };
    // This has to be measured before the loop below adds reminders, since both figures use the
    // same account and page.
    const without = await figure("50,000 bookmarks, no reminders: longest task over 50 ms once they are known");

    // The loaded stack maps each folder to its children, and each child is an entry with the
    // record in first place. Folders are dropped, so only links get reminders.
    const links = Object.values(stack)
      .flatMap((children) => Object.values<StackEntry>(children).map(({ 0: record }) => record))
      .filter(({ is_url }) => is_url === LINK);
    for (const [place, { nickname, stack_id }] of links.slice(0, REMINDERS).entries()) {
      // Half of them became due while no page was open.
      const remind_at = new Date(Date.now() + (place % 2 ? DAY : -DAY)).toISOString();
      // Places 0 to 1,999 alternate between yesterday and tomorrow, which gives 1,000 of each.
      await post(endpoint, { proc: "reminder_set", stack_id, remind_at, label: nickname });
    }
    return [without, await figure("the same with 2,000 reminders, of which 1,000 are due")];
  } finally {
    await browser.close();
    await server.close();
  }
}
