/** Makes the line of an account setting that is on or off. Its switch has the setting's name as its id. */
import type { SettingName } from "../../../shared/protocol/index.ts";
import { addSwitchRow, type SettingsRow, type SettingsText } from "../../core/ui/index.ts";
import { bindSwitch, isPublicPage, type SwitchOptions } from "../../server/state/index.ts";

export interface SwitchRow extends SettingsText, Pick<SettingsRow, "page" | "group" | "place">, SwitchOptions {
  readonly setting: SettingName;
}

export function switchRow({ group, hint, isOn, name, page, place, setting }: SwitchRow): SettingsRow {
  return {
    page,
    group,
    place,
    // What a visitor of a collection chooses for their own account belongs there.
    isShown: () => !isPublicPage(),
    mount(holder, signal) {
      bindSwitch(addSwitchRow(holder, setting, { name, hint }), setting, { ...(isOn && { isOn }) }, signal);
    },
  };
}
