/** Replaces a theme that the application no longer ships. Called when an account's lists are there: they wait for no theme. */
import { isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { changeLook } from "./change-look.ts";
import { preferredTheme, type ShippedTheme, type ShippedThemes, themeHooks } from "./shipped-themes.ts";
import { fetchThemeLook } from "./theme-look.ts";

export interface CuratedThemeReconcileResult {
  ok: boolean;
  status: "disabled" | "public" | "nothing-missing" | "reconciled" | "failed";
  missingThemeId?: string;
  /** That of the theme in its place. */
  themeId?: string;
  error?: string;
}

/** The id by which the account names one of our themes; "" when its look comes from elsewhere. */
function selectedCuratedId(): string {
  const source = settingValue("selectedThemeSource");
  if (!source) return String(settingValue("firstRunThemeId") ?? "");
  return source === "curated" ? String(settingValue("selectedThemeId") ?? "") : "";
}

/** What is to take the place of a missing theme; nothing when none is missing. */
export function findMissingCuratedSelection(
  shipped: ShippedThemes,
): { missingThemeId: string; defaultTheme: ShippedTheme } | undefined {
  const missingThemeId = selectedCuratedId();
  if (!missingThemeId || shipped.themes.some(({ id }) => id === missingThemeId)) return undefined;
  const defaultTheme = preferredTheme(shipped, shipped.defaultThemeId, shipped.firstRunThemeId);
  return defaultTheme && { missingThemeId, defaultTheme };
}

/** Gives an account whose theme is gone the default one. When that fails, the next start tries again. */
export async function reconcileMissingPrivateCuratedTheme(): Promise<CuratedThemeReconcileResult> {
  if (!themeSystemEnabled()) return { ok: true, status: "disabled" };
  if (isPublicPage()) return { ok: true, status: "public" };
  // Most accounts name no theme, and need no library for that.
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
