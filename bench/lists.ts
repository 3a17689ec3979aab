/**
 * Compares a folder of 10,000 links with one of ten links: the time until its first rows are visible, how smoothly it
 * scrolls, and whether a row can be dragged through it without delays.
 */
import { type Browser, type CDPSession, chromium, type Page } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { LARGE_FOLDER } from "../tests/pages/lists/sample-tree.ts";

const ROUNDS = 5;
const ROWS = 10_000;
/** Another folder at the same level. Opening it closes the large one. */
const SMALL_FOLDER = 12;
/** Pixels per frame, so that the whole list takes three seconds */
const SCROLL_STEP = 3000;

const click = (folder: number) => `document.querySelector(".stack_id_${folder}").click();`;
const MIDDLE_ROW = `document.querySelector(".parent_id_${LARGE_FOLDER} > .listPH").children[${ROWS / 2}]`;
/** How many places a row is dragged, with this many pointer moves for each */
const PLACES = 6;
const MOVES = 6;
/** How many of the longest times are ignored, because they are caused by other programs */
const DISTURBED = 2;
const ROW = 46.5;
const NEXT_TASK_AFTER_FRAME = "await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));";
const BUILT = `document.querySelectorAll(".parent_id_${LARGE_FOLDER} .menuItem").length`;

export async function measure(): Promise<Figure[]> {
  const server = await createServer({
    root: "tests/pages/lists",
    configFile: "tests/pages/lists/vite.config.ts",
    logLevel: "error",
    server: { host: "127.0.0.1", port: 0, hmr: false, watch: null },
  });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    await server.listen();
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    await page.goto(server.resolvedUrls!.local[0]!);
    await page.waitForSelector("body[data-ready]");
    const session = await page.context().newCDPSession(page);
    // Measure processor time, which doesn't include other programs.
    await session.send("Performance.enable", { timeDomain: "threadTicks" });

    const openings: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page.evaluate(click(SMALL_FOLDER));
      await page.waitForTimeout(1500);
      openings.push(await workOf(page, session, `${click(LARGE_FOLDER)} ${NEXT_TASK_AFTER_FRAME}`));
    }
    const longest = await longestTaskOf(
      browser,
      page,
      `const { scrollElement: list } = document.querySelector("#menuStack");
       while (${BUILT} < ${ROWS} || list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
         list.scrollTop += ${SCROLL_STEP};
         ${NEXT_TASK_AFTER_FRAME}
       }`,
    );
    await page.evaluate(`${MIDDLE_ROW}.scrollIntoView({ block: "center" })`);
    await page.waitForTimeout(1500);
    const layout = await layoutOf(browser, page, MIDDLE_ROW);
    const drag = (await timesOf(browser, page, "RunTask", () => dragAcross(page)))[DISTURBED]!;
    return [
      { name: "a folder of 10,000 links opens: work up to its first rows", value: median(openings), unit: "ms" },
      { name: "it scrolls from top to bottom: longest task", value: longest, unit: "ms" },
      { name: "it is laid out once", value: layout, unit: "ms" },
      { name: "a row is dragged across it: longest task", value: drag / layout, unit: "layouts" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Returns how long the page's main thread works on a script, in milliseconds. The session has to use `threadTicks`. */
export async function workOf(page: Page, session: CDPSession, script: string): Promise<number> {
  const worked = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  const before = await worked();
  await page.evaluate(`(async () => { ${script} })()`);
  return (await worked()) - before;
}

/** Drags a row several places down and back again. */
async function dragAcross(page: Page): Promise<void> {
  const { x, y } = (await page.evaluate(`${MIDDLE_ROW}.getBoundingClientRect().toJSON()`)) as DOMRect;
  await page.mouse.move(x + ROW, y + ROW / 2);
  await page.mouse.down();
  // Longer than a click
  await page.waitForTimeout(100);
  for (let move = 1; move <= 2 * PLACES * MOVES; move++) {
    const place = Math.min(move, 2 * PLACES * MOVES - move) / MOVES;
    await page.mouse.move(x + ROW, y + ROW / 2 + place * ROW);
    await page.evaluate(`(async () => { ${NEXT_TASK_AFTER_FRAME} })()`);
  }
  // There is no server to save the move.
  await page.evaluate("AppState.bookmarks.cancelActiveDrag()");
  await page.mouse.up();
  await page.waitForTimeout(1000);
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Processor time in microseconds */
  tdur?: number;
}

/**
 * Returns the longest time the browser needs for the layout of the list when the margins of two rows change, in
 * milliseconds. This happens as often and as quickly as during a drag.
 */
export async function layoutOf(browser: Browser, page: Page, middleRow: string): Promise<number> {
  const times = await timesOf(browser, page, "Layout", async () => {
    for (let round = 0; round < 2 * PLACES * MOVES; round++) {
      const [one, other] = round % 2 ? [20, 26.5] : [26.5, 20];
      await page.evaluate(`(async () => {
        const row = ${middleRow};
        row.style.marginTop = "${one}px";
        row.nextElementSibling.nextElementSibling.style.marginTop = "${other}px";
        ${NEXT_TASK_AFTER_FRAME}
      })()`);
    }
    await page.evaluate(`for (const row of document.querySelectorAll(".menuItem")) row.style.marginTop = ""`);
  });
  return times[DISTURBED]!;
}

/** Returns the duration of the longest task of the page's main thread while something happens, in milliseconds. */
export async function longestTaskOf(
  browser: Browser,
  page: Page,
  happening: string | (() => Promise<void>),
): Promise<number> {
  return (await timesOf(browser, page, "RunTask", happening))[0]!;
}

/**
 * Returns the durations of one kind of event in the main thread while something happens, longest first, in
 * milliseconds.
 */
async function timesOf(
  browser: Browser,
  page: Page,
  kind: string,
  happening: string | (() => Promise<void>),
): Promise<number[]> {
  // Recording the details of tasks takes additional time.
  const details = kind === "RunTask" ? [] : ["devtools.timeline"];
  await browser.startTracing(page, { categories: ["toplevel", "blink.user_timing", ...details] });
  await page.evaluate('performance.mark("here")');
  if (typeof happening === "string") await page.evaluate(`(async () => { ${happening} })()`);
  else await happening();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const here = traceEvents.find(({ name }) => name === "here")!;
  return traceEvents
    .filter(({ name, pid, tid }) => name.endsWith(kind) && pid === here.pid && tid === here.tid)
    .map(({ tdur = 0 }) => tdur / 1000)
    .sort((one, other) => other - one);
}
