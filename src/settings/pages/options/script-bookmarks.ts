/**
 * Whether bookmarks that contain code run without confirmation. Visitors of a public collection decide for themselves.
 */
import { getScriptBookmarkSettings, setScriptBookmarkSetting } from "../../../bookmarks/index.ts";
import { q } from "../../../core/q/index.ts";
import { addSwitchRow, type SettingsRow, type SettingsText } from "../../../core/ui/index.ts";

function scriptRow(id: string, isPublic: boolean, text: SettingsText): SettingsRow {
  const isOn = () => getScriptBookmarkSettings()[isPublic ? "publicEnabled" : "ownEnabled"];
  return {
    page: "security",
    group: "pages",
    place: isPublic ? 40 : 30,
    isShown: () => true,
    mount(holder, signal) {
      const control = addSwitchRow(holder, id, text);
      const done = (value: number) => void setScriptBookmarkSetting(value === 1, isPublic);
      q(control).xyselect({ cols: 2, value: Number(isOn()), done });
      // Also updates the switch when the choice is made elsewhere, for example when such a bookmark is opened
      const show = () => q(control).xyselect("value", Number(isOn()), true);
      window.addEventListener("dovenix-script-bookmark-settings", show, { signal });
    },
  };
}

export const scriptRows: readonly SettingsRow[] = [
  scriptRow("javascriptBookmarksEnabled", false, { name: "[[Run my script bookmarks =stscro]]" }),
  scriptRow("javascriptPublicCollectionBookmarksEnabled", true, {
    name: "[[Run those in public collections =stscrp]]",
    hint: "[[Only if you trust who made them. =stscrh]]",
  }),
];
