/** What the theme picker is asked to show, and what it answers. */

/** What the picker reads of a theme. */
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
  /** Shown where there are no tabs; so are the next two. */
  themes?: readonly (Theme | null | undefined)[];
  selectedThemeId?: string;
  /** What Skip and Close answer with, whatever is selected. */
  defaultTheme?: Theme | null;
  tabs?: readonly (ThemePickerTab<Theme> | null | undefined)[];
  activeTabId?: string;
  headline?: string;
  copy?: string;
  emptyText?: string;
  /** For those who listen. */
  tabsLabel?: string;
  /** Shown under the heading. */
  progressElement?: HTMLElement;
  /** So many themes are shown at most. */
  maxThemes?: number;
  /** Offers to have no theme. */
  clearLabel?: string;
  /** Offers a way back. The picker closes when it is done. */
  onBack?(): unknown;
  backLabel?: string;
  secondaryAction?: "none" | "close" | "skip";
  secondaryLabel?: string;
  applyLabel?: string;
  /** False closes the picker with the choice. Otherwise it then shows how far the change is, until the caller closes it. */
  showApplyingState?: boolean;
  /** Called after each drawing, for controls that want more of the page. */
  focusEnhancer?(picker: HTMLElement): void;
  applyingHeadline?: string;
  applyingCopy?: string;
}

/** The overlay that shows how far a change of the look is. */
export interface ThemeProgress {
  close(): void;
  updateProgress(label: string, percent: number): void;
}

/** One way in which people leave the picker. `close` and `updateProgress` come with a choice. */
export interface ThemePickerResult<Theme extends PickableTheme = PickableTheme> extends Partial<ThemeProgress> {
  /** False for a choice. */
  skip?: boolean;
  closed?: true;
  clear?: true;
  back?: true;
  theme?: Theme | null;
  tabId?: string;
}
