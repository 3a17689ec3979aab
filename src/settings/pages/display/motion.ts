/** The amount of motion. Visitors of a public collection set it for their device. */
import {
  applyMotionPreference,
  motionPreferenceForSlider,
  sliderForMotionPreference,
  writeMotionPreference,
} from "../../../core/preferences/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, installXyselect, makeElement, type SettingsRow } from "../../../core/ui/index.ts";
import { AppState, bindSlider, isPublicPage } from "../../../server/state/index.ts";

/** In the order of the slider's positions */
const NAMES = ["[[Full =stdmfu]]", "[[Reduced =stdmre]]", "[[System =stdmsy]]"];

export const motionRow: SettingsRow = {
  page: "theme",
  group: "all",
  place: 20,
  isShown: () => true,
  mount(row, signal) {
    const name = "[[Motion =stdmot]]";
    const choice = makeElement("div", "xyselect-grid");
    choice.id = "motionSlider";
    choice.append(...NAMES.map((each) => makeElement("span", "xyselect-place", lang(each))));
    addSettingsRow(row, { name }, choice);
    const places = NAMES.length;
    const label = lang(name);
    if (!isPublicPage()) {
      const [placeOf, valueAt] = [sliderForMotionPreference, motionPreferenceForSlider];
      bindSlider(choice, "motionPreference", { places, label, placeOf, valueAt }, signal);
      return;
    }
    installXyselect();
    const value = sliderForMotionPreference(AppState.bookmarks.viewer_motion_preference);
    q(choice).xyselect({
      cols: places,
      label,
      value,
      change(place) {
        const preference = applyMotionPreference(motionPreferenceForSlider(place));
        AppState.bookmarks.viewer_motion_preference = preference;
        writeMotionPreference(preference);
      },
    });
  },
};
