/** Identifies where a change of the look has started, so that it never affects another account or page. */
import { AppState, isPublicPage } from "../../server/state/index.ts";

/** Identifies the open account or collection, and the page's path. */
export function getPrivateThemeSessionKey(): string {
  const { hash, layout } = AppState.bookmarks;
  return [layout ?? "", isPublicPage() ? "public" : "private", hash ?? "", globalThis.location?.pathname ?? ""].join(
    "|",
  );
}

/** Whether a change that started there may continue. Without a key, it always may. */
export function isPrivateThemeSessionCurrent(key: string): boolean {
  return !key || (!AppState.bookmarks.unloading && key === getPrivateThemeSessionKey());
}
