/**
 * The main process's end of the connection to a page: installs the bridge script in every document, and exchanges
 * messages with it. The page's end is in `page-bridge.ts`.
 */
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import type { CDPSession, Page } from "playwright";
import {
  BRIDGE_WORLD,
  type BridgeOptions,
  bridgeSideSource,
  type MainMessage,
  type PageMessage,
  type PageQuestion,
  POST_NAME,
  pageSideSource,
  RECEIVE_NAME,
} from "./page-bridge.ts";
import { platform } from "./platform.ts";
import { createWire } from "./wire.ts";

export interface PageLinkOptions {
  /** The file of the bridge script */
  preload?: string | undefined;
  additionalArguments?: string[] | undefined;
  /** A new document can receive messages. */
  opened(): void;
  received(message: PageMessage): void;
  /** Returns the answer to a synchronous question. */
  asked(question: PageQuestion): unknown;
  /** The bridge script can't be read. */
  failed(error: unknown): void;
}

const wire = createWire();

export class PageLink {
  readonly #secret = randomUUID();
  readonly #options: PageLinkOptions;
  #cdp: CDPSession | undefined;
  /** The world of the bridge script in the current document */
  #world: number | undefined;

  constructor(options: PageLinkOptions) {
    this.#options = options;
  }

  /** Installs the bridge script in all documents that the page will load. */
  async install(page: Page, cdp: CDPSession): Promise<void> {
    const { preload, additionalArguments = [] } = this.#options;
    const options: BridgeOptions = {
      secret: this.#secret,
      process: {
        argv: [process.execPath, "--type=renderer", ...additionalArguments],
        arch: process.arch,
        contextIsolated: true,
        env: {},
        isMainFrame: true,
        platform,
        sandboxed: true,
        type: "renderer",
        versions: { node: process.versions.node, chrome: page.context().browser()?.version() },
      },
    };
    let bridgeScript = "";
    try {
      if (preload) bridgeScript = readFileSync(preload, "utf8");
    } catch (error) {
      console.error(`[Chromium runtime] The bridge script ${preload} could not be read:`, error);
      this.#options.failed(error);
    }
    const binding = cdp.send("Runtime.addBinding", { name: POST_NAME, executionContextName: BRIDGE_WORLD });
    // The page's side comes first, because the bridge script needs it.
    const pageSide = cdp.send("Page.addScriptToEvaluateOnNewDocument", { source: pageSideSource(options) });
    const bridgeSide = cdp.send("Page.addScriptToEvaluateOnNewDocument", {
      source: bridgeSideSource(options, bridgeScript),
      worldName: BRIDGE_WORLD,
    });
    await Promise.all([binding, pageSide, bridgeSide]);
  }

  /** Connects to the page's main frame. */
  listen(cdp: CDPSession, mainFrameId: string): void {
    this.#cdp = cdp;
    cdp.on("Runtime.executionContextCreated", ({ context }) => {
      if (context.name !== BRIDGE_WORLD || context.auxData?.["frameId"] !== mainFrameId) return;
      this.#world = context.id;
      this.#options.opened();
    });
    cdp.on("Runtime.executionContextDestroyed", ({ executionContextId }) => {
      if (executionContextId === this.#world) this.#world = undefined;
    });
    cdp.on("Runtime.executionContextsCleared", () => {
      this.#world = undefined;
    });
    cdp.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
      if (name === POST_NAME && executionContextId === this.#world) {
        this.#options.received(wire.decode(payload) as PageMessage);
      }
    });
  }

  tell(message: MainMessage): void {
    const text = wire.encode(message);
    if (this.#world === undefined) return;
    const expression = `${RECEIVE_NAME}(${JSON.stringify(text)})`;
    // If the document is replaced in the meantime, the message isn't needed any more.
    this.#cdp?.send("Runtime.evaluate", { expression, contextId: this.#world }).catch(() => {});
  }

  /** Answers a question that a page has sent. The secret proves that it comes from the page's own bridge. */
  answer(secret: string, text: string): string {
    if (secret !== this.#secret) return wire.encode(undefined);
    return wire.encode(this.#options.asked(wire.decode(text) as PageQuestion));
  }

  /** Drops all further messages in both directions. */
  end(): void {
    this.#world = undefined;
  }
}
