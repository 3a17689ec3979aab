/** Measures whether the lists react immediately to keys in a folder with 10,000 links whose rows are all built. */
import { chromium } from "playwright";
import { createServer } from "vite";
import { type Figure, median } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { LARGE_FOLDER } from "../tests/pages/lists/sample-tree.ts";

const ROWS = 10_000;
const PRESSES = 15;

export async function measure(): Promise<Figure[]> {
  // Port 0 takes any free port, and without hot reloading or file watching the server adds no work
  // to the page during the measurement.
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
    // `TaskDuration` is a running total in seconds, so only the difference between two readings
    // means anything. The factor turns it into milliseconds.
    const worked = async () => {
      const { metrics } = await session.send("Performance.getMetrics");
      return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
    };
    // Prepares the page untimed. `loadStack` is awaited with the full number of rows, because the
    // row to focus, at index 5,000, has to exist. Starting in the middle leaves rows on both sides
    // for the arrow keys.
    await page.evaluate(`(async () => {
      lists.installKeyboardNavigation(new AbortController().signal);
      document.querySelector(".stack_id_${LARGE_FOLDER}").click();
      await lists.loadStack(${LARGE_FOLDER}, undefined, ${ROWS});
      document.querySelectorAll(".parent_id_${LARGE_FOLDER} .menuItem")[${ROWS / 2}].focus();
    })()`);
    // Presses a key through the browser's own input, then waits for the task after the next frame,
    // so that the work includes the handler as well as the layout and painting that it causes.
    const press = async (key: string) => {
      const before = await worked();
      await page.keyboard.press(key);
      await page.evaluate("new Promise((done) => requestAnimationFrame(() => setTimeout(done)))");
      return (await worked()) - before;
    };
    const arrows: number[] = [];
    for (let count = 0; count < PRESSES; count++) arrows.push(await press("ArrowDown"));
    // Measured separately, because this key starts the filter on the whole list, while later ones
    // refine it.
    const first = await press("n");
    const letters: number[] = [];
    // Continues the same text to "notes on", seven more keys including the space. They have to
    // follow the "n" directly, as each one builds on the filter so far.
    for (const letter of "otes on") letters.push(await press(letter));
    // The arrows and further letters are reported as medians, so a single disturbed key press
    // doesn't decide the figure. The first letter has only one sample.
    return [
      { name: "an arrow key among 10,000 rows: work", value: median(arrows), unit: "ms" },
      { name: "the first letter that filters them: work", value: first, unit: "ms" },
      { name: "each further letter: work", value: median(letters), unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
