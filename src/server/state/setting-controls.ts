/**
 * Binds the controls of all subsystems to settings, in both directions: the page follows the hand, and the control follows the
 * setting, whoever changes it. A control is only set where it shows something else.
 */
import { q } from "../../core/q/index.ts";
import { installXyselect } from "../../core/ui/index.ts";
import { onAccountChange } from "./account-changes.ts";
import { isOn } from "./open-account.ts";
import { endPreview, previewSetting, type SettingChoice, saveSetting } from "./setting-saver.ts";
import { type AnySetting, followSetting, settingValue } from "./setting-values.ts";

export interface SwitchOptions {
  /** The name for screen readers, where the markup gives none. */
  label?: string;
  /** Whether a value counts as on, where that isn't said by the value alone. */
  isOn?(value: unknown): boolean;
  /** Off takes the choice back in place of storing it. */
  removes?: boolean;
  /** Does what a choice means, where that is more than storing it. Afterwards the switch shows what holds. */
  save?(place: number): Promise<unknown>;
}

export interface SliderOptions {
  /** How many places it has. */
  places: number;
  label?: string;
  /** What is shown and said of a value; its number unless given. */
  text?(value: number): string;
  /** Where a value stands, and what a place means: the same number unless given. Both ends take in what lies beyond. */
  placeOf?(value: unknown): number;
  valueAt?(place: number): SettingChoice;
}

export interface FieldOptions {
  /** What the control holds, and how it shows a value: its `value` as text unless given. */
  read?(): SettingChoice;
  show?(value: unknown): void;
  /** Its events while the hand still moves, and when the choice is made: those of inputs unless given. */
  moves?: string;
  chosen?: string;
}

/** Makes an element of the class "switch" the switch of a setting. */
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
      console.warn("A choice wasn't taken.", error);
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
  // Where nobody has chosen, it may decide.
  onAccountChange("encryption", () => show(settingValue(name)), signal);
}

/** Makes an element of the class "xyselect-line" the slider of a setting. The page follows each step; its end is saved. */
export function bindSlider(
  element: HTMLElement,
  name: AnySetting,
  { label, placeOf = Number, places, text, valueAt = Number }: SliderOptions,
  signal: AbortSignal,
): void {
  installXyselect();
  let shown: number | undefined;
  /** Where it was before somebody took it. */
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
      // A press alone changes nothing: the value may lie beyond the end, or between two places.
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

/** Binds any other control that holds one value: an input, a select, a colour picker. */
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
      // A control with several values tells of each choice among them.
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
