/** A page that isn't on the screen: its size, its pictures, which another page shows, and the input that comes back. */
import type { CDPSession, Page } from "playwright";

export interface InputEvent {
  type: string;
  x?: number;
  y?: number;
  button?: "left" | "middle" | "right";
  clickCount?: number;
  deltaX?: number;
  deltaY?: number;
  keyCode?: string;
}

/** Keys that have other names in Playwright than in Electron */
const KEYS: Readonly<Record<string, string>> = {
  Up: "ArrowUp",
  Down: "ArrowDown",
  Left: "ArrowLeft",
  Right: "ArrowRight",
};

export class HiddenPage {
  readonly #page: Page;
  readonly #cdp: CDPSession;
  #painting = true;
  /** Input events are sent in order */
  #last: Promise<unknown> = Promise.resolve();

  /** `paint` is called with each picture as a Base64-encoded JPEG file. */
  constructor(page: Page, cdp: CDPSession, paint: (data: string) => void) {
    this.#page = page;
    this.#cdp = cdp;
    cdp.on("Page.screencastFrame", ({ data, sessionId }) => {
      cdp.send("Page.screencastFrameAck", { sessionId }).catch(() => {});
      if (this.#painting) paint(data);
    });
  }

  async resize({ height, width }: { width: number; height: number }): Promise<void> {
    await this.#cdp.send("Emulation.setFocusEmulationEnabled", { enabled: true });
    // Chromium creates these pictures with one pixel per CSS pixel, regardless of the display.
    const metrics = { width, height, deviceScaleFactor: 1, mobile: false };
    await this.#cdp.send("Emulation.setDeviceMetricsOverride", metrics);
    await this.#follow();
  }

  setPainting(painting: boolean): void {
    if (this.#painting === painting) return;
    this.#painting = painting;
    // The page may be closed in the meantime.
    this.#follow().catch(() => {});
  }

  async #follow(): Promise<void> {
    await this.#cdp.send("Page.stopScreencast");
    if (this.#painting) await this.#cdp.send("Page.startScreencast", { format: "jpeg", quality: 85 });
  }

  handleInput(event: InputEvent): void {
    this.#last = this.#last.then(() => this.#act(event)).catch(() => {});
  }

  async #act({
    button,
    clickCount,
    deltaX = 0,
    deltaY = 0,
    keyCode = "",
    type,
    x = 0,
    y = 0,
  }: InputEvent): Promise<void> {
    const { keyboard, mouse } = this.#page;
    const key = KEYS[keyCode] ?? keyCode;
    const press = { ...(button && { button }), ...(clickCount && { clickCount }) };
    // Playwright enters the character when the key is pressed.
    if (type === "keyDown") await keyboard.down(key);
    else if (type === "keyUp") await keyboard.up(key);
    else if (type !== "char") await mouse.move(x, y);
    if (type === "mouseDown") await mouse.down(press);
    else if (type === "mouseUp") await mouse.up(press);
    else if (type === "mouseWheel") await mouse.wheel(-deltaX, -deltaY);
  }
}
