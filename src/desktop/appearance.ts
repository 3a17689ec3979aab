/** Makes the page's own background match the native effect of its window. */
import {
  APPEARANCE_MODES,
  type DesktopSettings,
  type DesktopWindowAppearance,
  desktopAppearanceSnapshot,
  isOn,
  wholeNumber,
} from "../../shared/desktop/index.ts";
import { clientPlatformSlug } from "../core/preferences/index.ts";
import { getDesktopWindowKind } from "./desktop-bridge.ts";

declare global {
  interface DocumentEventMap {
    /** The window looks otherwise, by a theme or by what somebody has done in another window. */
    "dovenix:desktop-appearance": CustomEvent<{ appearance: DesktopWindowAppearance; settings: DesktopSettings }>;
  }
}

/** Themes and old settings hold these values in other forms too. */
type AppearanceInput = { readonly [Field in keyof DesktopWindowAppearance]?: unknown };

/** On Windows the windowed manager has the system's frame, and behind its page there is nothing but black. */
function canSeeThrough(): boolean {
  return clientPlatformSlug() !== "desktop-windows" || getDesktopWindowKind() !== "windowed";
}

function share(percent: number): string {
  return (percent / 100).toFixed(2);
}

/** Sets the classes and variables of a window's look on the page; without a record the page is solid. */
export function applyDesktopPageAppearance(appearance: AppearanceInput | null): void {
  const { backdropBlurAmount, backgroundImageOpacity, enabled, mode, transparency } = appearance ?? {};
  const isEnabled = isOn(enabled) && canSeeThrough();
  const shownMode = (isEnabled && APPEARANCE_MODES.find((known) => known === mode)) || "solid";
  const shownTransparency = isEnabled ? wholeNumber(transparency, 100, 0) : 0;
  const shownImage = isEnabled ? wholeNumber(backgroundImageOpacity, 100, 100) : 100;

  const { body, documentElement: root } = document;
  for (const { classList } of [root, body]) {
    for (const known of APPEARANCE_MODES) classList.toggle(`desktop-appearance-${known}`, known === shownMode);
  }
  body.style.setProperty("--desktop-backdrop-blur", `${wholeNumber(backdropBlurAmount, 40, 20)}px`);
  body.style.setProperty("--desktop-window-transparency", String(shownTransparency));
  body.style.setProperty("--desktop-background-opacity", share(100 - shownTransparency));
  body.style.setProperty("--desktop-background-image-opacity", share(shownImage));
}

/** Has the page follow a look that wasn't chosen on it: its own background, and the controls that may be there. */
export function followDesktopAppearance(settings: DesktopSettings): void {
  const appearance = desktopAppearanceSnapshot(settings);
  applyDesktopPageAppearance(appearance);
  document.dispatchEvent(new CustomEvent("dovenix:desktop-appearance", { detail: { appearance, settings } }));
}
