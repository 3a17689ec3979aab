/** The part of the Themes page on which people edit their schedule. */
import type { ThemeLibraryEntry, ThemePickerTab } from "../library/index.ts";
import type { ThemeScheduleRule } from "./rules.ts";

/** The themes whose names and pictures the rules show. */
export interface ScheduleThemes {
  curated: readonly ThemeLibraryEntry[];
  userSaved: readonly ThemeLibraryEntry[];
}

export interface ThemeScheduleEditorOptions {
  /**
   * The tabs of the picker, with a rule's theme chosen. Loads the library if it isn't there, and rejects with a text for people when
   * it can't be used.
   */
  pickerTabs(chosen: Pick<ThemeScheduleRule, "themeSource" | "themeId">): Promise<ThemePickerTab<ThemeLibraryEntry>[]>;
}

export interface ThemeScheduleEditor {
  /** A group of the settings, with its heading. */
  element: HTMLElement;
  /** Fills in names and pictures: when the library is there, and after each of its changes. Edits stay. */
  showThemes(themes: ScheduleThemes): void;
}
