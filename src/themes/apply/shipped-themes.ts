/**
 * The part of the library needed for the first theme and for replacing a missing one: the built-in themes, and choosing
 * one of them
 */

export interface ShippedTheme {
  id: string;
  name: string;
}

export interface ShippedThemes {
  defaultThemeId: string;
  firstRunThemeId: string;
  themes: readonly ShippedTheme[];
}

export interface FirstThemeChoice {
  themes: readonly ShippedTheme[];
  selectedThemeId: string;
  defaultTheme: ShippedTheme | null;
  headline: string;
  copy: string;
  emptyText: string;
  progressElement?: HTMLElement;
  maxThemes: number;
  onBack?(): unknown;
  backLabel: string;
  secondaryAction: "skip";
  secondaryLabel: string;
  applyLabel: string;
}

/** How the user has closed the picker. `close` and `updateProgress` control the overlay that stays after a choice. */
export interface FirstThemeAnswer {
  back?: boolean;
  skip?: boolean;
  theme?: ShippedTheme | null;
  close?(): void;
  updateProgress?(label: string, percent: number): void;
}

export interface ThemeLibrary {
  loadCuratedThemeManifest(): Promise<ShippedThemes>;
  getCuratedThemeFileUrl(theme: ShippedTheme): string;
  openFirstRunThemePicker(options: FirstThemeChoice): Promise<FirstThemeAnswer>;
}

/** The library is only loaded when a theme is needed. Without it, no questions are asked and nothing is replaced. */
export const themeHooks: { loadLibrary?(): Promise<ThemeLibrary> } = {};

/** The first theme with one of these ids, in the order of the ids; otherwise the first in the list */
export function preferredTheme({ themes }: ShippedThemes, ...ids: string[]): ShippedTheme | undefined {
  return ids.map((id) => themes.find((theme) => theme.id === id)).find(Boolean) ?? themes[0];
}
