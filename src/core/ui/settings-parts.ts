/**
 * What a subsystem adds to the settings: whole pages, and rows in the groups of pages. The settings screen knows no subsystem;
 * it asks each feature for its `settings` when it is first opened, and builds its own pages from the same parts. Texts are
 * given as markers: the screen shows them in the language of its visit. `settings-rows.ts` beside this file makes the lines.
 */

/** What lies under one heading of a page. */
export interface SettingsGroup {
  readonly name: string;
  /** The heading; without it the group has none. */
  readonly label?: string;
}

export interface SettingsPage {
  /** In small letters and capitals as its entry has it: "accountCollection". Ids and classes follow from it. */
  readonly name: string;
  /** Where its entry stands in the list of pages, which `SETTINGS_PAGE_PLACES` has for all of them. */
  readonly place: number;
  readonly label: string;
  /** The lines of its icon, as `makeGlyph` takes them. */
  readonly icon: string;
  /** The groups that rows can join, from top to bottom. They follow what `mount` has added. */
  readonly groups?: readonly SettingsGroup[];
  /** Asked each time the settings open. A page without `mount` is missing, too, while none of its rows is shown. */
  isShown(): boolean;
  /**
   * Called at the first visit of the page, in each screen that is built. What it begins ends with the signal. With every visit,
   * this one included, `body` then gets the event "activated".
   */
  mount?(body: HTMLElement, signal: AbortSignal): unknown;
  /** False keeps the page open. */
  mayLeave?(): boolean | Promise<boolean>;
}

/** One line of a page: its name, its control, and whatever opens below. */
export interface SettingsRow {
  readonly page: string;
  readonly group: string;
  /** Where it stands in its group: rows of several subsystems may share one. */
  readonly place: number;
  /** Asked each time the settings open, and at each visit of the page. */
  isShown(): boolean;
  /** As that of a page. `holder` is empty and has no look of its own: the lines that go into it bring theirs. */
  mount(holder: HTMLElement, signal: AbortSignal): unknown;
  /** False keeps the page open. */
  mayLeave?(): boolean | Promise<boolean>;
}

/** What one feature offers. */
export interface SettingsParts {
  readonly pages?: readonly SettingsPage[];
  readonly rows?: readonly SettingsRow[];
}

/** The order of all pages, whoever brings them. A gap between groups stands before each new ten. */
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
