/** Custom colors: a switch turns each on and shows its picker. The color is kept while the switch is off. */
import { lang } from "../../../core/texts/index.ts";
import { type ColorPickerElement, defineColorPicker } from "../../../core/ui/color-picker/index.ts";
import { DEFAULT_PICKER_COLOR, hexToRgb, type Rgb, rgbToHex } from "../../../core/ui/colors/index.ts";
import { addAccordionRow, makeElement, type SettingsRow, type SettingsText } from "../../../core/ui/index.ts";
import { clampStackPercent, DEFAULT_TEXT_COLOR, normalizeStackHexColor } from "../../../lists/look/index.ts";
import {
  bindField,
  followSetting,
  isOn,
  mayChangeLook,
  saveSetting,
  settingValue,
} from "../../../server/state/index.ts";

interface ColorRow extends Pick<SettingsRow, "group" | "place">, SettingsText {
  enabled: "backgroundTextEnabled" | "stackBackgroundEnabled" | "stackTextEnabled";
  color: "backgroundTextColor" | "stackBackgroundColor" | "stackTextColor";
  /** The color before the user chooses one */
  standard: string;
  /** The setting for the opacity of the color */
  opacity?: "stackBackgroundOpacity";
  /** Where the texts with this color are */
  texts?: "#header" | ".menuList";
}

const ROWS: readonly ColorRow[] = [
  {
    group: "background",
    place: 50,
    name: "[[Text color on the page =stdptc]]",
    enabled: "backgroundTextEnabled",
    color: "backgroundTextColor",
    standard: DEFAULT_TEXT_COLOR,
    texts: "#header",
  },
  {
    group: "lists",
    place: 20,
    name: "[[List color =stdlco]]",
    enabled: "stackBackgroundEnabled",
    color: "stackBackgroundColor",
    standard: DEFAULT_PICKER_COLOR,
    opacity: "stackBackgroundOpacity",
  },
  {
    group: "lists",
    place: 30,
    name: "[[List text color =stdltc]]",
    enabled: "stackTextEnabled",
    color: "stackTextColor",
    standard: DEFAULT_TEXT_COLOR,
    texts: ".menuList",
  },
];

const MOVES = { moves: "color-preview", chosen: "color-change" };

/** Connects the opacity of a picker with the setting. */
function bindOpacity(picker: ColorPickerElement, name: "stackBackgroundOpacity", signal: AbortSignal): void {
  picker.toggleAttribute("show-transparency", true);
  const read = () => 100 - picker.transparency;
  const show = (value: unknown) => {
    picker.transparency = 100 - clampStackPercent(value);
  };
  bindField(picker, name, { ...MOVES, read, show }, signal);
}

/** The current color of these texts on the page */
function shownInk(texts: string): Rgb {
  const { color } = getComputedStyle(document.querySelector(texts) ?? document.body);
  // Firefox may keep pages from reading it from a canvas.
  const sample = makeElement("span");
  sample.style.color = `color(from ${color} srgb r g b)`;
  document.body.append(sample);
  const shares = getComputedStyle(sample).color.match(/ [\d.e-]+/g) ?? [];
  sample.remove();
  const [r = 0, g = 0, b = 0] = shares.map((share) => 255 * Number(share));
  return { r, g, b };
}

/** From 0 to 1 */
const lightness = ({ r, g, b }: Rgb) => (0.2126 * r + 0.7152 * g + 0.0722 * b) / 255;

/** If two colors differ by more than this, no background suits both. */
const READABLE = 0.6;

export const colorRows: readonly SettingsRow[] = ROWS.map(
  ({ color, enabled, group, name, opacity, place, standard, texts }) => ({
    page: "theme",
    group,
    place,
    isShown: mayChangeLook,
    mount(row, signal) {
      defineColorPicker();
      const accordion = addAccordionRow(row, { name }, (isOpen) => {
        // This color is still the default one, and might be unreadable on the current page.
        if (isOpen && texts && normalizeStackHexColor(settingValue(color), standard) === standard) {
          const ink = shownInk(texts);
          if (Math.abs(lightness(ink) - lightness(hexToRgb(standard))) > READABLE)
            void saveSetting(color, rgbToHex(ink));
        }
        void saveSetting(enabled, isOpen ? 1 : 0);
      });
      accordion.element.id = `${color}Accordion`;
      followSetting(enabled, (value) => accordion.show(isOn(value)), signal);
      const picker = document.createElement("dovenix-color-picker");
      picker.id = `${color}Picker`;
      picker.role = "group";
      picker.ariaLabel = lang(name);
      accordion.body.append(picker);
      const show = (value: unknown) => {
        picker.value = normalizeStackHexColor(value, standard);
      };
      bindField(picker, color, { ...MOVES, show }, signal);
      if (opacity) bindOpacity(picker, opacity, signal);
    },
  }),
);
