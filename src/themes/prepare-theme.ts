/** What an account's theme needs once its lists are there. Most accounts need nothing, so it comes after them. */
import {
  applyFirstRunCuratedThemeIfNeeded,
  needsFirstTheme,
  reconcileMissingPrivateCuratedTheme,
} from "./apply/index.ts";

/** Replaces a theme that is gone, and has somebody choose their first one. Answers whether they were asked. */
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
