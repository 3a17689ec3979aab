/**
 * Connects controls with settings in both directions: the page follows the control immediately, and the control follows
 * the setting, wherever it was changed. A control is only set if it shows a different value.
 */
import { q } from "../../core/q/index.ts";
import { installXyselect } from "../../core/ui/index.ts";
import { onAccountChange } from "./account-changes.ts";
import { isOn } from "./open-account.ts";
import { endPreview, previewSetting, type SettingChoice, saveSetting } from "./setting-saver.ts";
import { type AnySetting, followSetting, settingValue } from "./setting-values.ts";

export interface SwitchOptions {
  /** The name for screen readers if the markup has none */
  label?: string;
  /** Whether a value counts as on, if this depends on more than the value */
  isOn?(value: unknown): boolean;
  /** "Off" resets the setting instead of storing a value. */
  removes?: boolean;
  /** Used instead of storing the value. Afterwards the switch shows the current value. */
  save?(place: number): Promise<unknown>;
}

export interface SliderOptions {
  /** Number of positions */
  places: number;
  label?: string;
  /** The text for a value, for display and screen readers; the number by default */
  text?(value: number): string;
  /**
   * Converts between values and positions; the same number by default. Values beyond either end are shown at that end.
   */
  placeOf?(value: unknown): number;
  valueAt?(place: number): SettingChoice;
}

export interface FieldOptions {
  /** How to read and show the control's value; its `value` as text by default */
  read?(): SettingChoice;
  show?(value: unknown): void;
  /** The events while the user is changing the control, and after the choice; those of inputs by default */
  moves?: string;
  chosen?: string;
}

/** Turns an element with the class "switch" into a switch for a setting. */
export function bindSwitch(
  element: HTMLElement,
  name: AnySetting,
  { isOn: counts = isOn, label, removes = false, save }: SwitchOptions,
  signal: AbortSignal,
): void {
  installXyselect();
  let shown: number | undefined;
  const done = async (place: number) => {
    shown = place;
    if (!save) {
      void saveSetting(name, removes && !place ? undefined : place);
      return;
    }
    try {
      await save(place);
    } catch (error) {
      console.warn("A setting could not be changed.", error);
    }
    show(settingValue(name));
  };
  q(element).xyselect({ cols: 2, label, done });
  const show = (value: unknown) => {
    const place = counts(value) ? 1 : 0;
    if (place === shown) return;
    shown = place;
    q(element).xyselect("value", place, true);
  };
  followSetting(name, show, signal);
  // If nothing has been chosen, the value may depend on the encryption.
  onAccountChange("encryption", () => show(settingValue(name)), signal);
}

/**
 * Turns an element of the class "xyselect-line" into the slider of a setting. The page follows every step; only the
 * final value is saved.
 */
export function bindSlider(
  element: HTMLElement,
  name: AnySetting,
  { label, placeOf = Number, places, text, valueAt = Number }: SliderOptions,
  signal: AbortSignal,
): void {
  installXyselect();
  let shown: number | undefined;
  /** The position before the user moved the slider */
  let left: number | undefined;
  q(element).xyselect({
    cols: places,
    label,
    text: text && ((place) => text(Number(valueAt(place)))),
    change(place) {
      shown = place;
      previewSetting(name, valueAt(place));
    },
    commit(place) {
      // Pressing the slider alone changes nothing, because the value may be beyond the end or between two positions.
      if (place === left) endPreview(name);
      else void saveSetting(name, valueAt(place));
      left = place;
    },
  });
  followSetting(
    name,
    (value) => {
      const place = Math.min(Math.max(Math.round(placeOf(value)) || 0, 0), places - 1);
      if (place === shown) return;
      shown = left = place;
      q(element).xyselect("value", place, true);
    },
    signal,
  );
  signal.addEventListener("abort", () => endPreview(name), { once: true });
}

/** Connects any other control that has a single value: an input, a select, a color picker. */
export function bindField(
  element: HTMLElement & { value: string },
  name: AnySetting,
  options: FieldOptions,
  signal: AbortSignal,
): void {
  const { chosen = "change", moves = "input", read = () => element.value } = options;
  const showText = (value: unknown) => {
    element.value = String(value ?? "");
  };
  const { show = showText } = options;
  let held = read();
  element.addEventListener(moves, () => previewSetting(name, read()), { signal });
  element.addEventListener(
    chosen,
    () => {
      const value = read();
      // A control with several values sends its event for each of them.
      if (value === held) endPreview(name);
      else void saveSetting(name, value);
      held = value;
    },
    { signal },
  );
  followSetting(
    name,
    (value) => {
      if (read() === value) return;
      show(value);
      held = read();
    },
    signal,
  );
  signal.addEventListener("abort", () => endPreview(name), { once: true });
}
