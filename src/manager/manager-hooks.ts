/**
 * Subsystems that the manager page opens and that may be missing in it. What is undefined isn't there, and nothing in the page
 * leads to it.
 */
import type { LoadAnswer, NewFeature } from "../../shared/protocol/index.ts";

/** The settings, over the page. */
export interface SettingsScreen {
  /** Builds it, unless it is there already. Null when the account was left meanwhile. */
  load(options: { isCurrent(): boolean }): Promise<HTMLElement | null>;
  /** `fromKeyboard`: people see where the focus is. */
  open(fromKeyboard: boolean): void;
  /** Closes it, unless something in it has to be finished first. */
  leave(fromKeyboard: boolean): Promise<void>;
  /** Goes on to one of its pages. */
  openPage(name: string): Promise<void>;
}

/** The first steps of a new account. */
export interface OnboardingFlow {
  /** Covers the page before its lists are there. */
  runBeforeBookmarks(): Promise<void>;
  /** Leads through the steps. Resolves when they are over. */
  runAfterBookmarks(): Promise<void>;
}

export interface Onboarding {
  /** Whether an account has its first steps before it. Its beginning is enough to know. */
  isNeeded(answer: LoadAnswer): boolean;
  begin(answer: LoadAnswer): Promise<OnboardingFlow>;
  /** Whether it is time to ask again how somebody likes the application. */
  isFeedbackDue(onboard: Record<string, unknown>): boolean;
  askForFeedback(answer: LoadAnswer): Promise<void>;
  /** Tells what is new. */
  showNewFeatures(features: readonly NewFeature[]): Promise<void>;
}

export interface ManagerHooks {
  loadSettingsScreen?(): Promise<SettingsScreen>;
  openNewTab?(): void;
  /**
   * Asks for the code that the sign-in waits for; it goes to this address. Resolves with whether the account may be loaded: false
   * when somebody has left the dialog.
   */
  confirmEmail?(email: string, endpoint: string): Promise<boolean>;
  onboarding?: Onboarding;
  /**
   * Replaces a theme that is gone, lets an account without one choose, and starts the daily schedule. The lists are there by then.
   * Answers whether somebody was asked; without `mayAsk` nobody is.
   */
  startThemes?(visit: AbortSignal, options: { mayAsk: boolean }): Promise<boolean>;
}

export const managerHooks: ManagerHooks = {};
