/**
 * Gives the manager page the look that its account has chosen: light or dark, the picture behind the lists, and the lists'
 * colours. The settings screen calls the same operations after a change.
 */
import type { SettingName } from "../../../shared/protocol/index.ts";
import {
  applyMotionPreference,
  applyReducedMotionExtension,
  keepAccountBrightness,
  showBrightness,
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

/** The small version shows for a moment only, and would look coarse. */
const PREVIEW_BLUR = "12px";

/** Applies the account's display settings. `done` is called when its picture is on screen, has failed, or isn't there. */
export function applyAccountDisplaySettings(done?: BackgroundDone): void {
  // Whoever has chosen nothing may have no such group.
  account.settings.display ??= {};
  const { backgroundBrightness, backgroundMotion, brightness, motionPreference } = account.settings.display;
  showPageTitle(account.name);
  showBrightness(brightness);
  keepAccountBrightness(brightness);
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

/** Applies what belongs to the lists, and the blur behind them. */
export function setStackFilters(): void {
  const { backgroundBlur, mixBlendMode, stackBrightness } = account.settings.display;
  showBlendMode(mixBlendMode);
  setListBrightness(percentFrom(stackBrightness));
  applyBackgroundBlur(backgroundBlur);
  applyStackColorSettings();
}

export function applyStackColorSettings(): void {
  clearTimeout(colorRest);
  const { display } = account.settings;
  showListColors(display, clampStackPercent(display["stackBackgroundOpacity"]));
}

/** So long a hand rests that has a colour, in milliseconds. */
const COLOR_REST = 1000;
let colorRest: ReturnType<typeof setTimeout> | undefined;

/** Has the lists follow a colour that is still being picked; the whole page takes it over when the hand rests. */
function followColor(): void {
  const { display } = account.settings;
  previewListColors(display, clampStackPercent(display["stackBackgroundOpacity"]));
  clearTimeout(colorRest);
  colorRest = setTimeout(applyStackColorSettings, COLOR_REST);
}

/** Names the browser's tab after whose lists it shows; without a name, after ourselves. */
export function showPageTitle(name?: string): void {
  document.title = name ? `${name} – Dovenix` : "Dovenix";
}

/** In pixels. The picture grows by twice as much, so that its soft edge stays outside. */
export function applyBackgroundBlur(value: unknown): void {
  const pixels = Math.max(Number.parseInt(String(value), 10) || 0, 0);
  if (pixels) setFilterRule("#background", "blur", `${pixels}px`);
  else clearFilterRules("#background", "blur");
  // On the layers themselves: the document's own properties reach every element, and make each think again.
  for (const layer of document.querySelectorAll<HTMLElement>("#background, #backgroundPreload")) {
    layer.style.setProperty("--background-bleed", pixels ? `${2 * pixels}px` : "");
  }
}

/** In percent; 100 is the picture as it is. */
export function setPictureBrightness(percent: number): void {
  setFilterRule("#backgroundPreload", "blur", PREVIEW_BLUR);
  for (const selector of ["#background", "#backgroundPreload"]) setBrightness(selector, percent);
}

/** In percent. */
export function setListBrightness(percent: number): void {
  setBrightness(".menuList", percent);
}

/** How many places the sliders for a brightness have. The first half leads to 100 % in steps of 2, the other on in steps of 4. */
export const BRIGHTNESS_PLACES = 100;
const HALF = BRIGHTNESS_PLACES / 2;

/** The brightness, in percent, that a place of its slider stands for. */
export function sliderToPercent(place: number): number {
  return place < HALF ? 2 * place : 100 + 4 * (place - HALF);
}

/** The place of a stored brightness. What lies beyond the slider's end stands at its end. */
export function percentToSlider(value: unknown): number {
  const percent = percentFrom(value);
  return Math.min(Math.round(percent <= 100 ? percent / 2 : HALF + (percent - 100) / 4), BRIGHTNESS_PLACES - 1);
}

function setBrightness(selector: string, percent: number): void {
  // A filter that changes nothing still costs a layer for each list.
  if (percent === 100) clearFilterRules(selector, "brightness");
  else setFilterRule(selector, "brightness", `${percent}%`);
}

/** A stored brightness from 0 to 300; 100 for what is none. */
function percentFrom(value: unknown): number {
  const percent = Number.parseInt(String(value), 10);
  return Number.isNaN(percent) ? 100 : Math.min(Math.max(percent, 0), 300);
}

/** Mixes the lists with the picture behind them, while there is one. Only the modes that the settings offer are known. */
function showBlendMode(mode: unknown): void {
  const known = account.blendModes.flat().find((each) => each === mode);
  // The strip as a whole: nothing within it can mix with what lies behind it.
  const strip = document.querySelector<HTMLElement>("#menuStack");
  strip?.style.setProperty("--list-mix", known ?? "");
}

/** Takes the look of an account off the page. */
function release(): void {
  showPageTitle();
  showBrightness("");
  applyReducedMotionExtension(false);
  showBlendMode("");
  releaseFilterRules();
  clearTimeout(colorRest);
  releaseListColors();
  applyBackgroundBlur(0);
  releaseBackgroundImage();
}

function showStoredPicture(): void {
  const image = storedBackgroundImage();
  if (image) setBackgroundImage(image);
  else clearBackgroundImage();
}

/** In milliseconds. */
const SWITCH_TIME = 1000;

/** What of the look changes with a setting alone. */
const FOLLOWED: Partial<Record<SettingName, (value: unknown) => unknown>> = {
  brightness(value) {
    showBrightness(value);
    keepAccountBrightness(value);
    // Every element is styled and painted anew. Both in one task would halt a page with many lists for longer: this styles them.
    getComputedStyle(document.body).getPropertyValue("color");
  },
  motionPreference: applyMotionPreference,
  // The switch that was turned still slides.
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

/** Has the page follow its account's choices as they are made, here or elsewhere, and takes the look off with the account. */
export function installLook(): void {
  account.setUnloading(release);
  const forever = new AbortController().signal;
  for (const [name, show] of Object.entries(FOLLOWED)) {
    const follow = (value: unknown) => {
      // Public collections have a look of their own, and before a load there is none.
      if (account.settings?.display && !isPublicPage()) show(value);
    };
    followSetting(name as SettingName, follow, forever);
  }
}
