/**
 * Applies the look that the account has chosen to the manager page: light or dark, the picture behind the lists, and
 * the colors of the lists. The settings use the same functions after a change.
 */
import type { SettingName } from "../../../shared/protocol/index.ts";
import {
  applyMotionPreference,
  applyReducedMotionExtension,
  showBrightness,
  storeAccountBrightness,
} from "../../core/preferences/index.ts";
import { account, followSetting, isOn, isPublicPage } from "../../server/state/index.ts";
import type { BackgroundDone } from "./background-image-loader.ts";
import {
  clearBackgroundImage,
  releaseBackgroundImage,
  setBackgroundImage,
  setBackgroundMotion,
  storedBackgroundImage,
} from "./background-picture.ts";
import { clearFilterRules, releaseFilterRules, setFilterRule } from "./filter-rules.ts";
import { clampStackPercent, previewListColors, releaseListColors, showListColors } from "./list-colors.ts";

/** The small version is only shown briefly, and would look pixelated without a blur. */
const PREVIEW_BLUR = "12px";

/**
 * Applies the account's display settings. `done` is called when its picture is on screen, has failed to load, or
 * doesn't exist.
 */
export function applyAccountDisplaySettings(done?: BackgroundDone): void {
  // The group is missing if nothing has been chosen yet.
  account.settings.display ??= {};
  const { backgroundBrightness, backgroundMotion, brightness, motionPreference } = account.settings.display;
  showPageTitle(account.name);
  showBrightness(brightness);
  storeAccountBrightness(brightness);
  applyMotionPreference(motionPreference);
  applyReducedMotionExtension(isOn(account.settings.extension?.["reducedMotion"]));
  setBackgroundMotion(backgroundMotion);
  setPictureBrightness(percentFrom(backgroundBrightness));
  setStackFilters();
  const image = storedBackgroundImage();
  if (image) setBackgroundImage(image, done);
  else {
    clearBackgroundImage();
    done?.(true);
  }
}

/** Applies the filters of the lists, and the blur of the picture behind them. */
export function setStackFilters(): void {
  const { backgroundBlur, mixBlendMode, stackBrightness } = account.settings.display;
  showBlendMode(mixBlendMode);
  setListBrightness(percentFrom(stackBrightness));
  applyBackgroundBlur(backgroundBlur);
  applyStackColorSettings();
}

export function applyStackColorSettings(): void {
  clearTimeout(colorTimer);
  const { display } = account.settings;
  showListColors(display, clampStackPercent(display["stackBackgroundOpacity"]));
}

/** After this long without a change, a color is applied to the whole page, in milliseconds. */
const COLOR_DELAY = 1000;
let colorTimer: ReturnType<typeof setTimeout> | undefined;

/** Applies a color to the lists while it is being picked, and to the whole page after a pause. */
function followColor(): void {
  const { display } = account.settings;
  previewListColors(display, clampStackPercent(display["stackBackgroundOpacity"]));
  clearTimeout(colorTimer);
  colorTimer = setTimeout(applyStackColorSettings, COLOR_DELAY);
}

/** Shows the name of the lists' owner in the title of the browser tab, or only "Dovenix" without a name. */
export function showPageTitle(name?: string): void {
  document.title = name ? `${name} – Dovenix` : "Dovenix";
}

/** In pixels. The picture is enlarged by twice as much, so that its blurred edge stays outside of the window. */
export function applyBackgroundBlur(value: unknown): void {
  const pixels = Math.max(Number.parseInt(String(value), 10) || 0, 0);
  if (pixels) setFilterRule("#background", "blur", `${pixels}px`);
  else clearFilterRules("#background", "blur");
  // Set this on the layers themselves: a property of the document is inherited by every element, and all styles would
  // be recalculated.
  for (const layer of document.querySelectorAll<HTMLElement>("#background, #backgroundPreload")) {
    layer.style.setProperty("--background-bleed", pixels ? `${2 * pixels}px` : "");
  }
}

/** In percent; 100 leaves the picture unchanged. */
export function setPictureBrightness(percent: number): void {
  setFilterRule("#backgroundPreload", "blur", PREVIEW_BLUR);
  for (const selector of ["#background", "#backgroundPreload"]) setBrightness(selector, percent);
}

/** In percent */
export function setListBrightness(percent: number): void {
  setBrightness(".menuList", percent);
}

/**
 * Number of positions of the sliders for brightness. The first half covers up to 100 % in steps of 2, the second half
 * the rest in steps of 4.
 */
export const BRIGHTNESS_PLACES = 100;
const HALF = BRIGHTNESS_PLACES / 2;

/** Converts the position of a slider to a brightness in percent. */
export function sliderToPercent(place: number): number {
  return place < HALF ? 2 * place : 100 + 4 * (place - HALF);
}

/** Converts a brightness to the position of its slider. Values beyond the end are shown at the end. */
export function percentToSlider(value: unknown): number {
  const percent = percentFrom(value);
  return Math.min(Math.round(percent <= 100 ? percent / 2 : HALF + (percent - 100) / 4), BRIGHTNESS_PLACES - 1);
}

function setBrightness(selector: string, percent: number): void {
  // Even a filter without an effect costs a compositing layer for each list.
  if (percent === 100) clearFilterRules(selector, "brightness");
  else setFilterRule(selector, "brightness", `${percent}%`);
}

/** Returns a stored brightness from 0 to 300, 100 if it is invalid. */
function percentFrom(value: unknown): number {
  const percent = Number.parseInt(String(value), 10);
  return Number.isNaN(percent) ? 100 : Math.min(Math.max(percent, 0), 300);
}

/** Blends the lists with the picture behind them, if there is one. Only accepts modes that the settings offer. */
export function showBlendMode(mode: unknown): void {
  const known = account.blendModes.flat().find((each) => each === mode);
  // Blend the strip as a whole, because elements inside it can't blend with the background.
  const strip = document.querySelector<HTMLElement>("#menuStack");
  strip?.style.setProperty("--list-mix", known ?? "");
}

/** Removes the look of an account from the page. */
function release(): void {
  showPageTitle();
  showBrightness("");
  applyReducedMotionExtension(false);
  showBlendMode("");
  releaseFilterRules();
  clearTimeout(colorTimer);
  releaseListColors();
  applyBackgroundBlur(0);
  releaseBackgroundImage();
}

function showStoredPicture(): void {
  const image = storedBackgroundImage();
  if (image) setBackgroundImage(image);
  else clearBackgroundImage();
}

/** In milliseconds */
const SWITCH_TIME = 1000;

/** Parts of the look that depend on a single setting */
const FOLLOWED: Partial<Record<SettingName, (value: unknown) => unknown>> = {
  brightness(value) {
    showBrightness(value);
    storeAccountBrightness(value);
    // This computes the styles of all elements now, and leaves painting to the next task. Both together would block a
    // page with many lists for too long.
    getComputedStyle(document.body).getPropertyValue("color");
  },
  motionPreference: applyMotionPreference,
  // The switch that turned this on still finishes its animation.
  reducedMotion: (value) => applyReducedMotionExtension(isOn(value), SWITCH_TIME),
  "background-image": showStoredPicture,
  backgroundMotion: setBackgroundMotion,
  backgroundBrightness: (value) => setPictureBrightness(percentFrom(value)),
  backgroundBlur: applyBackgroundBlur,
  stackBrightness: (value) => setListBrightness(percentFrom(value)),
  mixBlendMode: showBlendMode,
  stackBackgroundEnabled: applyStackColorSettings,
  stackBackgroundColor: followColor,
  stackBackgroundOpacity: followColor,
  stackTextEnabled: applyStackColorSettings,
  stackTextColor: followColor,
  backgroundTextEnabled: applyStackColorSettings,
  backgroundTextColor: followColor,
};

/** Applies the account's settings to the page, and removes the look when the account is closed. */
export function installLook(): void {
  account.setUnloading(release);
  const forever = new AbortController().signal;
  for (const [name, show] of Object.entries(FOLLOWED)) {
    const follow = (value: unknown) => {
      // Public collections have their own look, and without a loaded account there is none.
      if (account.settings?.display && !isPublicPage()) show(value);
    };
    followSetting(name as SettingName, follow, forever);
  }
}
