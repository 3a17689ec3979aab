/** The system's colours. A test switches them; pages follow through their media queries. */
import type { Chromium } from "./chromium.ts";
import { RuntimeEmitter } from "./events.ts";

type ThemeSource = "system" | "light" | "dark";

class NativeTheme extends RuntimeEmitter {
  #systemIsDark = false;
  #source: ThemeSource = "system";
  #follow: (dark: boolean) => void = () => {};

  constructor() {
    super("the system's theme", ["updated"]);
  }

  /** Reads the system's colours from Chromium and keeps its pages in step from then on. */
  async read(chromium: Chromium): Promise<void> {
    const page = chromium.context.pages()[0]!;
    this.#systemIsDark = await page.evaluate(() => matchMedia("(prefers-color-scheme: dark)").matches);
    this.#follow = (dark) => {
      const colorScheme = dark ? "dark" : "light";
      for (const open of chromium.context.pages()) open.emulateMedia({ colorScheme }).catch(() => {});
    };
    chromium.context.on("page", () => {
      if (this.#source !== "system") this.#follow(this.shouldUseDarkColors);
    });
  }

  get shouldUseDarkColors(): boolean {
    return this.#source === "system" ? this.#systemIsDark : this.#source === "dark";
  }

  get themeSource(): ThemeSource {
    return this.#source;
  }

  set themeSource(source: ThemeSource) {
    this.#change(() => {
      this.#source = source;
    });
  }

  /** Switches the system itself, as its settings do. */
  setSystemDark(dark: boolean): void {
    this.#change(() => {
      this.#systemIsDark = dark;
    });
  }

  #change(change: () => void): void {
    const before = this.shouldUseDarkColors;
    change();
    if (this.shouldUseDarkColors === before) return;
    this.#follow(this.shouldUseDarkColors);
    this.emit("updated");
  }
}

export const nativeTheme = new NativeTheme();
