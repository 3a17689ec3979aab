/** Whether a folder of 10,000 links feels like one of ten: when its first rows are there, and how smoothly it scrolls. */
import { type Browser, type CDPSession, chromium, type Page } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { LARGE_FOLDER } from "../tests/pages/lists/sample-tree.ts";

const ROUNDS = 5;
const ROWS = 10_000;
/** Another folder at the same level, to close the large one with. */
const SMALL_FOLDER = 12;
/** Pixels a frame: the whole list within three seconds. */
const SCROLL_STEP = 3000;

const click = (folder: number) => `document.querySelector(".stack_id_${folder}").click();`;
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
    // Processor time: what other programs take meanwhile doesn't count.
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
    return [
      { name: "a folder of 10,000 links opens: work up to its first rows", value: median(openings), unit: "ms" },
      { name: "it scrolls from top to bottom: longest task", value: longest, unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}

/** How long the page's main thread works on something, in milliseconds. The session counts in `threadTicks`. */
export async function workOf(page: Page, session: CDPSession, script: string): Promise<number> {
  const worked = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  const before = await worked();
  await page.evaluate(`(async () => { ${script} })()`);
  return (await worked()) - before;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Processor time in microseconds. */
  tdur?: number;
}

/** The longest task of the page's main thread while a script runs, in milliseconds. */
export async function longestTaskOf(browser: Browser, page: Page, script: string): Promise<number> {
  await browser.startTracing(page, { categories: ["toplevel", "blink.user_timing"] });
  await page.evaluate(`(async () => { performance.mark("here"); ${script} })()`);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const here = traceEvents.find(({ name }) => name === "here")!;
  const tasks = traceEvents.filter(
    ({ name, pid, tid }) => name.endsWith("RunTask") && pid === here.pid && tid === here.tid,
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}
