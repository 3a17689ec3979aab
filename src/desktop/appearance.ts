/** Makes the page's own background match the native effect of its window. */
import { APPEARANCE_MODES, type DesktopWindowAppearance } from "./records.ts";

/** Themes and old settings hold these values in other forms too. */
type AppearanceInput = { readonly [Field in keyof DesktopWindowAppearance]?: unknown };

const ON: readonly unknown[] = [true, 1, "1", "true"];

function whole(value: unknown, fallback: number, highest: number): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? fallback : Math.min(Math.max(number, 0), highest);
}

function share(percent: number): string {
  return (percent / 100).toFixed(2);
}

/** Sets the classes and variables of a window's look on the page; without a record the page is solid. */
export function applyDesktopPageAppearance(appearance: AppearanceInput | null): void {
  const { backdropBlurAmount, backgroundImageOpacity, enabled, mode, transparency } = appearance ?? {};
  const isEnabled = ON.includes(enabled);
  const shownMode = (isEnabled && APPEARANCE_MODES.find((known) => known === mode)) || "solid";
  const shownTransparency = isEnabled ? whole(transparency, 0, 100) : 0;
  const shownImage = isEnabled ? whole(backgroundImageOpacity, 100, 100) : 100;

  const { body, documentElement: root } = document;
  for (const { classList } of [root, body]) {
    for (const known of APPEARANCE_MODES) classList.toggle(`desktop-appearance-${known}`, known === shownMode);
  }
  root.style.setProperty("--desktop-backdrop-blur", `${whole(backdropBlurAmount, 20, 40)}px`);
  root.style.setProperty("--desktop-window-transparency", String(shownTransparency));
  root.style.setProperty("--desktop-background-opacity", share(100 - shownTransparency));
  root.style.setProperty("--desktop-background-image-opacity", share(shownImage));
}
