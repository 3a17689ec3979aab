/** Where a change of the look has begun: it must never reach another account, or another page. */
import { AppState, isPublicPage } from "../../server/state/index.ts";

/** Names the open account or collection, and the page's path. */
export function getPrivateThemeSessionKey(): string {
  const { hash, layout } = AppState.bookmarks;
  return [layout ?? "", isPublicPage() ? "public" : "private", hash ?? "", globalThis.location?.pathname ?? ""].join(
    "|",
  );
}

/** Whether a change that has begun there may go on. Without a key nothing is asked. */
export function isPrivateThemeSessionCurrent(key: string): boolean {
  return !key || (!AppState.bookmarks.unloading && key === getPrivateThemeSessionKey());
}
