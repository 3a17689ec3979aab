/** When to ask for feedback: rarely, and only users who know the application */
import { bookmarkTotals, ROOT_ID } from "../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** How many times the account has to be opened between two questions */
const OPENINGS = 3;
const AGE = 3 * 24 * 60 * 60;
/** Minimum number of links and documents */
const ITEMS = 30;

/** Whether it is time to ask, if the account has enough items. The beginning of an answer is sufficient for this. */
export function isTimeToAsk(
  { created, login_count }: Pick<LoadAnswer, "created" | "login_count">,
  now = Date.now(),
): boolean {
  return login_count % OPENINGS === 0 && now / 1000 - created >= AGE;
}

/** Whether the user knows the application well enough to be asked */
export function knowsApplication(answer: LoadAnswer, now = Date.now()): boolean {
  const { stack } = answer;
  return isTimeToAsk(answer, now) && bookmarkTotals(stack, stack[ROOT_ID], {})[0] >= ITEMS;
}
