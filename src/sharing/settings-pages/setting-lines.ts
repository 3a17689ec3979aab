/**
 * The lines of a collection's settings. Each shows the current value, saves changes, and reverts to the stored value if
 * the server refuses.
 */
import "./settings-pages.css";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { type ColorPickerElement, defineColorPicker } from "../../core/ui/color-picker/index.ts";
import {
  addSettingsField,
  addSettingsRow,
  addSwitchRow,
  DropdownSelect,
  installXyselect,
  makeElement,
  type SettingsText,
} from "../../core/ui/index.ts";
import {
  type AnySetting,
  bindField,
  bindSlider,
  bindSwitch,
  followSetting,
  previewSetting,
  type SwitchOptions,
  saveSetting,
} from "../../server/state/index.ts";
import { CORNERS, cornerOr, hexColorOr, readIntSetting } from "../visitors/index.ts";

/** Returns the id for a setting, such as "kioskDimAfter" for "kiosk.dimAfter". */
function idOf(setting: AnySetting): string {
  return setting.replace(/\.(.)/, (_dot, letter: string) => letter.toUpperCase());
}

export function addSettingSwitch(
  holder: HTMLElement,
  setting: AnySetting,
  text: SettingsText,
  signal: AbortSignal,
  options: SwitchOptions = {},
): void {
  bindSwitch(addSwitchRow(holder, idOf(setting), text), setting, options, signal);
}

export interface ChoiceButtonsOptions {
  /** The possible values with their names */
  places: Readonly<Record<string, string>>;
  /** Older values that are equivalent to one of these */
  means?: Readonly<Record<string, string>>;
}

/** Creates a choice between a few options side by side. An unknown value counts as the first one. */
export function makeChoiceButtons(
  setting: AnySetting,
  label: string,
  { means = {}, places }: ChoiceButtonsOptions,
  signal: AbortSignal,
): HTMLElement {
  const values = Object.keys(places);
  const grid = makeElement("div", "xyselect-grid");
  grid.id = idOf(setting);
  grid.append(...Object.values(places).map((name) => makeElement("span", "xyselect-place", lang(name))));
  const placeOf = (value: unknown) => values.indexOf(means[String(value)] ?? String(value));
  const valueAt = (place: number) => values[place];
  bindSlider(grid, setting, { label: lang(label), places: values.length, placeOf, valueAt }, signal);
  return grid;
}

export interface NumberOptions {
  least?: number;
  most: number;
  standard: number;
  /** Shown after the number. */
  unit: string;
}

/** Adds a slider, with the number below its name. */
export function addNumber(
  holder: HTMLElement,
  setting: AnySetting,
  name: string,
  { least = 0, most, standard, unit }: NumberOptions,
  signal: AbortSignal,
): void {
  const line = makeElement("div", "xyselect-line");
  line.id = idOf(setting);
  const { hint } = addSettingsRow(holder, { name }, line);
  const read = (value: unknown) => readIntSetting(value, standard, least, most);
  const text = (value: number) => value + unit;
  const options = {
    label: lang(name),
    places: most - least + 1,
    placeOf: (value: unknown) => read(value) - least,
    valueAt: (place: number) => place + least,
    text,
  };
  bindSlider(line, setting, options, signal);
  const show = (value: unknown) => {
    hint.textContent = text(read(value));
  };
  followSetting(setting, show, signal);
}

const CORNER_NAMES = [
  "[[Top left =kio009]]",
  "[[Top right =kio010]]",
  "[[Bottom left =kio011]]",
  "[[Bottom right =kio012]]",
];

/** Adds the choice of a corner, on a small drawing of the page. */
export function addCorner(
  holder: HTMLElement,
  setting: "branding.position" | "branding.qrPosition",
  name: string,
  signal: AbortSignal,
): void {
  installXyselect();
  const grid = makeElement("div", "xyselect-grid cornerPicker");
  grid.id = idOf(setting);
  const { hint } = addSettingsRow(holder, { name }, grid);
  const place = (column: number, row: number) => 2 * row + column;
  const choose = (save: typeof previewSetting | typeof saveSetting) => (column: number, row: number) =>
    void save(setting, CORNERS[place(column, row)]);
  q(grid).xyselect({
    cols: 2,
    rows: 2,
    label: lang(name),
    text: (column, row) => lang(CORNER_NAMES[place(column, row)]!),
    change: choose(previewSetting),
    commit: choose(saveSetting),
  });
  const show = (value: unknown) => {
    const corner = CORNERS.indexOf(cornerOr(value, "top-left"));
    hint.textContent = lang(CORNER_NAMES[corner]!);
    q(grid).xyselect("value", `${corner % 2},${Math.floor(corner / 2)}`, true);
  };
  followSetting(setting, show, signal);
}

/** Adds a field whose text is saved when the focus leaves it. The page shows it while it is being typed. */
export function addTextSetting(
  holder: HTMLElement,
  setting: AnySetting,
  { hint, name }: SettingsText,
  maxLength: number,
  signal: AbortSignal,
  /** Normalizes the typed text. */
  read = (typed: string) => typed,
): HTMLElement {
  const field = makeElement("input");
  Object.assign(field, { id: idOf(setting), maxLength, autocomplete: "off" });
  const element = addSettingsField(holder, name, field);
  if (hint) element.append(makeElement("span", "settingsHint", lang(hint)));
  bindField(field, setting, { read: () => read(field.value) }, signal);
  return element;
}

/** Adds a color. Its picker opens below the line. */
export function addColor(
  holder: HTMLElement,
  setting: AnySetting,
  name: string,
  standard: string,
  signal: AbortSignal,
): void {
  defineColorPicker();
  const picker: ColorPickerElement = document.createElement("dovenix-color-picker");
  picker.id = idOf(setting);
  picker.role = "group";
  picker.ariaLabel = lang(name);
  const element = makeElement("div", "settingsField");
  element.append(makeElement("span", "label", lang(name)), picker);
  holder.append(element);
  const show = (value: unknown) => {
    picker.value = hexColorOr(value, standard);
  };
  bindField(picker, setting, { moves: "color-preview", chosen: "color-change", show }, signal);
}

/** Adds a drop-down list. */
export function addChoice(
  holder: HTMLElement,
  setting: AnySetting,
  text: SettingsText,
  choices: Readonly<Record<string, string>>,
  signal: AbortSignal,
): void {
  const mount = makeElement("div");
  addSettingsRow(holder, text, mount);
  const select = new DropdownSelect(mount, {
    name: idOf(setting),
    label: lang(text.name),
    options: Object.entries(choices).map(([value, label]) => ({ value, label: lang(label) })),
    change: (value) => void saveSetting(setting, value),
  });
  followSetting(setting, (value) => select.setValue(String(value)), signal);
  signal.addEventListener("abort", () => select.destroy(), { once: true });
}
