/** A frame of a page, as it appears in message and navigation events. */
import { frames } from "./open-pages.ts";
import { fromStandIn } from "./scheme.ts";
import type { WebContents } from "./web-contents.ts";

let lastRoutingId = 0;

export class WebFrame {
  readonly parent: WebFrame | null;
  readonly routingId = ++lastRoutingId;
  readonly processId = 1;
  readonly #contents: WebContents;
  #address = "";
  #destroyed = false;

  constructor(contents: WebContents, parent: WebFrame | null) {
    this.#contents = contents;
    this.parent = parent;
  }

  get url(): string {
    return this.#address;
  }

  /** Set to the address in Chromium */
  set url(address: string) {
    this.#address = fromStandIn(address);
  }

  get origin(): string {
    const { protocol, host } = new URL(this.#address || "about:blank");
    return host ? `${protocol}//${host}` : "null";
  }

  get top(): WebFrame {
    return this.parent?.top ?? this;
  }

  /** The direct children of this frame */
  get frames(): WebFrame[] {
    return [...frames.values()].flatMap(({ frame }) => (frame.parent === this ? [frame] : []));
  }

  /** Runs a script in a frame's page and returns its value. */
  async executeJavaScript(script: string): Promise<unknown> {
    return this.#contents.runScript(this, script);
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  markDestroyed(): void {
    this.#destroyed = true;
  }

  /** Only the main frame has a bridge that can receive messages. */
  send(channel: string, ...args: unknown[]): void {
    if (this.parent) throw new Error("The Chromium runtime only sends messages to main frames.");
    this.#contents.send(channel, ...args);
  }

  /** Draws a picture from another page in this one. */
  sendPicture(data: string, args: unknown[]): void {
    if (!this.parent) this.#contents.sendPicture(data, args);
  }
}
