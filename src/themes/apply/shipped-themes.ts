/** What the first theme and a missing one need of the library: the themes that come with the application, and the choice among them. */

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

/** How somebody has left the choice. `close` and `updateProgress` belong to the overlay that stays after a choice. */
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

/** The library is loaded only when a theme is looked for. While it isn't there, nobody is asked and nothing is replaced. */
export const themeHooks: { loadLibrary?(): Promise<ThemeLibrary> } = {};

/** The first theme of a list that one of these ids names, or else its very first one. */
export function preferredTheme({ themes }: ShippedThemes, ...ids: string[]): ShippedTheme | undefined {
  return ids.map((id) => themes.find((theme) => theme.id === id)).find(Boolean) ?? themes[0];
}
