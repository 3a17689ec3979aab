/**
 * What a subsystem can add to the settings: whole pages, and rows in the groups of other pages. The settings screen
 * doesn't know any subsystem. It asks each feature for its `settings` when it is first opened, and builds its own pages
 * from the same parts. Texts are markers, which the screen translates each time it is opened. `settings-rows.ts`
 * creates the lines.
 */

/** The lines below one heading of a page */
export interface SettingsGroup {
  readonly name: string;
  /** The heading. If omitted, the group has none. */
  readonly label?: string;
}

export interface SettingsPage {
  /** In camel case: "accountCollection". Ids and classes are derived from it. */
  readonly name: SettingsPageName;
  /** The position of its entry in the list of pages. `SETTINGS_PAGE_PLACES` contains all of them. */
  readonly place: number;
  readonly label: string;
  /** The path of its icon, for `makeGlyph` */
  readonly icon: string;
  /** The groups to which rows can be added, from top to bottom. They follow the content that `mount` adds. */
  readonly groups?: readonly SettingsGroup[];
  /** Called each time the settings open. A page without `mount` is also hidden if none of its rows is shown. */
  isShown(): boolean;
  /**
   * Called at the first visit of the page. The signal ends everything it starts. At each visit, including this one,
   * `body` receives the event "activated".
   */
  mount?(body: HTMLElement, signal: AbortSignal): unknown;
  /** Returns false to keep the page open. */
  mayLeave?(): boolean | Promise<boolean>;
}

/** One line of a page: its name, its control, and whatever opens below it */
export interface SettingsRow {
  readonly page: SettingsPageName;
  /** The name of one of the page's `groups` */
  readonly group: string;
  /** The position in its group. Several subsystems can add rows to the same group. */
  readonly place: number;
  /** Called each time the settings open, and at each visit of the page. */
  isShown(): boolean;
  /** Like `mount` of a page. `holder` is empty and has no styles; the lines added to it have their own. */
  mount(holder: HTMLElement, signal: AbortSignal): unknown;
  /** Returns false to keep the page open. */
  mayLeave?(): boolean | Promise<boolean>;
}

/** What a feature adds to the settings */
export interface SettingsParts {
  readonly pages?: readonly SettingsPage[];
  readonly rows?: readonly SettingsRow[];
}

/** The order of all settings pages, wherever they come from. A group of pages starts with each new ten. */
export const SETTINGS_PAGE_PLACES = {
  extension: 10,
  desktop: 11,
  account: 20,
  security: 21,
  import: 22,
  config: 30,
  mobile: 31,
  theme: 32,
  themes: 33,
  collection: 40,
  branding: 41,
  kiosk: 42,
  publicOptions: 43,
  accountCollection: 50,
  ways: 51,
  navigation: 52,
  log: 60,
  contact: 61,
} as const;
export type SettingsPageName = keyof typeof SETTINGS_PAGE_PLACES;
