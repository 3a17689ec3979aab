/**
 * Measures whether a page with ten open lists freezes when its look changes because another window has applied a theme.
 */
import { chromium } from "playwright";
import { type Figure, median } from "../scripts/bench.ts";
import { browserOptions } from "../tests/browser.ts";
import { startScratchServer } from "../tests/scratch-server.ts";
import { openTenLists } from "./display.ts";
import { longestTaskOf } from "./lists.ts";

const BOOKMARKS = 5000;
const ROUNDS = 7;
/** How long it takes until the new look is drawn with its picture, in milliseconds */
const DRAWING_TIME = 2500;

/**
 * Returns JSON text, because settings are saved as strings. All three sizes point to the same
 * picture.
 */
const photo = (name: string) => {
  const full = `/images/photos/${name}.svg`;
  return JSON.stringify({ id: name, thumb: full, medium: full, full, link: "", photographer: "" });
};

/**
 * The keys are the names under which the settings are saved. The two looks differ in every value,
 * so switching between them changes all of them each time.
 */
const LOOKS = [
  {
    brightness: "light",
    stackBackgroundColor: "#fdf6ec",
    stackTextColor: "#22303a",
    "background-image": photo("quiet-fog"),
  },
  {
    brightness: "",
    stackBackgroundColor: "#101830",
    stackTextColor: "#ffe9c9",
    "background-image": photo("polar-night"),
  },
];
/**
 * Settings with a procedure of their own. The others are saved through `displaySetting`.
 */
const PROCEDURES: Record<string, string> = { "background-image": "background_image", brightness: "brightness" };

export async function measure(): Promise<Figure[]> {
  const server = await startScratchServer({ DOVENIX_SEED: String(BOOKMARKS) });
  const browser = await chromium.launch(browserOptions());
  try {
    const { hash, page, post } = await openTenLists(browser, server.address);
    const save = (key: string, value: string) =>
      post({ proc: PROCEDURES[key] ?? "displaySetting", scene: "display", key, value });
    // Both switches are turned on once, before the rounds, and the rounds leave them alone.
    await save("stackBackgroundEnabled", "1");
    await save("stackTextEnabled", "1");
    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Even rounds apply the light look and odd rounds the dark one. Saving comes before the
      // trace, so only taking over the finished look is measured.
      for (const [key, value] of Object.entries(LOOKS[round % 2]!)) await save(key, value);
      longest.push(
        await longestTaskOf(browser, page, async () => {
          // Browsers send storage events only to other windows, so this one is made by hand to
          // play the part of a window that has saved something. The hash is passed as an argument,
          // because the function runs in the page.
          await page.evaluate((account) => {
            const newValue = JSON.stringify({ hash: account });
            window.dispatchEvent(new StorageEvent("storage", { key: "dovenix-sync-ping", newValue }));
          }, hash);
          // Has to be inside the traced function, because the trace ends as soon as that function
          // returns.
          await page.waitForTimeout(DRAWING_TIME);
        }),
      );
    }
    return [{ name: "ten lists take over another theme: longest task", value: median(longest), unit: "ms" }];
  } finally {
    await browser.close();
    await server.close();
  }
}
