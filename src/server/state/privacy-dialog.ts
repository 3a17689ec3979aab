/**
 * The dialog in which people decide what may happen on its own: what our server reads, what pages load, whose scripts run.
 * Setting up encryption and the first steps of an account open it; it lies with the settings, which hand it over.
 */
import type { QChain } from "../../core/q/index.ts";

/** The choices in their order, which is also that of their saves. */
export const PRIVACY_CHOICES = [
  "proxy",
  "mediaEmbed",
  "javascriptBookmarksEnabled",
  "javascriptPublicCollectionBookmarksEnabled",
  "reminders",
] as const;
export type PrivacyChoice = (typeof PRIVACY_CHOICES)[number];
export type PrivacySelections = Record<PrivacyChoice, 0 | 1>;

export interface PrivacyDialogOptions {
  /** "onboarding" is a step on the way into the application; with "e2ee" the account is about to be encrypted. */
  mode?: "settings" | "e2ee" | "onboarding";
  /** The account is encrypted, or about to be: the dialog begins with the private choices. */
  e2eeEnabled?: boolean;
  /** Count before everything else, where they are 0 or 1. */
  initialSelections?: Partial<Record<PrivacyChoice, unknown>>;
  /** Saves the selections in the dialog's place. Unless it answers true, the dialog stays. */
  onSave?(selections: PrivacySelections): Promise<boolean>;
  /** Told when people go on. With false the dialog stays. */
  onComplete?(selections: PrivacySelections): unknown;
  onCancel?(): unknown;
  /** With it a step has a way back. */
  onBack?(): unknown;
  /** Told of each switch that somebody turns. */
  onSelectionChange?(choice: PrivacyChoice, value: 0 | 1): unknown;
  /** False leaves it to the caller to mark the first steps as done. */
  saveOnboarded?: boolean;
  /** What the button of a step says, where it isn't the last one. */
  continueLabel?: string | null;
  /** How far the first steps are. */
  progressElement?: HTMLElement | null;
  /** Whether whoever opens the dialog still wants it. */
  isCurrent?(): boolean;
}

/** How the dialog was left; "saved" where the caller has saved. */
export interface PrivacyDialogResult {
  action?: "forward" | "saved" | "back" | "cancel";
}

export interface PrivacyDialog {
  /** What the switches show. */
  readonly selections: PrivacySelections;
  /** Its outermost element while it is open: a step adds its header there. */
  readonly template: QChain;
  open(options?: PrivacyDialogOptions): Promise<void>;
  /** Resolves when the dialog closes next, unless that happens silently. */
  waitForClose(): Promise<PrivacyDialogResult>;
  close(silently?: boolean, result?: PrivacyDialogResult): void;
}

export const privacyHooks: { loadPrivacyDialog?(): Promise<PrivacyDialog> } = {};
