/** Saves a new order on the server in batches. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import type { AnswerOf } from "../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../core/addresses/index.ts";
import { account } from "../../server/state/index.ts";
import { saveItems } from "../../server/sync/index.ts";

type SavedOrder = Extract<AnswerOf<"save_order">, { success: "true" }>;

/** Number of items per request */
const BUFFER_MAX_SIZE = 1000;
/** Between two requests, in milliseconds */
const PAUSE = 1000;
/** Gives up after this many consecutive requests that haven't saved anything. */
const MAX_FAILED_ATTEMPTS = 3;

/**
 * Saves the places of items, which are given in their new order. Resolves with the server's responses once it has
 * confirmed every item. Rejects if the server refuses, can't be reached or keeps leaving out items.
 */
export async function saveOrder(
  items: readonly StackRecord[],
  updateLoadingBar: (remaining: number, total: number) => void,
): Promise<SavedOrder[]> {
  const answers: SavedOrder[] = [];
  let remaining = items;
  let inVain = 0;
  while (remaining.length) {
    if (answers.length) await new Promise((resolve) => setTimeout(resolve, PAUSE));
    requireNetwork();
    const batch = remaining.slice(0, BUFFER_MAX_SIZE);
    const orders = batch.map(({ order_id, stack_id }) => `${order_id}:${stack_id}`).join();
    const answer = await saveItems("save_order", { orders, sync: lastEventOf(answers) });
    answers.push(answer);

    const saved = new Set(answer.saved.split(","));
    const left = remaining.filter(({ stack_id }) => !saved.has(String(stack_id)));
    inVain = left.length < remaining.length ? 0 : inVain + 1;
    if (inVain === MAX_FAILED_ATTEMPTS) throw new Error("The server hasn't confirmed the new order.");
    remaining = left;
    updateLoadingBar(remaining.length, items.length);
  }
  return answers;
}

/** Throws without a network, because the requests would wait for it. */
export function requireNetwork(): void {
  if (lacksNetwork()) throw new Error("There is no network.");
}

/**
 * Returns the number of the latest event in the responses. They aren't applied to the tree yet, but each request
 * continues after the events of the previous one.
 */
function lastEventOf(answers: readonly SavedOrder[]): number {
  const events = answers.flatMap(({ updateSync }) => updateSync ?? []);
  return events.reduce((last, { seq }) => Math.max(last, Number(seq)), account.sync);
}
