/**
 * Applies the look that its owner has chosen to a public collection. The visitor's preferences on this device override
 * it.
 */
import { isYes } from "../../../shared/protocol/index.ts";
import { applyMotionPreference, showBrightness } from "../../core/preferences/index.ts";
import {
  applyBackgroundBlur,
  clearBackgroundImage,
  setBackgroundImage,
  setListBrightness,
  setPictureBrightness,
  showBlendMode,
  showListColors,
  storedBackgroundImage,
} from "../../lists/index.ts";
import { account } from "../../server/state/index.ts";
import { readIntSetting, readPercentOr100 } from "./setting-values.ts";

const MAX_BRIGHTNESS = 200;
const MAX_BLUR = 49;
const CORNERS = { standard: 4, most: 30 };

/** Applies the current display settings. Repeated calls do no harm. */
export function applyPublicDisplaySettings(): void {
  const { display } = account.settings;
  const isHidden = (key: string) => String(display[key] ?? 1) === "0";
  const { classList } = document.body;
  classList.toggle("public-hide-account-box", isHidden("showAccountBox"));
  classList.toggle("public-hide-account-headline", isHidden("showAccountHeadline"));
  classList.toggle("backgroundMotion", Number(display["backgroundMotion"]) === 1);

  const ownBrightness = isYes(account.web_feed_admin) ? null : account.viewer_brightness_preference;
  showBrightness(ownBrightness ?? display["brightness"]);
  applyMotionPreference(account.viewer_motion_preference);
  const radius = readIntSetting(display["cornerRadius"], CORNERS.standard, 0, CORNERS.most);
  document.documentElement.style.setProperty("--sheet-radius", `${radius}px`);

  showListColors(display, readPercentOr100(display["stackBackgroundOpacity"], 100));
  showBlendMode(display["mixBlendMode"]);
  setListBrightness(readPercentOr100(display["stackBrightness"], MAX_BRIGHTNESS));
  setPictureBrightness(readPercentOr100(display["backgroundBrightness"], MAX_BRIGHTNESS));
  applyBackgroundBlur(readIntSetting(display["backgroundBlur"], 0, 0, MAX_BLUR));
  const image = storedBackgroundImage();
  if (image) setBackgroundImage(image);
  else clearBackgroundImage();
}

/** Removes everything from the page that only public collections have. */
export function releasePublicDisplay(): void {
  for (const name of ["--sheet-radius", "--kiosk-dim"]) document.documentElement.style.removeProperty(name);
}
