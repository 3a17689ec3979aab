/**
 * The switches for bookmarks with code. Whoever opens bookmarks holds both choices: also visitors of a collection have them, and
 * people without an account.
 */
import { getScriptBookmarkSettings, SCRIPT_SETTINGS_EVENT, setScriptBookmarkSetting } from "../../bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { addSwitchRow, installXyselect, type SettingsRow, type SettingsText } from "../../core/ui/index.ts";

interface ScriptSwitch extends SettingsText, Pick<SettingsRow, "page" | "group" | "place"> {
  readonly id: string;
  /** It is about the bookmarks of public collections, and not about one's own. */
  readonly isPublic: boolean;
}

export function scriptSwitchRow({ group, id, isPublic, page, place, ...text }: ScriptSwitch): SettingsRow {
  return {
    page,
    group,
    place,
    isShown: () => true,
    mount(holder, signal) {
      installXyselect();
      const element = q(addSwitchRow(holder, id, text));
      const value = () => (getScriptBookmarkSettings()[isPublic ? "publicEnabled" : "ownEnabled"] ? 1 : 0);
      // A choice that can't be saved comes back by the event, too.
      element.xyselect({
        cols: 2,
        value: value(),
        done: (place) => void setScriptBookmarkSetting(place === 1, isPublic),
      });
      const follow = () => element.xyselect("value", value(), true);
      window.addEventListener(SCRIPT_SETTINGS_EVENT, follow, { signal });
    },
  };
}
