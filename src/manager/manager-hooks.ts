/**
 * Subsystems that the manager page opens and that may be missing in it. What is undefined isn't there, and nothing in the page
 * leads to it.
 */
import type { LoadAnswer } from "../../shared/protocol/index.ts";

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

/** The first steps of a new account, around its first look at the lists. */
export interface OnboardingFlow {
  runOpeningSteps(): Promise<void>;
  runClosingSteps(): Promise<void>;
}

export interface Onboarding {
  /** The steps that a new account has before it, if any. */
  begin(answer: LoadAnswer): Promise<OnboardingFlow | undefined>;
  /** Whether it is time to ask again how somebody likes the application. */
  isFeedbackDue(onboard: Record<string, unknown>): boolean;
  askForFeedback(answer: LoadAnswer): Promise<void>;
}

export interface ManagerHooks {
  loadSettingsScreen?(): Promise<SettingsScreen>;
  openNewTab?(): void;
  /** Asks for the code that the sign-in waits for; it goes to this address. Resolves when the account may be loaded. */
  confirmEmail?(email: string): Promise<void>;
  onboarding?: Onboarding;
  /** Prepares the account's theme, lets a new account choose one, and starts the daily schedule. */
  startThemes?(visit: AbortSignal, options: { isFirstRun: boolean }): Promise<void>;
}

export const managerHooks: ManagerHooks = {};
