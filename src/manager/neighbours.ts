/**
 * What the manager page asks of subsystems that it can do without. What is undefined here isn't there, and nothing in the
 * page leads to it; everything else answers as if its subsystem had nothing to say. A subsystem puts its own operations in
 * place before the page begins. What it starts with a `visit` ends with that signal, when the page or its account is left.
 */
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** The settings, over the page. */
export interface SettingsScreen {
  /** The screen's element; it goes with the page that it was built in. */
  readonly element?: HTMLElement;
  load(options: { isCurrent(): boolean }): Promise<void>;
  /** `byKeyboard`: its first control takes the focus. */
  open(byKeyboard: boolean): void;
  close(byKeyboard: boolean): void;
  /** Goes on to the import of bookmarks. */
  openImport(): void;
}

/** Adds a bookmark with a form of its own. */
export interface AddHelper {
  open(options?: { initialDraft?: { url: string; parentId: number } }): Promise<void>;
}

/** How somebody has answered when asked for a key: without it, the page leaves for the route. */
export type UnlockResult = { unlocked: true } | { unlocked: false; route?: string };

/** The first steps of a new account, around its first look at the lists. */
export interface OnboardingFlow {
  runOpeningSteps(): Promise<void>;
  runClosingSteps(): Promise<void>;
}

export const neighbours = {
  /** Both have their place in the order of the page's start. */
  installKeyboardNavigation(_visit: AbortSignal): void {},
  installShareBox(_visit: AbortSignal): void {},

  loadSettingsScreen: undefined as (() => Promise<SettingsScreen>) | undefined,
  loadAddHelper: undefined as (() => Promise<AddHelper>) | undefined,
  openNewTab: undefined as (() => void) | undefined,

  encryption: {
    /** Whether the account is on its way to or from encryption. */
    isProcessing(_answer: LoadAnswer): boolean {
      return false;
    },
    /** Whether this device has the key that proves the check. */
    async hasKey(_keyCheck: string): Promise<boolean> {
      return true;
    },
    /** Asks for a key: the account's own, or the one that some items are still sealed with. */
    async unlock(_answer: LoadAnswer, _which: "current" | "previous"): Promise<UnlockResult> {
      return { unlocked: true };
    },
    /** Puts away what this device keeps of the account. When it fails, nobody is logged out. */
    async signOut(_accountHash: string): Promise<void> {},
  },
  onboarding: {
    /** Has the address of the account confirmed. Resolves when the dialog closes. */
    async confirmEmail(_email: string): Promise<void> {},
    /** The steps that a new account has before it, if any. */
    async begin(_answer: LoadAnswer): Promise<OnboardingFlow | undefined> {
      return undefined;
    },
    /** Whether it is time to ask again how somebody likes the application. */
    isFeedbackDue(_onboard: Record<string, unknown>): boolean {
      return false;
    },
    async askForFeedback(_answer: LoadAnswer): Promise<void> {},
    /** Offers ways to begin while the account is nearly empty. */
    mountStartingChoices(_visit: AbortSignal, _openImportSettings: (byKeyboard: boolean) => void): void {},
  },
  /** Prepares the account's theme, lets a new account choose one, and starts the daily schedule. */
  async startThemes(_visit: AbortSignal, _options: { isFirstRun: boolean }): Promise<void> {},

  /** Run one after the other when the lists of an own account are there. One that fails keeps none of the others back. */
  afterLists: {
    /** Learns the account's folders, to suggest some of them. */
    async suggestions(_visit: AbortSignal): Promise<void> {},
    async quickBar(_visit: AbortSignal): Promise<void> {},
    async reminders(_visit: AbortSignal): Promise<void> {},
    /** Takes up what was playing. */
    async media(_visit: AbortSignal): Promise<void> {},
    /** Lets rows be dragged, and glide to their new places. */
    async rowMotion(_visit: AbortSignal): Promise<void> {},
    async appStatus(_visit: AbortSignal): Promise<void> {},
  },
};
