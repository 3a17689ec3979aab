/**
 * Measures whether a theme with a picture that a schedule applies delays the lists of an account with 50,000 bookmarks.
 */
import { chromium, request } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type { LoadAnswer, SignedInAnswer } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { BOOKMARKS, OUR_ROW, timeReload, watchRows } from "./manager.ts";

/**
 * The same page is reloaded in two series, first with the account as seeded and then with a saved
 * schedule that applies a theme. A separate request context logs in, hands its session to the page
 * and later saves the schedule and checks its effect. The plain series must come first, because
 * nothing here takes the theme away again.
 */
const ROUNDS = 9;
const SCHEDULE = {
  enabled: true,
  rules: [{ id: "all-day", time: "00:00", themeSource: "curated", themeId: "space-suit", brightness: "" }],
};

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const { address } = server;
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const account = await request.newContext({ baseURL: address, extraHTTPHeaders: { Origin: address } });
    const post = async (path: string, form: Record<string, string>) => (await account.post(path, { form })).json();
    const { email, pass } = SEED_ACCOUNT;
    const { hash } = (await post("/accounts", { proc: "login", email, pass })) as SignedInAnswer;
    const path = `/bookmarks/index/acc/${hash}`;
    const page = await browser.newPage({ storageState: await account.storageState() });
    // An init script runs again on every navigation before the page's own scripts, so the watcher
    // is also in place after each reload.
    await page.addInitScript(watchRows, OUR_ROW);
    await page.goto(`${address}/${hash}`, { waitUntil: "commit" });
    // The first reload isn't recorded, so that one-time work after a change doesn't enter the
    // median of the nine that follow.
    const time = async () => {
      await timeReload(page);
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) times.push((await timeReload(page)).rows);
      return median(times);
    };
    const plain = await time();
    const schedule = JSON.stringify(SCHEDULE);
    await post(path, { proc: "theme_schedule_save", theme_system_enabled: "1", request_id: "bench", schedule });
    await timeReload(page);
    // The second series may start only when the server reports the scheduled theme as selected.
    // Until then, reloads could still show the page without it.
    for (let id: unknown; id !== "space-suit"; ) {
      await page.waitForTimeout(500);
      id = ((await post(path, { proc: "load" })) as LoadAnswer).settings.themes?.["selectedThemeId"];
    }
    return [
      { name: "50,000 bookmarks: first painted rows without a theme", value: plain, unit: "ms" },
      { name: "the same with a theme, its picture and a schedule", value: await time(), unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
