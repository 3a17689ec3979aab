/** Measures whether the folder navigator reacts immediately with 5,000 folders, 2,000 of them in a single one. */
import { chromium, type Page } from "playwright";
import { createServer } from "vite";
import type { Figure } from "../scripts/bench.ts";
import { requireChromium } from "../scripts/chromium.ts";
import { LARGE_FOLDER } from "../tests/pages/navigator/sample-folders.ts";
import { longestTaskOf } from "./lists.ts";

/**
 * This is source text that is inserted into scripts for the page, so the element is looked up
 * again at each use.
 */
const field = `document.querySelector("#details .dovenix-folder-navigator-input")`;
/**
 * The trace ends when the script ends. The pause keeps it open long enough to include work that
 * the page does a little later.
 */
const SETTLED = "await new Promise((done) => setTimeout(done, 700));";

/**
 * Setting `value` from a script fires no event, so one has to be dispatched. The letter is placed
 * between double quotes, so a quote or a backslash would break the script.
 */
const type = (letter: string) =>
  `${field}.value += "${letter}"; ${field}.dispatchEvent(new InputEvent("input", { bubbles: true }));`;

export async function measure(): Promise<Figure[]> {
  const server = await createServer({
    root: "tests/pages/navigator",
    configFile: "tests/pages/navigator/vite.config.ts",
    logLevel: "error",
    server: { host: "127.0.0.1", port: 0, hmr: false, watch: null },
  });
  const browser = await chromium.launch({ executablePath: requireChromium() });
  try {
    // Port 0 lets the system choose a free port, so the address is known only after listening.
    await server.listen();
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    await page.goto(`${server.resolvedUrls!.local[0]!}?large`);
    await page.waitForSelector("body[data-ready]");
    const longest = (script: string) => longestTaskOf(browser, page as Page, `${script} ${SETTLED}`);
    // The result is dropped, so whatever only the first trace costs doesn't reach the figures.
    await longest("");
    const letters = [await longest(`${field}.focus();`)];
    // The text grows by one character each time, from "c" to "cafe 1", so each trace covers a
    // different search. The slowest of these and the focus is reported.
    for (const letter of "cafe 1") letters.push(await longest(type(letter)));
    // Selecting the large folder happens outside the trace, with the field left. The next focus
    // then measures only the listing.
    await page.evaluate(`${field}.blur(); inDetails.configure({ locations, selectedFolderId: ${LARGE_FOLDER} })`);
    await page.waitForTimeout(1000);
    const list = await longest(`${field}.focus();`);
    // Selects one of the folders inside the large one, again untraced, so that the click below
    // starts from a settled page.
    await page.evaluate(`${field}.blur(); inDetails.selectedFolderId = ${LARGE_FOLDER + 7}`);
    await page.waitForTimeout(1000);
    const neighbors = await longest(
      `document.querySelector("#details [data-folder-id='${LARGE_FOLDER + 7}']").click();`,
    );
    return [
      { name: "a letter finds folders among 5,000: longest task", value: Math.max(...letters), unit: "ms" },
      { name: "a folder with 2,000 folders lists them: longest task", value: list, unit: "ms" },
      { name: "one of them lists its neighbors: longest task", value: neighbors, unit: "ms" },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
