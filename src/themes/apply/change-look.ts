/**
 * The one way to change the look as a whole: for a chosen theme, the schedule, the first theme, one that is missing, and for going
 * back. One change at a time happens for an account on a device, in whichever window; the next one asks for its look when its turn
 * has come. Page and window show the new look at once, and its values go out together. What fails takes back what it has set itself
 * and nobody has touched since, so that nobody is left with half a look. It never rejects.
 */
import type { LookChange, LookResult } from "./look.ts";

/** Changes the look of the open account, or of the public collection whose page is open. */
export function changeLook(_change: LookChange): Promise<LookResult> {
  throw new Error("Looks can't be changed yet.");
}
