/** The system's color scheme. Tests can change it, and pages follow through their media queries. */
import type { Chromium } from "./chromium.ts";
import { RuntimeEmitter } from "./events.ts";

class NativeTheme extends RuntimeEmitter {
  #isDark = false;
  #isTaskBarDark = false;
  #chromium: Chromium | undefined;

  constructor() {
    super("the system's theme", ["updated"]);
  }

  /** Reads the system's color scheme from Chromium. */
  async read(chromium: Chromium): Promise<void> {
    this.#chromium = chromium;
    const page = chromium.context.pages()[0]!;
    this.#isDark = await page.evaluate(() => matchMedia("(prefers-color-scheme: dark)").matches);
    this.#isTaskBarDark = this.#isDark;
  }

  get shouldUseDarkColors(): boolean {
    return this.#isDark;
  }

  get shouldUseDarkColorsForSystemIntegratedUI(): boolean {
    return this.#isTaskBarDark;
  }

  /** Changes the color scheme like the system's settings. Open pages follow. */
  setSystemDark(isDark: boolean, isTaskBarDark: boolean): void {
    if (isDark === this.#isDark && isTaskBarDark === this.#isTaskBarDark) return;
    this.#isDark = isDark;
    this.#isTaskBarDark = isTaskBarDark;
    const colorScheme = isDark ? "dark" : "light";
    for (const page of this.#chromium?.context.pages() ?? []) page.emulateMedia({ colorScheme }).catch(() => {});
    this.emit("updated");
  }
}

export const nativeTheme = new NativeTheme();
