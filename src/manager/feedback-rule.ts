/** When people are asked how they like the application: seldom, and only those who know it. */

import { bookmarkTotals, ROOT_ID } from "../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** Every so many openings. */
const OPENINGS = 3;
const AGE = 3 * 24 * 60 * 60;
/** Links and documents. */
const ITEMS = 30;

/** Whether somebody who opens their account knows it well enough to be asked. */
export function knowsApplication({ created, login_count, stack }: LoadAnswer, now = Date.now()): boolean {
  if (login_count % OPENINGS !== 0 || now / 1000 - created < AGE) return false;
  return bookmarkTotals(stack, stack[ROOT_ID], {})[0] >= ITEMS;
}
