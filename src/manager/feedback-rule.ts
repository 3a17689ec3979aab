/** When people are asked how they like the application: seldom, and only those who know it. */

import { bookmarkTotals, ROOT_ID } from "../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** Every so many openings. */
const OPENINGS = 3;
const AGE = 3 * 24 * 60 * 60;
/** Links and documents. */
const ITEMS = 30;

/** Whether somebody may be asked at this opening, if they have enough items. The beginning of an answer says as much. */
export function isOpeningToAsk(
  { created, login_count }: Pick<LoadAnswer, "created" | "login_count">,
  now = Date.now(),
): boolean {
  return login_count % OPENINGS === 0 && now / 1000 - created >= AGE;
}

/** Whether somebody who opens their account knows it well enough to be asked. */
export function knowsApplication(answer: LoadAnswer, now = Date.now()): boolean {
  const { stack } = answer;
  return isOpeningToAsk(answer, now) && bookmarkTotals(stack, stack[ROOT_ID], {})[0] >= ITEMS;
}
