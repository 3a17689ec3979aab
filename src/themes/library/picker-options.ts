/** The options of the theme picker, and its result */

/** The properties of a theme that the picker uses */
export interface PickableTheme {
  id: string;
  name: string;
  description?: string;
  source?: string;
  previewDataUrl?: string;
  previewPath?: string;
}

export interface ThemePickerTab<Theme extends PickableTheme = PickableTheme> {
  id: string;
  label?: string;
  themes?: readonly (Theme | null | undefined)[];
  selectedThemeId?: string;
  defaultTheme?: Theme | null;
  copy?: string;
  emptyText?: string;
}

export interface ThemePickerOptions<Theme extends PickableTheme = PickableTheme> {
  /** Used if there are no tabs, like the next two. */
  themes?: readonly (Theme | null | undefined)[];
  selectedThemeId?: string;
  /** The result of Skip and Close, whatever is selected */
  defaultTheme?: Theme | null;
  tabs?: readonly (ThemePickerTab<Theme> | null | undefined)[];
  activeTabId?: string;
  headline?: string;
  copy?: string;
  emptyText?: string;
  /** The label of the tabs for screen readers */
  tabsLabel?: string;
  /** Shown below the heading */
  progressElement?: HTMLElement;
  /** The maximum number of themes to show */
  maxThemes?: number;
  /** The label of a button for using no theme */
  clearLabel?: string;
  /** Adds a back button. The picker closes when the callback has finished. */
  onBack?(): unknown;
  backLabel?: string;
  secondaryAction?: "none" | "close" | "skip";
  secondaryLabel?: string;
  applyLabel?: string;
  /**
   * If false, the picker closes after a choice. Otherwise it shows the progress of the change until the caller closes
   * it.
   */
  showApplyingState?: boolean;
  /** Called after each rendering, for controls that need further setup. */
  focusEnhancer?(picker: HTMLElement): void;
  applyingHeadline?: string;
  applyingCopy?: string;
}

/** The overlay with the progress of a change of the look */
export interface ThemeProgress {
  close(): void;
  updateProgress(label: string, percent: number): void;
}

/** How the user has closed the picker. `close` and `updateProgress` are only set after a choice. */
export interface ThemePickerResult<Theme extends PickableTheme = PickableTheme> extends Partial<ThemeProgress> {
  /** False if the user has chosen a theme */
  skip?: boolean;
  closed?: true;
  clear?: true;
  back?: true;
  theme?: Theme | null;
  tabId?: string;
}
