/**
 * Brings a window of Chromium into the state that its window object wants. Changes come faster than Chromium follows, so
 * only the newest state is applied.
 */
import type { Chromium } from "./chromium.ts";
import type { Rectangle } from "./screen.ts";

export interface Placement {
  state: "normal" | "maximized" | "fullscreen" | "hidden";
  /** The area on the screen; for a special state the one that it takes. */
  bounds: Rectangle;
}

/** After a change the page still reports sizes and focus on the way to it. */
const SETTLING_TIME = 200;
/** Window managers take their time for a change; one that takes longer isn't there. */
const LONGEST_CHANGE = 500;
/** Where no window manager minimises windows, hidden ones stand outside the screen. */
const ASIDE = -32_000;

export class NativeWindow {
  readonly #chromium: Chromium;
  readonly #windowId: number;
  #wanted: Placement | undefined;
  #applied: Placement | undefined;
  #state: "normal" | "maximized" | "fullscreen" | "minimized" = "normal";
  #working: Promise<void> | undefined;
  #changedAt = 0;

  constructor(chromium: Chromium, windowId: number) {
    this.#chromium = chromium;
    this.#windowId = windowId;
  }

  /** Whether reports of the page describe the user's doing and not a change of ours that is still under way. */
  get isSettled(): boolean {
    return !this.#working && Date.now() - this.#changedAt > SETTLING_TIME;
  }

  place(placement: Placement): void {
    this.#wanted = placement;
    this.#changedAt = Date.now();
    this.#working ??= this.#follow();
  }

  /** Runs a command that moves the focus, in line with the placements. */
  async focus(bringToFront: () => Promise<unknown>): Promise<void> {
    await this.#working;
    // A window that was hidden meanwhile would come back.
    if (this.#wanted?.state === "hidden") return;
    await bringToFront();
    this.#changedAt = Date.now();
  }

  /** Shows a hidden window for as long as an operation needs its picture. Without a display nobody sees it. */
  async whilePainted<Result>(operation: () => Promise<Result>): Promise<Result> {
    await this.#working;
    const placement = this.#applied;
    if (placement?.state !== "hidden") return operation();
    this.place({ ...placement, state: "normal" });
    await this.#working;
    try {
      return await operation();
    } finally {
      if (this.#wanted?.state === "normal" && this.#wanted.bounds === placement.bounds) this.place(placement);
    }
  }

  async #follow(): Promise<void> {
    try {
      while (this.#wanted && this.#wanted !== this.#applied) {
        const wanted = this.#wanted;
        await this.#apply(wanted);
        this.#applied = wanted;
      }
    } catch {
      // The window closed in the meantime; its object hears of that from its page.
    }
    this.#changedAt = Date.now();
    this.#working = undefined;
  }

  async #apply({ state, bounds }: Placement): Promise<void> {
    const target = state === "hidden" ? "minimized" : state;
    // Chromium changes from one special state to another only by way of the normal one.
    if (this.#state !== "normal" && this.#state !== target) {
      await this.#set({ windowState: "normal" });
      // Until then it refuses to move the window.
      await this.#reaches("normal");
    }
    const area = { left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height };
    if (target === "normal") await this.#set(area);
    else if (this.#state !== target) await this.#set({ windowState: target });
    this.#state = target;
    if (target === "normal" || this.#chromium.headless) return;
    if (await this.#reaches(target)) return;
    // There is no window manager that would follow.
    this.#state = "normal";
    await this.#set(state === "hidden" ? { left: ASIDE } : area);
  }

  /** Waits for a change; answers whether it has come. */
  async #reaches(state: string): Promise<boolean> {
    const deadline = Date.now() + LONGEST_CHANGE;
    for (;;) {
      const { bounds } = await this.#chromium.session.send("Browser.getWindowBounds", { windowId: this.#windowId });
      if (bounds.windowState === state) return true;
      if (Date.now() > deadline) return false;
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  }

  async #set(bounds: {
    windowState?: Placement["state"] | "minimized";
    left?: number;
    top?: number;
    width?: number;
    height?: number;
  }): Promise<void> {
    const { windowState, ...area } = bounds;
    await this.#chromium.session.send("Browser.setWindowBounds", {
      windowId: this.#windowId,
      bounds: windowState ? { windowState: windowState as "normal" } : area,
    });
  }
}
