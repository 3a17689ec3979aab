/** How the lists react to touch. Both settings belong to the device. */
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSwitchRow, SETTINGS_PAGE_PLACES, type SettingsPage, type SettingsText } from "../../core/ui/index.ts";
import {
  getColumnHapticsEnabled,
  getColumnSnapEnabled,
  setColumnHapticsEnabled,
  setColumnSnapEnabled,
  supportsColumnSnap,
} from "../../lists/index.ts";
import { PAGE_ICONS } from "./page-icons.ts";

interface DeviceSwitch extends SettingsText {
  readonly id: string;
  read(): Promise<boolean>;
  write(isOn: boolean): Promise<void>;
}

const SWITCHES: readonly DeviceSwitch[] = [
  {
    id: "nativeColumnSnap",
    name: "[[One list at a time =stmsna]]",
    hint: "[[Swiping stops where the next list begins. =stmsnt]]",
    read: getColumnSnapEnabled,
    write: setColumnSnapEnabled,
  },
  {
    id: "columnHaptics",
    name: "[[Feel each list =stmhap]]",
    hint: "[[Your device vibrates where a list begins. =stmhat]]",
    read: getColumnHapticsEnabled,
    write: setColumnHapticsEnabled,
  },
];

async function save(choice: DeviceSwitch, control: HTMLElement, value: number): Promise<void> {
  try {
    await choice.write(value === 1);
  } catch (error) {
    console.error(`The choice "${choice.id}" could not be stored.`, error);
    q(control).xyselect("value", 1 - value, true);
    showHardMessage(lang("[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]"));
  }
}

export const mobilePage: SettingsPage = {
  name: "mobile",
  place: SETTINGS_PAGE_PLACES.mobile,
  label: "[[Mobile =ncs003]]",
  icon: PAGE_ICONS.mobile,
  isShown: supportsColumnSnap,
  async mount(body) {
    const values = await Promise.all(SWITCHES.map(({ read }) => read()));
    for (const [index, choice] of SWITCHES.entries()) {
      const control = addSwitchRow(body, choice.id, choice);
      q(control).xyselect({
        cols: 2,
        value: Number(values[index]),
        done: (value) => void save(choice, control, value),
      });
    }
  },
};
