/**
 * Functions of subsystems that the manager page uses but can't import. If one is undefined, the page doesn't offer it.
 */
import type { LoadAnswer, NewFeature } from "../../shared/protocol/index.ts";

/** The settings, which are shown above the page */
export interface SettingsScreen {
  /** Builds the settings if necessary. Resolves with null if the account was closed in the meantime. */
  load(options: { isCurrent(): boolean }): Promise<HTMLElement | null>;
  /** `fromKeyboard` shows where the focus is. */
  open(fromKeyboard: boolean): void;
  /** Closes the settings, unless something in them has to be finished first. */
  leave(fromKeyboard: boolean): Promise<void>;
  /** Opens one of the settings' pages. */
  openPage(name: string): Promise<void>;
}

/** The onboarding of a new account */
export interface OnboardingFlow {
  /** Shows the onboarding before the lists are there. */
  runBeforeBookmarks(): Promise<void>;
  /** Runs the remaining steps. Resolves when they are done. */
  runAfterBookmarks(): Promise<void>;
}

export interface Onboarding {
  /** Whether an account needs the onboarding. The beginning of an answer is sufficient for this. */
  isNeeded(answer: LoadAnswer): boolean;
  begin(answer: LoadAnswer): Promise<OnboardingFlow>;
  /** Whether it is time to ask for feedback again */
  isFeedbackDue(onboard: Record<string, unknown>): boolean;
  askForFeedback(answer: LoadAnswer): Promise<void>;
  /** Shows new features. */
  showNewFeatures(features: readonly NewFeature[]): Promise<void>;
}

export interface ManagerHooks {
  loadSettingsScreen?(): Promise<SettingsScreen>;
  openNewTab?(): void;
  /**
   * Asks for the code that a sign-in requires and that is sent to this address. Resolves with whether the account may
   * be loaded: false if the user has closed the dialog.
   */
  confirmEmail?(email: string, endpoint: string): Promise<boolean>;
  onboarding?: Onboarding;
  /**
   * Replaces a missing theme, lets the user of a new account choose one, and starts the schedule. Called when the lists
   * are there. Resolves with whether the user was asked; without `mayAsk`, nobody is.
   */
  startThemes?(visit: AbortSignal, options: { mayAsk: boolean }): Promise<boolean>;
}

export const managerHooks: ManagerHooks = {};
