/**
 * Measures how much time a full-screen visualizer costs per frame, from the sound to its pixels, and when nothing is
 * playing.
 */
import { chromium, type Page } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";

const ROUNDS = 9;
const FRAMES = 30;
/** In the order of the button. The last one shows nothing. */
const VISUALS = ["bars", "line", "life", "orbs", "off"];
/** How long a visualizer needs to load or to come to rest, in milliseconds */
const SETTLES = 1500;

/** Returns the processor time of the page's main thread per frame, as the median of several rounds. */
async function frameTime(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  const worked = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const before = await worked();
    await page.evaluate(async (frames) => {
      for (let frame = 0; frame < frames; frame++) await new Promise(requestAnimationFrame);
    }, FRAMES);
    times.push(((await worked()) - before) / FRAMES);
  }
  await session.detach();
  return median(times);
}

export async function measure(): Promise<Figure[]> {
  const server = await createServer({
    root: "tests/pages/media-surface",
    configFile: "tests/pages/media-surface/vite.config.ts",
    logLevel: "error",
    server: { host: "127.0.0.1", port: 0, hmr: false, watch: null },
  });
  const browser = await chromium.launch({
    executablePath: requireChromium(),
    args: ["--autoplay-policy=no-user-gesture-required"],
  });
  try {
    await server.listen();
    const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
    await page.goto(`${server.resolvedUrls!.local[0]!}?sound`);
    await page.waitForSelector("body[data-ready]");
    // The player believes that something is playing. An actual video would affect the measurement.
    await page.evaluate("showStage(true); stage.toggleVisual(); stage.toggleVisualFull(); change({ playing: true })");
    const times = new Map<string, number>();
    for (const visual of VISUALS) {
      await page.waitForTimeout(SETTLES);
      times.set(visual, await frameTime(page));
      if (visual === "orbs") {
        await page.evaluate("change({ playing: false })");
        await page.waitForTimeout(SETTLES);
        times.set("paused", await frameTime(page));
        await page.evaluate("change({ playing: true })");
      }
      await page.evaluate('document.querySelector(".media-visualizer").click()');
    }
    const idle = times.get("off")!;
    times.delete("off");
    return [...times].map(([visual, time]) => ({
      name: `visualizer on the whole stage, ${visual}: a frame`,
      value: Math.max(0, time - idle),
      unit: "ms",
    }));
  } finally {
    await browser.close();
    await server.close();
  }
}
