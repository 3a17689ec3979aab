/** One frame of a page, as message and navigation events name it. */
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

  /** Takes the address as Chromium has it. */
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

  /** The frames directly in this one */
  get frames(): WebFrame[] {
    return [...frames.values()].flatMap(({ frame }) => (frame.parent === this ? [frame] : []));
  }

  /** Runs a script in a frame's page and answers its value. */
  async executeJavaScript(script: string): Promise<unknown> {
    return this.#contents.runScript(this, script);
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  markDestroyed(): void {
    this.#destroyed = true;
  }

  /** Only the main frame has a bridge that could receive a message. */
  send(channel: string, ...args: unknown[]): void {
    if (this.parent) throw new Error("The Chromium runtime sends messages to main frames alone.");
    this.#contents.send(channel, ...args);
  }

  /** Has the page draw a picture of another one. */
  sendPicture(data: string, args: unknown[]): void {
    if (!this.parent) this.#contents.sendPicture(data, args);
  }
}
