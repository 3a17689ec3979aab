/**
 * Brightness and motion preferences of this device. They don't belong to an account, because visitors of public
 * collections have none. This module also applies both to the page, wherever the choice comes from.
 */
import { readDeviceChoice, storeDeviceChoice } from "./device-choices.ts";
import { pendingBrightness, readBrightnessPlan } from "./scheduled-brightness.ts";

const BRIGHTNESS_KEY = "dovenix_brightness";
const ACCOUNT_BRIGHTNESS_KEY = "dovenix_account_brightness";
const MOTION_KEY = "dovenix_motion";
/** Stored if the user has explicitly chosen the default brightness. If nothing is stored, there is no choice. */
const DEFAULT_BRIGHTNESS = "default";

export type Brightness = "" | "dim" | "light";

/** 0: like the system, 1: reduced, 2: full */
export type MotionPreference = 0 | 1 | 2;

/** The positions of the settings slider */
const SLIDER_ORDER: readonly MotionPreference[] = [2, 1, 0];

let motion: MotionPreference = 0;
let brightness: Brightness = "";
let awaited: Brightness | null = null;
let systemMotion: MediaQueryList | undefined;
let lessMotion: ReturnType<typeof setTimeout> | undefined;

/** The brightness chosen on this device, "" for the default; null if none has been chosen */
export function readBrightness(): Brightness | null {
  const stored = readDeviceChoice(BRIGHTNESS_KEY);
  return stored === null ? null : normalizeBrightness(stored);
}

export function writeBrightness(value: unknown): Brightness {
  const brightness = normalizeBrightness(value);
  storeDeviceChoice(BRIGHTNESS_KEY, brightness || DEFAULT_BRIGHTNESS);
  return brightness;
}

/** The brightness of the account that was open last. It is applied before the server answers, to avoid a flash. */
export function readAccountBrightness(): Brightness {
  return pendingBrightness(readBrightnessPlan()) ?? normalizeBrightness(readDeviceChoice(ACCOUNT_BRIGHTNESS_KEY));
}

export function storeAccountBrightness(value: unknown): void {
  storeDeviceChoice(ACCOUNT_BRIGHTNESS_KEY, normalizeBrightness(value) || null);
}

/** Makes the page dim or light, or dark, which is the default. */
export function showBrightness(value: unknown): void {
  brightness = normalizeBrightness(value);
  drawBrightness();
}

/** Shows the brightness of a scheduled change that hasn't been made yet, overriding the current one; null ends this. */
export function showPendingBrightness(value: Brightness | null): void {
  awaited = value;
  drawBrightness();
}

function drawBrightness(): void {
  for (const { classList } of [document.documentElement, document.body]) {
    for (const choice of ["dim", "light"]) classList.toggle(choice, choice === (awaited ?? brightness));
  }
}

export function readMotionPreference(): MotionPreference {
  return normalizeMotion(readDeviceChoice(MOTION_KEY));
}

export function writeMotionPreference(value: unknown): MotionPreference {
  const preference = normalizeMotion(value);
  storeDeviceChoice(MOTION_KEY, preference ? String(preference) : null);
  return preference;
}

/** Applies a preference to this page. Views are notified through the classes of the body and an event of the window. */
export function applyMotionPreference(value: unknown): MotionPreference {
  motion = normalizeMotion(value);
  if (!systemMotion) {
    systemMotion = globalThis.matchMedia?.("(prefers-reduced-motion: reduce)");
    systemMotion?.addEventListener("change", () => {
      if (motion === 0) showMotion();
    });
  }
  showMotion();
  return motion;
}

/** The preference for a position of the settings slider */
export function motionPreferenceForSlider(index: number): MotionPreference {
  return SLIDER_ORDER[index] ?? 0;
}

/** The position of a preference in the settings slider */
export function sliderForMotionPreference(value: unknown): number {
  return SLIDER_ORDER.indexOf(normalizeMotion(value));
}

/**
 * Stops all automatic motion, whatever the preference is. `delay` gives running animations time to end, in
 * milliseconds.
 */
export function applyReducedMotionExtension(isOn: boolean, delay = 0): void {
  clearTimeout(lessMotion);
  const show = () => {
    document.body.classList.toggle("reducedMotionExtension", isOn);
    window.dispatchEvent(new Event("dovenix-motion-change"));
  };
  if (isOn && delay) lessMotion = setTimeout(show, delay);
  else show();
}

function showMotion(): void {
  const classes = globalThis.document?.body?.classList;
  if (!classes) return;
  classes.toggle("motionPreferenceSystem", motion === 0);
  classes.toggle("motionPreferenceOff", motion === 1);
  classes.toggle("motionPreferenceOn", motion === 2);
  classes.toggle("reducedMotion", motion === 1 || (motion === 0 && systemMotion?.matches === true));
  window.dispatchEvent(new Event("dovenix-motion-change"));
}

function normalizeBrightness(value: unknown): Brightness {
  return value === "dim" || value === "light" ? value : "";
}

function normalizeMotion(value: unknown): MotionPreference {
  const preference = Number.parseInt(String(value), 10);
  return preference === 1 || preference === 2 ? preference : 0;
}
