/** One frame of a page, as message and navigation events name it. */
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
}
