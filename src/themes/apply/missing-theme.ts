/**
 * Replaces a theme that is no longer part of the application. Called when an account's lists are there, because they
 * don't wait for themes.
 */
import { isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { changeLook } from "./change-look.ts";
import { preferredTheme, type ShippedTheme, type ShippedThemes, themeHooks } from "./shipped-themes.ts";
import { fetchThemeLook } from "./theme-look.ts";

export interface CuratedThemeReconcileResult {
  ok: boolean;
  status: "disabled" | "public" | "nothing-missing" | "reconciled" | "failed";
  missingThemeId?: string;
  /** The id of the theme that replaces it */
  themeId?: string;
  error?: string;
}

/** The id of the built-in theme that the account uses; "" if its look comes from elsewhere */
function selectedCuratedId(): string {
  const source = settingValue("selectedThemeSource");
  if (!source) return String(settingValue("firstRunThemeId") ?? "");
  return source === "curated" ? String(settingValue("selectedThemeId") ?? "") : "";
}

/** The replacement for a missing theme; undefined if none is missing */
export function findMissingCuratedSelection(
  shipped: ShippedThemes,
): { missingThemeId: string; defaultTheme: ShippedTheme } | undefined {
  const missingThemeId = selectedCuratedId();
  if (!missingThemeId || shipped.themes.some(({ id }) => id === missingThemeId)) return undefined;
  const defaultTheme = preferredTheme(shipped, shipped.defaultThemeId, shipped.firstRunThemeId);
  return defaultTheme && { missingThemeId, defaultTheme };
}

/** Gives the account the default theme if its own one no longer exists. If that fails, the next start tries again. */
export async function reconcileMissingPrivateCuratedTheme(): Promise<CuratedThemeReconcileResult> {
  if (!themeSystemEnabled()) return { ok: true, status: "disabled" };
  if (isPublicPage()) return { ok: true, status: "public" };
  // Most accounts don't use a built-in theme, so they needn't load the library.
  const library = selectedCuratedId() ? await themeHooks.loadLibrary?.() : undefined;
  const shipped = await library?.loadCuratedThemeManifest();
  const missing = shipped && findMissingCuratedSelection(shipped);
  if (!library || !missing) return { ok: true, status: "nothing-missing" };
  const { defaultTheme, missingThemeId } = missing;
  const ids = { missingThemeId, themeId: defaultTheme.id };
  const result = await changeLook({
    // Another window may have replaced it in the meantime.
    look: () =>
      selectedCuratedId() === missingThemeId
        ? fetchThemeLook(library.getCuratedThemeFileUrl(defaultTheme), { source: "curated", id: defaultTheme.id })
        : undefined,
  });
  if (result.status === "failed") return { ok: false, status: "failed", ...ids, error: result.error.message };
  const isDone = result.status === "changed" || result.status === "unchanged";
  return isDone ? { ok: true, status: "reconciled", ...ids } : { ok: true, status: "nothing-missing" };
}
