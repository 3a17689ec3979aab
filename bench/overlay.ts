/**
 * Measures how long users wait for the overlay after pressing the shortcut, and for the application after starting it.
 */
import type { Page } from "playwright";
import { type Figure, median } from "../scripts/bench.ts";
import { type Application, startApplication } from "../tests/application.ts";

const PRESSES = 15;
const STARTS = 5;

/** Returns the current time on a clock that pages and processes share, in milliseconds. */
const now = () => performance.timeOrigin + performance.now();

/** Presses the shortcut to hide the overlay and to show it again, and returns the time until its page is painted. */
async function showAgain(application: Application, page: Page, shortcut: string): Promise<number> {
  await application.control.pressShortcut(shortcut);
  await application.window((window) => !window.visible);
  // Hidden pages don't paint frames, so this is the first one after the overlay was shown.
  await page.evaluate(() => {
    const painted = new Promise<number>((resolve) => {
      requestAnimationFrame(() => setTimeout(() => resolve(performance.timeOrigin + performance.now())));
    });
    Object.assign(globalThis, { painted });
  });
  await new Promise((resolve) => setTimeout(resolve, 300));
  const pressedAt = now();
  await application.control.pressShortcut(shortcut);
  const paintedAt = await page.evaluate(() => (globalThis as unknown as { painted: Promise<number> }).painted);
  if (paintedAt < pressedAt) throw new Error("The page painted while the overlay was hidden.");
  await application.window((window) => window.visible && window.opacity === 1);
  return paintedAt - pressedAt;
}

/** Restarts the application with existing data, and returns the time until its page has painted something. */
async function startAgain(application: Application): Promise<number> {
  await application.stop();
  const startedAt = now();
  await application.start();
  const page = await application.page();
  await page.waitForSelector("input:visible");
  const paintedAt = await page.evaluate(
    () => performance.timeOrigin + (performance.getEntriesByName("first-contentful-paint")[0]?.startTime ?? Number.NaN),
  );
  return paintedAt - startedAt;
}

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ args: [] });
  try {
    const page = await application.page();
    await page.waitForSelector("input:visible");
    await application.window((window) => window.opacity === 1);
    const [shortcut = ""] = await application.control.shortcuts();
    const shown: number[] = [];
    for (let press = 0; press < PRESSES; press++) shown.push(await showAgain(application, page, shortcut));
    const started: number[] = [];
    for (let start = 0; start < STARTS; start++) started.push(await startAgain(application));
    return [
      { name: "shortcut to the first frame of the overlay", value: median(shown), unit: "ms" },
      { name: "process start to the first painted manager page", value: median(started), unit: "ms" },
    ];
  } finally {
    await application.remove();
  }
}
