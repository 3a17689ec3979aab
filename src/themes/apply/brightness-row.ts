/** The choice between a dark, a dim and a light page. Visitors of a public collection set it for their device. */
import { showBrightness, writeBrightness } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsRow, installXyselect, makeElement, type SettingsRow } from "../../core/ui/index.ts";
import { account, bindSlider, mayChangeLook } from "../../server/state/index.ts";

/** In the order of the slider's positions */
const CHOICES = ["", "dim", "light"] as const;
const NAMES = ["[[Dark =thbrda]]", "[[Dim =thbrdi]]", "[[Light =thbrli]]"];

const placeOf = (brightness: unknown) => Math.max(CHOICES.indexOf(brightness as "dim"), 0);
const valueAt = (place: number) => CHOICES[place] ?? "";

/** Connects the element with the setting of the account, the open collection or this device. */
function bindBrightnessSelection(choice: HTMLElement, label: string, signal: AbortSignal): void {
  if (mayChangeLook()) {
    bindSlider(choice, "brightness", { places: CHOICES.length, label, placeOf, valueAt }, signal);
    return;
  }
  installXyselect();
  q(choice).xyselect({
    cols: CHOICES.length,
    label,
    value: placeOf(account.viewer_brightness_preference ?? account.settings.display["brightness"]),
    change(place) {
      const brightness = writeBrightness(valueAt(place));
      account.viewer_brightness_preference = brightness;
      showBrightness(brightness);
    },
  });
}

export const brightnessRow: SettingsRow = {
  page: "theme",
  group: "all",
  place: 10,
  isShown: () => true,
  mount(row, signal) {
    const name = "[[Brightness =thbrig]]";
    const choice = makeElement("div", "xyselect-grid");
    choice.id = "themeSlider";
    choice.append(...NAMES.map((each) => makeElement("span", "xyselect-place", lang(each))));
    addSettingsRow(row, { name }, choice);
    bindBrightnessSelection(choice, lang(name), signal);
  },
};
