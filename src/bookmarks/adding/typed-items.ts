/**
 * Typed items that must not be lost. They are stored on the device and sent one after the other, in the order in which
 * they were typed, until the server has answered. If the page is closed before that, the rest is sent when the account
 * opens again.
 */
import { lacksNetwork } from "../../core/addresses/index.ts";
import { canceledRequestError } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import {
  type AddBookmarkOptions,
  AppState,
  MAX_SAVE_WAIT,
  readUnsavedTexts,
  registerUnsaved,
  removeUnsavedText,
  retrySavesLater,
  storeUnsavedText,
  unsavedTextKey,
} from "../../server/state/index.ts";

export interface TypedItem {
  text: string;
  parentId: number | string;
  options: AddBookmarkOptions;
  /** When it was typed, in milliseconds */
  at: number;
}

interface Waiting {
  send(): Promise<unknown>;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
}

/** For the open account */
let waiting: Waiting[] = [];
/** Resolves when all items have been answered or the server doesn't respond. */
let sending: Promise<void> | undefined;
let sentAt = 0;
/** The last item that was sent got no answer. */
let isUnreachable = false;
let typedAt = 0;
let isInstalled = false;

/**
 * Stores an item on the device, unless it comes from there. `forget` deletes it, and resolves with false if another
 * window has already done so.
 */
export function storeTypedItem(text: string, parentId: number | string, options: AddBookmarkOptions) {
  const requestId = options.requestId ?? crypto.randomUUID();
  const key = unsavedTextKey("item", requestId);
  if (!options.requestId) {
    // Each item gets a later time than the one before, even if both are added together.
    typedAt = Math.max(Date.now(), typedAt + 0.01);
    const item: TypedItem = { text, parentId, options: { ...options, requestId }, at: typedAt };
    void storeUnsavedText(key, JSON.stringify(item));
  }
  return { requestId, forget: () => removeUnsavedText(key) };
}

/** Items left by earlier pages of the open account, in the order in which they were typed */
export async function unsavedTypedItems(): Promise<TypedItem[]> {
  const items = (await readUnsavedTexts("item")).map(({ text }) => JSON.parse(text) as TypedItem);
  return items.sort((one, other) => one.at - other.at);
}

/** Sends an item when the previous ones have been answered, and repeats that until it is answered itself. */
export function sendInTurn<Answer>(send: () => Promise<Answer>): Promise<Answer> {
  install();
  return new Promise<Answer>((resolve, reject) => {
    waiting.push({ send, resolve: resolve as Waiting["resolve"], reject });
    void sendWaiting();
  });
}

function sendWaiting(): Promise<void> {
  if (sending) return sending;
  const own = sendAll(waiting).finally(() => {
    if (sending === own) sending = undefined;
  });
  sending = own;
  return own;
}

async function sendAll(items: Waiting[]): Promise<void> {
  for (let next = items[0]; next; next = items[0]) {
    sentAt = performance.now();
    try {
      next.resolve(await next.send());
      isUnreachable = false;
    } catch (error) {
      // Refusals have a class of their own.
      isUnreachable = error instanceof ProcedureError;
      if (isUnreachable) {
        retrySavesLater();
        return;
      }
      next.reject(error);
    }
    items.shift();
  }
}

/** Stops waiting for answers. The items stay on the device. */
function drop(): void {
  for (const { reject } of waiting) reject(canceledRequestError());
  waiting = [];
  sending = undefined;
}

/** Leaving the page waits for items that are being sent, but not for a server that doesn't respond. */
function install(): void {
  if (isInstalled) return;
  isInstalled = true;
  const isStuck = () => isUnreachable || lacksNetwork() || performance.now() - sentAt > MAX_SAVE_WAIT;
  const holder = {
    count: () => waiting.length,
    kept: () => (isStuck() ? waiting.length : 0),
    save: sendWaiting,
    drop,
  };
  registerUnsaved(holder, new AbortController().signal);
  AppState.bookmarks.setUnloading!(drop);
}
