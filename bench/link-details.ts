/**
 * Measures whether the details of a link open as quickly in an account with 50,000 bookmarks as a small folder, without
 * leaking memory.
 */
import { type CDPSession, chromium } from "playwright";
import { SEED_ACCOUNT } from "../local-server/seed/index.ts";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import type { AnswerOf } from "../shared/protocol/index.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { workOf } from "./lists.ts";

/**
 * Has to stay at or below `LINKS`, because each round opens the details of a different link.
 */
const ROUNDS = 9;
const LINKS = 20;
const OPENINGS = 100;
/**
 * A timeout set in a frame callback runs as a new task after that callback, so the style, layout
 * and painting work of the frame is included.
 */
const NEXT_TASK_AFTER_FRAME = "await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));";
const click = (id: number) => `document.querySelector(".stack_id_${id}").click(); ${NEXT_TASK_AFTER_FRAME}`;

/** Counts the page's nodes and listeners after a garbage collection. */
async function held(session: CDPSession): Promise<{ nodes: number; listeners: number }> {
  // Removed nodes that are merely waiting for collection would otherwise look like a leak.
  await session.send("HeapProfiler.collectGarbage");
  const { jsEventListeners, nodes } = await session.send("Memory.getDOMCounters");
  return { nodes, listeners: jsEventListeners };
}

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: "50000" });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    const { address } = server;
    const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
    // Requests of the context share its cookies, so the login below also signs in the page that is
    // opened later.
    const post = async (path: string, form: Record<string, string | number>) =>
      (await context.request.post(address + path, { form, headers: { Origin: address } })).json();
    const { email, pass } = SEED_ACCOUNT;
    const { hash } = await post("/accounts", { proc: "login", email, pass });
    const add = async (fields: Record<string, string | number>) => {
      const answer = await post(`/bookmarks/index/acc/${hash}`, { proc: "new", ...fields });
      return (answer as Extract<AnswerOf<"new">, { success: "true" }>).stack_id;
    };
    const folder = await add({ parent_id: 0, order_id: 1, is_url: 0, nickname: "Small", value: "" });
    const links: number[] = [];
    for (let index = 0; index < LINKS; index++) {
      // Encoded twice: the colon becomes `%3A` and then `%253A`. The form adds its own encoding on
      // top.
      const value = encodeURIComponent(encodeURIComponent(`https://example.org/${index}`));
      links.push(await add({ parent_id: folder, is_url: 1, nickname: `Link ${index}`, value }));
    }

    const page = await context.newPage();
    await page.goto(`${address}/${hash}`);
    await page.locator(`.stack_id_${folder}`).waitFor();
    const session = await context.newCDPSession(page);
    // `workOf` needs this clock, which counts the processor time of the thread instead of elapsed
    // time.
    await session.send("Performance.enable", { timeDomain: "threadTicks" });
    // Takes an entry that follows the small folder at the same level. The attribute can hold
    // several parts separated by spaces, and the first one is the id.
    const [other] = (await page.locator(`.stack_id_${folder} ~ .menuItem`).first().getAttribute("stack_id"))!.split(
      " ",
    );
    const opened: Record<"folder" | "details", number[]> = { folder: [], details: [] };
    for (let round = 0; round < ROUNDS; round++) {
      // Moves to the other entry first, untimed, so that each round really opens the small folder
      // again.
      await page.evaluate(`(async () => { ${click(Number(other))} })()`);
      // Lets the remaining work of the previous click finish, so that it isn't added to the next
      // measurement.
      await page.waitForTimeout(800);
      opened.folder.push(await workOf(page, session, click(folder)));
      await page.waitForTimeout(800);
      // A link that hasn't been opened before is used in each round, so no round profits from an
      // earlier opening of the same details.
      opened.details.push(await workOf(page, session, click(links[round]!)));
    }
    await page.waitForTimeout(500);
    // The baseline is taken after nine openings, so things that are created once and then kept
    // don't count as left behind.
    const one = await held(session);
    for (let opening = 0; opening < OPENINGS; opening++) {
      // Goes through the 20 links in turn, so each is opened five times.
      await page.evaluate(`(async () => { ${click(links[opening % LINKS]!)} })()`);
    }
    // Opens the link that was open at the baseline, the ninth, so both counts are taken with the
    // same details showing.
    await page.evaluate(`(async () => { ${click(links[ROUNDS - 1]!)} })()`);
    await page.waitForTimeout(1500);
    const many = await held(session);
    return [
      {
        name: "a folder of 20 links opens, among 50,000: work up to its first frame",
        value: median(opened.folder),
        unit: "ms",
      },
      { name: "a link's details open: work up to their first frame", value: median(opened.details), unit: "ms" },
      { name: "a hundred more openings leave behind", value: many.nodes - one.nodes, unit: "nodes" },
      { name: "a hundred more openings leave behind", value: many.listeners - one.listeners, unit: "listeners" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
