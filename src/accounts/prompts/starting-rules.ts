/** When to offer the starting choices to a new account */
import { LINK, ROOT_ID, type StackEntry, type StackMap } from "../../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { isOn } from "../../server/state/index.ts";

/** With this many items, an account is no longer new. */
const MAX_STARTING_ITEMS = 3;
/** In milliseconds. During this time, the choices are offered regardless of the number of items. */
const FIRST_DAY = 24 * 60 * 60 * 1000;

/** The number of items, counted only up to the limit */
export function countStartingItems(tree: StackMap, parentId = ROOT_ID, countSoFar = 0): number {
  let count = countSoFar;
  const children = tree[parentId] ?? {};
  for (const id in children) {
    const { 0: record } = children[id] as StackEntry;
    count++;
    if (count < MAX_STARTING_ITEMS && record.is_url !== LINK) count = countStartingItems(tree, record.stack_id, count);
    if (count >= MAX_STARTING_ITEMS) break;
  }
  return count;
}

/** How much of the first day is left, in milliseconds; 0 if it is over or the account's creation time isn't known */
export function restOfFirstDay(created: number | undefined, now = Date.now()): number {
  const age = now - Number(created) * 1000;
  return age >= 0 && age < FIRST_DAY ? FIRST_DAY - age : 0;
}

export type StartingAccount = Pick<LoadAnswer, "layout" | "settings" | "stack"> & Partial<Pick<LoadAnswer, "created">>;

export function wantsStartingChoices({ created, layout, settings, stack }: StartingAccount, now = Date.now()): boolean {
  if (layout !== "user" || isOn(settings.config["starting_choices_dismiss"])) return false;
  return restOfFirstDay(created, now) > 0 || countStartingItems(stack) < MAX_STARTING_ITEMS;
}
