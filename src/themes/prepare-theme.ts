/**
 * What an account's theme needs after its lists are there. Most accounts need nothing, so the lists don't wait for it.
 */
import { showHardMessage } from "../core/notices/index.ts";
import { lang } from "../core/texts/index.ts";
import { ProcedureError } from "../server/requests/index.ts";
import {
  applyFirstRunCuratedThemeIfNeeded,
  needsFirstTheme,
  reconcileMissingPrivateCuratedTheme,
} from "./apply/index.ts";

/**
 * Replaces a theme that no longer exists, and lets the user choose a first one. Resolves with whether they were asked.
 */
export async function prepareTheme(visit: AbortSignal, mayAsk: boolean): Promise<boolean> {
  try {
    const result = await reconcileMissingPrivateCuratedTheme();
    if (!result.ok) console.warn("[Dovenix Theme Recovery] Default theme recovery failed.", result);
  } catch (error) {
    console.warn("[Dovenix Theme Recovery] Default theme recovery skipped.", error);
  }
  if (visit.aborted || !mayAsk || !needsFirstTheme()) return false;
  try {
    await applyFirstRunCuratedThemeIfNeeded();
  } catch (error) {
    console.warn("[Dovenix Theme] The first theme could not be applied.", error);
    // If only the answer couldn't be recorded, the next start asks again.
    if (visit.aborted || error instanceof ProcedureError) return true;
    // Without a network, the browser's own message is in English.
    const isTold = error instanceof Error && !(error instanceof TypeError);
    showHardMessage(isTold ? error.message : lang("[[Theme apply failed. =thm248]]"));
  }
  return true;
}
