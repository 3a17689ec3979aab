/** The system's colours. A test switches them; pages follow through their media queries. */
import type { Chromium } from "./chromium.ts";
import { RuntimeEmitter } from "./events.ts";

class NativeTheme extends RuntimeEmitter {
  #isDark = false;
  #chromium: Chromium | undefined;

  constructor() {
    super("the system's theme", ["updated"]);
  }

  /** Reads the system's colours from Chromium. */
  async read(chromium: Chromium): Promise<void> {
    this.#chromium = chromium;
    const page = chromium.context.pages()[0]!;
    this.#isDark = await page.evaluate(() => matchMedia("(prefers-color-scheme: dark)").matches);
  }

  get shouldUseDarkColors(): boolean {
    return this.#isDark;
  }

  /** Switches the system, as its settings do; the pages that are open follow. */
  setSystemDark(isDark: boolean): void {
    if (isDark === this.#isDark) return;
    this.#isDark = isDark;
    const colorScheme = isDark ? "dark" : "light";
    for (const page of this.#chromium?.context.pages() ?? []) page.emulateMedia({ colorScheme }).catch(() => {});
    this.emit("updated");
  }
}

export const nativeTheme = new NativeTheme();
