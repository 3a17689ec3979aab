/**
 * Items that were typed once and must not get lost: they lie on the device and go out one after the other, in the order in which
 * they were typed, until the server has answered each. What is left when the page ends goes out when the account opens again.
 */
import { canceledRequestError } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import {
  type AddBookmarkOptions,
  AppState,
  keepText,
  keptTextKey,
  keptTexts,
  LONGEST_WAIT,
  registerUnsaved,
  saveAgainLater,
  takeKeptText,
} from "../../server/state/index.ts";

export interface TypedItem {
  text: string;
  parentId: number | string;
  options: AddBookmarkOptions;
  /** When it was typed, in milliseconds. */
  at: number;
}

interface Waiting {
  send(): Promise<unknown>;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
}

/** Of the open account. */
let waiting: Waiting[] = [];
/** Ends when all have their answers, or the server doesn't answer. */
let sending: Promise<void> | undefined;
let sentAt = 0;
let typedAt = 0;
let isInstalled = false;

/**
 * Keeps an item on the device, unless it comes from there. `takeBack` takes it away, and resolves with false when another window
 * has done so.
 */
export function keepTypedItem(text: string, parentId: number | string, options: AddBookmarkOptions) {
  const requestId = options.requestId ?? crypto.randomUUID();
  const key = keptTextKey("item", requestId);
  if (!options.requestId) {
    // Also of those that come together, each is later than the one before.
    typedAt = Math.max(Date.now(), typedAt + 0.01);
    const item: TypedItem = { text, parentId, options: { ...options, requestId }, at: typedAt };
    void keepText(key, JSON.stringify(item));
  }
  return { requestId, takeBack: () => takeKeptText(key) };
}

/** What earlier pages of the open account have left, in the order in which it was typed. */
export async function typedItemsLeft(): Promise<TypedItem[]> {
  const items = (await keptTexts("item")).map(({ text }) => JSON.parse(text) as TypedItem);
  return items.sort((one, other) => one.at - other.at);
}

/** Sends an item once those before it have their answers, and again until it has its own. */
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
    } catch (error) {
      // A refusal is none: it has a class of its own.
      if (error instanceof ProcedureError) {
        saveAgainLater();
        return;
      }
      next.reject(error);
    }
    items.shift();
  }
}

/** Gives up what isn't answered. It stays on the device. */
function drop(): void {
  for (const { reject } of waiting) reject(canceledRequestError());
  waiting = [];
  sending = undefined;
}

/** The page waits for items on their way, but not for a server that doesn't answer. */
function install(): void {
  if (isInstalled) return;
  isInstalled = true;
  const isStuck = () => !sending || !navigator.onLine || performance.now() - sentAt > LONGEST_WAIT;
  const holder = {
    count: () => waiting.length,
    kept: () => (isStuck() ? waiting.length : 0),
    save: sendWaiting,
    drop,
  };
  registerUnsaved(holder, new AbortController().signal);
  AppState.bookmarks.setUnloading!(drop);
}
