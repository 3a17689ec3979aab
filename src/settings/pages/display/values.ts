/**
 * Brightness and blur: a switch that shows a slider. It is on if the value isn't the default, and turning it off
 * restores that.
 */
import { lang } from "../../../core/texts/index.ts";
import { addAccordionRow, makeElement, type SettingsRow, type SettingsText } from "../../../core/ui/index.ts";
import { BRIGHTNESS_PLACES, percentToSlider, sliderToPercent } from "../../../lists/look/index.ts";
import {
  bindSlider,
  followSetting,
  mayChangeLook,
  type SliderOptions,
  saveSetting,
} from "../../../server/state/index.ts";

interface ValueRow extends Pick<SettingsRow, "group" | "place">, SettingsText {
  setting: "backgroundBlur" | "backgroundBrightness" | "stackBrightness";
  /** The default value */
  standard: number;
  slider: SliderOptions;
  /** Only has a visible effect if there is a background picture. */
  ofPicture?: boolean;
}

const percent = (value: number) => `${value} %`;
const brightness: SliderOptions = {
  places: BRIGHTNESS_PLACES,
  placeOf: percentToSlider,
  valueAt: sliderToPercent,
  text: percent,
};

const ROWS: readonly ValueRow[] = [
  {
    group: "background",
    place: 20,
    setting: "backgroundBrightness",
    name: "[[Picture brightness =stdpbr]]",
    standard: 100,
    slider: brightness,
    ofPicture: true,
  },
  {
    group: "background",
    place: 30,
    setting: "backgroundBlur",
    name: "[[Picture blur =stdpbl]]",
    standard: 0,
    slider: { places: 50, text: (pixels) => `${pixels} px` },
    ofPicture: true,
  },
  {
    group: "lists",
    place: 10,
    setting: "stackBrightness",
    name: "[[List brightness =stdlbr]]",
    standard: 100,
    slider: brightness,
  },
];

export const valueRows: readonly SettingsRow[] = ROWS.map(
  ({ group, name, ofPicture, place, setting, slider, standard }) => ({
    page: "theme",
    group,
    place,
    isShown: mayChangeLook,
    mount(row, signal) {
      row.classList.toggle("ofPicture", ofPicture === true);
      const accordion = addAccordionRow(row, { name }, (isOpen) => {
        if (!isOpen) void saveSetting(setting, standard);
      });
      const line = makeElement("div", "xyselect-line");
      line.id = `${setting}Slider`;
      const { placeOf = Number, places } = slider;
      line.style.setProperty("--xyselect-rest", String(Number(placeOf(standard)) / (places - 1)));
      accordion.body.append(line);
      followSetting(
        setting,
        (value) => {
          const isStandard = Number.parseInt(String(value ?? standard), 10) === standard;
          // The slider stays visible if it is moved across the default value.
          if (!isStandard || !accordion.body.contains(document.activeElement)) accordion.show(!isStandard);
        },
        signal,
      );
      bindSlider(line, setting, { ...slider, label: lang(name) }, signal);
    },
  }),
);
