/** Messages from pages to the main process: one object for all pages, and one for each page. */
import { EventEmitter } from "node:events";
import type { WebContents } from "./web-contents.ts";
import type { WebFrame } from "./web-frame.ts";

export interface MessageEvent {
  sender: WebContents;
  senderFrame: WebFrame;
  processId: number;
  frameId: number;
  ports: [];
  reply(channel: string, ...args: unknown[]): void;
  /** The return value for a page that waits for its message */
  returnValue?: unknown;
}

export type MessageHandler = (event: MessageEvent, ...args: unknown[]) => unknown;

export class MessageReceiver extends EventEmitter {
  readonly #handlers = new Map<string, MessageHandler>();

  /** Handles requests of pages on a channel. */
  handle(channel: string, handler: MessageHandler): void {
    if (this.#handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`);
    this.#handlers.set(channel, handler);
  }

  findHandler(channel: string): MessageHandler | undefined {
    return this.#handlers.get(channel);
  }
}

export const ipcMain = new MessageReceiver();
