/** Resets the look of a public collection. Its corners and its account box don't change. */
import { callNow } from "../../server/requests/index.ts";
import {
  AppState,
  applyCollectionSettings,
  isPublicPage,
  mayChangeLook,
  themeSystemEnabled,
} from "../../server/state/index.ts";
import type { ThemeOperationResult } from "./look.ts";

/** Rejects before sending anything if there is no such page or the user isn't allowed to do this. */
export async function resetPublicThemeDisplay(): Promise<ThemeOperationResult> {
  if (!isPublicPage()) throw new Error("Only the look of a public collection can be reset.");
  if (!mayChangeLook()) throw new Error("Only administrators can reset the look of a public collection.");
  const fields = { sync: () => AppState.bookmarks.sync, theme_system_enabled: themeSystemEnabled() };
  const { settings } = await callNow("web_feed_theme_reset", fields, { appliesEvents: true });
  applyCollectionSettings(settings);
  return {
    ok: true,
    status: "persisted",
    target: "public",
    persisted: true,
    keys: [],
    message: "The look of the collection was reset.",
  };
}
