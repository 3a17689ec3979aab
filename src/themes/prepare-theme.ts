/**
 * What an account's theme needs after its lists are there. Most accounts need nothing, so the lists don't wait for it.
 */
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
  }
  return true;
}
