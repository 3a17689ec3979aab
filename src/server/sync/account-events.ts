/** Applies events about the account itself: its name and similar data, its settings and its themes. */
import { applyQuickBarOriginChange, isQuickBarOriginChange } from "../../../shared/bookmarks/index.ts";
import { SETTINGS, type SettingName, type SyncEvent } from "../../../shared/protocol/index.ts";
import { AppState, announceAccountChange, applySettingEvent } from "../state/index.ts";

/** Fields of the account that the state has under the same names */
const ACCOUNT_DATA: ReadonlySet<string> = new Set(["name", "email", "icon", "web_feeds"]);

/** Applies an event with the table "users" or "settings". */
export async function applyAccountEvent(event: SyncEvent, isOwn: boolean): Promise<void> {
  const { key = "", table, value } = event;
  const state = AppState.bookmarks;
  if (key === "user_theme_manifest" || key === "theme_schedule") {
    await announceAccountChange("themes", { key, value }, isOwn);
  } else if (key === "mediaPlayback") {
    await announceAccountChange("media", { playback: value }, isOwn);
  } else if (table === "users") {
    if (!ACCOUNT_DATA.has(key)) return;
    Object.assign(state, { [key]: value });
    await announceAccountChange("account", { key, value }, isOwn);
  } else if (isQuickBarOriginChange(event)) {
    applyQuickBarOriginChange(state.settings, event);
    await announceAccountChange("settings", { name: key, value, isSaved: true }, isOwn);
  } else if (table === "settings" && Object.hasOwn(SETTINGS, key)) {
    await applySettingEvent(key as SettingName, value, isOwn);
  }
}
