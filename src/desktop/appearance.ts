/** Matches the page's background to the native effect of its window. */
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
    /** The look of the window has changed, because of a theme or a change in another window. */
    "dovenix:desktop-appearance": CustomEvent<{ appearance: DesktopWindowAppearance; settings: DesktopSettings }>;
  }
}

/** Themes and old settings may contain these values in other formats. */
type AppearanceInput = { readonly [Field in keyof DesktopWindowAppearance]?: unknown };

/** On Windows, the windowed manager has a system frame, and the area behind its page is always black. */
function canSeeThrough(): boolean {
  return clientPlatformSlug() !== "desktop-windows" || getDesktopWindowKind() !== "windowed";
}

function share(percent: number): string {
  return (percent / 100).toFixed(2);
}

/** Sets the classes and variables for a window's look on the page. Without a record, the page is opaque. */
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

/** Applies a look that wasn't chosen on this page to its background and to any controls for it. */
export function followDesktopAppearance(settings: DesktopSettings): void {
  const appearance = desktopAppearanceSnapshot(settings);
  applyDesktopPageAppearance(appearance);
  document.dispatchEvent(new CustomEvent("dovenix:desktop-appearance", { detail: { appearance, settings } }));
}
