/** Steps that other subsystems bring. One that isn't there is left out. */

export type EncryptionChoice = "standard" | "e2ee";

export interface EncryptionStepOptions {
  /** Told whether the account is encrypted. With false the dialog stays. */
  onComplete(isEncrypted: boolean): Promise<boolean>;
  onBack(): unknown;
  /** Told of each choice that somebody makes. */
  onChoiceChange(choice: EncryptionChoice): unknown;
  initialChoice: EncryptionChoice | undefined;
  e2eeEnabled: boolean;
  progressElement: null;
  /** The choice is made: the dialog only leads through password and key, once `startEncryptionSetup` is called. */
  presetOnly: boolean;
  isCurrent(): boolean;
}

/** The dialog in which people choose whether their account is encrypted. */
export interface EncryptionStep {
  /** The password or the key is being asked for, or the account is converted. */
  readonly encryptionActive: boolean;
  open(options: EncryptionStepOptions): Promise<void>;
  startEncryptionSetup(): Promise<void>;
  /** Resolves when the dialog closes next. */
  waitForClose(): Promise<unknown>;
  close(silently?: boolean): void;
}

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
  loadEncryptionChoice?(): Promise<EncryptionStep>;
  /** Has somebody choose a first theme. */
  applyFirstRunCuratedThemeIfNeeded?(options: FirstThemeOptions): Promise<FirstThemeResult>;
}

export const onboardingHooks: OnboardingHooks = {};
