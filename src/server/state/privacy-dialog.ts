/**
 * Types of the dialog in which users choose what may happen automatically: what our server reads, what pages load, and
 * whose scripts run. It is part of the settings, and also opened by the setup of encryption and the onboarding.
 */
import type { QChain } from "../../core/q/index.ts";

/** The choices in the order in which they are shown and saved */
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
  /**
   * "onboarding" shows the dialog as a step before the application opens. "e2ee" means that the account is about to be
   * encrypted.
   */
  mode?: "settings" | "e2ee" | "onboarding";
  /** The account is encrypted or about to be, so the most private choices are preselected. */
  e2eeEnabled?: boolean;
  /** Override all other initial values if they are 0 or 1 */
  initialSelections?: Partial<Record<PrivacyChoice, unknown>>;
  /** Saves the selections instead of the dialog. It stays open unless this resolves with true. */
  onSave?(selections: PrivacySelections): Promise<boolean>;
  /** Called when the user continues. The dialog stays open if this returns false. */
  onComplete?(selections: PrivacySelections): unknown;
  onCancel?(): unknown;
  /** Adds a button that leads back */
  onBack?(): unknown;
  /** Called for each switch that the user changes */
  onSelectionChange?(choice: PrivacyChoice, value: 0 | 1): unknown;
  /** False if the caller marks the onboarding as done */
  saveOnboarded?: boolean;
  /** The label of the button if this isn't the last step */
  continueLabel?: string | null;
  /** Shows the progress of the onboarding */
  progressElement?: HTMLElement | null;
  /** Whether the dialog is still wanted */
  isCurrent?(): boolean;
}

/** How the dialog was closed. "saved" means that `onSave` has saved the selections. */
export interface PrivacyDialogResult {
  action?: "forward" | "saved" | "back" | "cancel";
}

export interface PrivacyDialog {
  /** The current positions of the switches */
  readonly selections: PrivacySelections;
  /** The outermost element while the dialog is open. The onboarding adds its header there. */
  readonly template: QChain;
  open(options?: PrivacyDialogOptions): Promise<void>;
  /** Resolves when the dialog is next closed, unless it is closed silently. */
  waitForClose(): Promise<PrivacyDialogResult>;
  close(silently?: boolean, result?: PrivacyDialogResult): void;
}

export const privacyHooks: { loadPrivacyDialog?(): Promise<PrivacyDialog> } = {};
