/** Steps that other subsystems bring. One that isn't there is left out. */

export interface FirstThemeOptions {
  appVersion: string;
  forcePrompt: true;
  closePromptAfterApply: false;
  progressElement: HTMLElement;
  onBack(): unknown;
}

/** How somebody has left the choice of a first theme. */
export interface FirstThemeResult {
  ok: boolean;
  /** "cancelled" when they want to go back, or have left the account. */
  status?: string;
  updateProgress?(label: string, percent: number): unknown;
  closePrompt?(): unknown;
}

export interface OnboardingHooks {
  /** Has somebody choose a first theme. */
  applyFirstRunCuratedThemeIfNeeded?(options: FirstThemeOptions): Promise<FirstThemeResult>;
}

export const onboardingHooks: OnboardingHooks = {};
