/** Steps supplied by other subsystems. Missing ones are skipped. */

export interface FirstThemeOptions {
  appVersion: string;
  forcePrompt: true;
  closePromptAfterApply: false;
  progressElement: HTMLElement;
  onBack(): unknown;
}

/** How the user has left the choice of a first theme */
export interface FirstThemeResult {
  ok: boolean;
  /** "cancelled" if the user wants to go back or has closed the account */
  status?: string;
  updateProgress?(label: string, percent: number): unknown;
  closePrompt?(): unknown;
}

export interface OnboardingHooks {
  /** Lets the user choose a first theme. */
  applyFirstRunCuratedThemeIfNeeded?(options: FirstThemeOptions): Promise<FirstThemeResult>;
}

export const onboardingHooks: OnboardingHooks = {};
