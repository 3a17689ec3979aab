/**
 * Applies the wanted state of a window object to the window in Chromium. Changes can come faster than Chromium applies
 * them, so only the latest state is used.
 */
import type { Chromium } from "./chromium.ts";
import type { Rectangle } from "./screen.ts";

export interface Placement {
  state: "normal" | "maximized" | "fullscreen" | "hidden";
  /** The bounds on the screen. For special states, those of the maximized or full-screen window. */
  bounds: Rectangle;
}

/** After a change, the page still reports intermediate sizes and focus changes for this time, in milliseconds */
const SETTLING_TIME = 200;
/** How long to wait for the window manager. If it takes longer, there probably is none. */
const MAX_CHANGE_TIME = 500;
/** Without a window manager that minimizes windows, hidden ones are moved off-screen */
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

  /** Whether events of the page are caused by the user, not by a change that is still being applied */
  get isSettled(): boolean {
    return !this.#working && Date.now() - this.#changedAt > SETTLING_TIME;
  }

  place(placement: Placement): void {
    this.#wanted = placement;
    this.#changedAt = Date.now();
    this.#working ??= this.#follow();
  }

  /** Runs a command that moves the focus after all previous changes have been applied. */
  async focus(bringToFront: () => Promise<unknown>): Promise<void> {
    await this.#working;
    // If the window was hidden in the meantime, this would show it again.
    if (this.#wanted?.state === "hidden") return;
    await bringToFront();
    this.#changedAt = Date.now();
  }

  /** Shows a hidden window while an operation needs its picture. Without a display nobody can see it. */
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
      // The window was closed in the meantime. Its object is informed by its page.
    }
    this.#changedAt = Date.now();
    this.#working = undefined;
  }

  async #apply({ state, bounds }: Placement): Promise<void> {
    const target = state === "hidden" ? "minimized" : state;
    // Chromium can only change from one special state to another through the normal one.
    if (this.#state !== "normal" && this.#state !== target) {
      await this.#set({ windowState: "normal" });
      // Chromium doesn't move the window before this.
      await this.#reaches("normal");
    }
    const area = { left: bounds.x, top: bounds.y, width: bounds.width, height: bounds.height };
    if (target === "normal") await this.#set(area);
    else if (this.#state !== target) await this.#set({ windowState: target });
    this.#state = target;
    if (target === "normal" || this.#chromium.headless) return;
    if (await this.#reaches(target)) return;
    // There is no window manager that would apply the state.
    this.#state = "normal";
    await this.#set(state === "hidden" ? { left: ASIDE } : area);
  }

  /** Waits for the window to reach a state. Returns false if that takes too long. */
  async #reaches(state: string): Promise<boolean> {
    const deadline = Date.now() + MAX_CHANGE_TIME;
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
