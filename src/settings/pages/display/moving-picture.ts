/** Whether the background picture scrolls with the lists */
import { addSwitchRow, type SettingsRow } from "../../../core/ui/index.ts";
import { bindSwitch, mayChangeLook } from "../../../server/state/index.ts";

export const movingPictureRow: SettingsRow = {
  page: "theme",
  group: "background",
  place: 40,
  isShown: mayChangeLook,
  mount(row, signal) {
    row.classList.add("ofPicture");
    const text = { name: "[[Moving picture =stdmov]]", hint: "[[It drifts slowly while you scroll. =stdmoh]]" };
    bindSwitch(addSwitchRow(row, "backgroundMotion", text), "backgroundMotion", {}, signal);
  },
};
