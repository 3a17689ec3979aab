/** Takes over what an event says of the account itself: its settings and themes. */

import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { SETTINGS, type SettingName } from "../../../shared/protocol/index.ts";
import { loadScriptBookmarkSettings } from "../../bookmarks/script-bookmarks.ts";
import { AppState } from "../state/app-state.ts";
import type { EventValues } from "./event-values.ts";
import { neighbours } from "./neighbours.ts";

const SCRIPT_BOOKMARKS: ReadonlySet<string> = new Set<SettingName>([
  "javascriptBookmarksEnabled",
  "javascriptPublicCollectionBookmarksEnabled",
]);

/** Applies an event with the table "users" or "settings". */
export async function applyAccountEvent(event: SyncEvent, isOwn: boolean, values: EventValues): Promise<void> {
  const { key = "", value } = event;
  if (key === "user_theme_manifest") await neighbours.themes.takeManifest(value);
  else if (key === "theme_schedule") await neighbours.themes.takeSchedule(value);
  else if (key === "mediaPlayback") neighbours.media.takePlayback(value);
  else if (key.startsWith("quick_bar_origin:")) neighbours.quickBar.takeOriginChange(event);
  else if (event.table === "settings" && Object.hasOwn(SETTINGS, key)) {
    const group = AppState.bookmarks.settings?.[SETTINGS[key as SettingName].group];
    if (!group || (isOwn && !values.holds(group, key))) return;
    values.write(group, key, value);
    if (SCRIPT_BOOKMARKS.has(key)) await loadScriptBookmarkSettings(AppState.bookmarks);
  }
}
