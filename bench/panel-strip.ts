/** Measures whether the panel strip keeps up with the display while ten lists with 300 rows each are open. */
import { type CDPSession, chromium, type Page } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";

const ROUNDS = 5;
/** At 60 frames per second, a frame that takes this many milliseconds has skipped another one. */
const DROPPED = 25;

/** The movements that are measured. Each script runs in the page. */
const MOTIONS = {
  "a folder opens": `
    strip.removePanel(strip.panels.at(-1));
    const panel = makePanel(9, { rows: 30 });
    void strip.appendPanel(panel, { mode: "sequence", effects: false });
    void strip.presentPanel(panel, { mode: "sequence" });`,
  "the row travels": "void strip.reveal(strip.panels[0]).then(() => strip.scrollToEnd({ animate: true }));",
};

export async function measure(): Promise<Figure[]> {
  const server = await createServer({
    root: "tests/pages/strip",
    configFile: "vite.config.ts",
    logLevel: "error",
    server: { host: "127.0.0.1", port: 0, hmr: false, watch: null, fs: { strict: false } },
  });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    await server.listen();
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    await page.goto(server.resolvedUrls!.local[0]!);
    await page.waitForSelector(".menuItem");
    await page.evaluate(`(async () => {
      Object.assign(window, await import("/sample-panels.ts"));
      window.strip = document.querySelector("dovenix-panel-strip");
      strip.clear();
      const panels = Array.from({ length: 10 }, (_, index) => makePanel(index, { rows: 300 }));
      await strip.insertPanels(panels, "instant", false);
    })()`);
    const session = await page.context().newCDPSession(page);
    // Measure processor time, which doesn't include other programs.
    await session.send("Performance.enable", { timeDomain: "threadTicks" });

    const figures: Figure[] = [];
    for (const [name, motion] of Object.entries(MOTIONS)) {
      const rounds: Awaited<ReturnType<typeof watch>>[] = [];
      for (let round = 0; round < ROUNDS; round++) rounds.push(await watch(page, session, motion));
      figures.push(
        {
          name: `${name} beside ten lists of 300 rows: work a frame`,
          value: median(rounds.map(({ work }) => work)),
          unit: "ms",
        },
        {
          name: `${name} beside ten lists of 300 rows: dropped`,
          value: median(rounds.map(({ dropped }) => dropped)),
          unit: "frames",
        },
      );
    }
    return figures;
  } finally {
    await browser.close();
    await server.close();
  }
}

/** Measures the frames of one second, starting with a movement. */
async function watch(page: Page, session: CDPSession, motion: string): Promise<{ work: number; dropped: number }> {
  await page.waitForTimeout(1500);
  const before = await taskTime(session);
  const intervals = await page.evaluate<number[]>(`new Promise((resolve) => {
    const times = [];
    const watchFrame = (time) => {
      times.push(time);
      if (time - times[0] < 1000) requestAnimationFrame(watchFrame);
      else resolve(times.slice(1).map((time, index) => time - times[index]));
    };
    requestAnimationFrame(watchFrame);
    ${motion}
  })`);
  const work = (await taskTime(session)) - before;
  return { work: work / intervals.length, dropped: intervals.filter((interval) => interval > DROPPED).length };
}

/** Returns how long the page's main thread has worked so far, in milliseconds. */
async function taskTime(session: CDPSession): Promise<number> {
  const { metrics } = await session.send("Performance.getMetrics");
  return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
}
