/**
 * The onboarding of a new account: the user chooses who may read the bookmarks, whether they are encrypted, what
 * happens automatically, and a first theme. The manager page creates one flow for each account that it loads.
 */
import "./step-shell.css";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { reloadPage } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { loadEncryptionChoice } from "../../encryption/index.ts";
import {
  account,
  isPublicPage,
  isSealedAccount,
  type PrivacyChoice,
  type PrivacyDialog,
  type PrivacySelections,
  privacyHooks,
} from "../../server/state/index.ts";
import { type FirstThemeResult, onboardingHooks } from "./onboarding-hooks.ts";
import { isEncryptionStateSet, needsOnboarding, type OnboardingPreset, onboardingPresetSettings } from "./presets.ts";
import { createOnboardingProgress } from "./progress.ts";
import { applyPrivacySelections, postOnboardingRequest } from "./requests.ts";
import { type SetupChoice, SetupDialog } from "./setup-dialog.ts";
import { turnOffUnusedEncryption } from "./turn-off-encryption.ts";

declare const __APP_VERSION__: string;

type Step = "setup" | "encryption" | "privacy" | "theme" | "done";
/** "told": nothing was saved, and the user has been told why. */
type SaveResult = boolean | "told";

const SHELL = "dovenix-onboarding-step-shell";
const FLOW = "dovenix-onboarding-step-flow";

const NOT_SAVED = "[[Unable to save onboarding progress. Please try again. =onp003]]";

/** The flow that is currently shown */
let activeOnboardingFlow: OnboardingStepFlow | undefined;
let followsAccount = false;

export class OnboardingStepFlow {
  strCurrentStep: Step = "setup";
  /** The steps that were shown, because an early choice may make later ones unnecessary */
  readonly #passed = new Set<Step>(["setup"]);
  /** Whether the onboarding isn't finished yet */
  boolActive: boolean;
  readonly #answer: LoadAnswer;
  readonly #hash: string;
  #preset: OnboardingPreset | undefined;
  #lastChoice: SetupChoice | undefined;
  /** A choice is being saved, so the check for completion in other windows has to wait. */
  #isBusy = false;
  #hasPendingCheck = false;
  #check: Promise<boolean | undefined> | undefined;
  #setup: SetupDialog | undefined;
  #encryption: Awaited<ReturnType<typeof loadEncryptionChoice>> | undefined;
  #privacy: PrivacyDialog | undefined;
  /** The switches of the privacy step, so that they are restored when the user returns to it */
  #draft: PrivacySelections | undefined;
  #isDoneElsewhere = false;
  readonly #stopped = new AbortController();

  constructor(answer: LoadAnswer) {
    this.#answer = answer;
    this.#hash = answer.hash;
    this.boolActive = needsOnboarding(answer);
    if (!followsAccount) account.setUnloading(() => activeOnboardingFlow?.stop());
    followsAccount = true;
  }

  /** Whether this account is still open. Check this after every `await`. */
  readonly isCurrent = (): boolean =>
    !this.#stopped.signal.aborted && !account.unloading && account.hash === this.#hash;

  /** Covers the page, so that no list is shown before the account has been set up. */
  async runBeforeBookmarks(): Promise<void> {
    if (this.boolActive && this.isCurrent()) this.#takePage();
  }

  /** Shows the steps. Resolves when they are finished, or the account is closed. */
  async runAfterBookmarks(): Promise<void> {
    if (!this.boolActive || !this.isCurrent()) return;
    this.#takePage();
    const { signal } = this.#stopped;
    const check = () => void (document.hidden || this.checkCompletion());
    window.addEventListener("focus", check, { signal });
    document.addEventListener("visibilitychange", check, { signal });
    try {
      await this.checkCompletion();
      while (this.boolActive && this.isCurrent()) await this.#run();
    } finally {
      const isOpen = this.isCurrent() && !this.#isDoneElsewhere;
      this.stop();
      if (isOpen) account.focusFirstItem?.();
    }
  }

  stop(): void {
    if (this.#stopped.signal.aborted) return;
    this.#stopped.abort();
    this.boolActive = false;
    this.#closeSteps();
    if (activeOnboardingFlow !== this) return;
    activeOnboardingFlow = undefined;
    // Otherwise the page is about to reload.
    if (this.#isDoneElsewhere) return;
    document.getElementById(SHELL)?.remove();
    document.body.classList.remove(FLOW, `${FLOW}-paused`);
  }

  #takePage(): void {
    if (activeOnboardingFlow !== this) activeOnboardingFlow?.stop();
    activeOnboardingFlow = this;
    document.body.classList.add(FLOW);
    if (document.getElementById(SHELL)) return;
    const shell = makeElement("div");
    shell.id = SHELL;
    // Keeps input between two steps away from the lists underneath.
    shell.role = "dialog";
    shell.ariaModal = "true";
    shell.ariaLabel = lang("[[Your first steps =obshel]]");
    shell.tabIndex = -1;
    document.body.append(shell);
    shell.focus();
  }

  #closeSteps(): void {
    this.#setup?.close();
    this.#privacy?.close(false, { action: "cancel" });
    // Don't close the dialog while it is setting up a key.
    if (!this.#encryption?.encryptionActive) this.#encryption?.close();
  }

  get #steps(): readonly Step[] {
    return [
      "setup",
      ...(this.#offersEncryption ? (["encryption"] as const) : []),
      "privacy",
      ...(this.#offersTheme ? (["theme"] as const) : []),
    ];
  }

  get #offersEncryption(): boolean {
    return account.featureFlags["featureFlagE2ee"] === true;
  }

  get #offersTheme(): boolean {
    const { onboardingThemes, themeSystem } = account.featureFlags;
    if (!onboardingHooks.applyFirstRunCuratedThemeIfNeeded || !themeSystem || !onboardingThemes) return false;
    const isWanted = !isEncryptionStateSet(this.#answer) || account.settings.config["onboarding_step"] === "theme";
    return isWanted && !isPublicPage();
  }

  #stepFrom(step: Step, distance: 1 | -1): Step {
    const steps = this.#steps;
    const place = steps.indexOf(step);
    if (distance === -1) return steps[place - 1] ?? "setup";
    return place === -1 ? "done" : (steps[place + 1] ?? "done");
  }

  async #run(): Promise<void> {
    if (this.strCurrentStep === "setup") await this.#runSetup();
    else if (this.strCurrentStep === "encryption") await this.#runEncryption();
    else if (this.strCurrentStep === "privacy") await this.#runPrivacy();
    else if (this.strCurrentStep === "theme") await this.#runTheme();
    else this.boolActive = false;
  }

  /** Goes to a step and reports it to the server. A failure doesn't stop the user. */
  async #enter(step: Step): Promise<boolean> {
    if (!this.isCurrent() || this.#isDoneElsewhere) return false;
    this.strCurrentStep = step;
    if (step === "setup") this.#passed.clear();
    this.#passed.add(step);
    if (step !== "setup") await this.saveOnboardingProgress("onboarding_step", step);
    return true;
  }

  /** Saves one choice on the server. Resolves with whether that worked. */
  async saveOnboardingProgress(
    key:
      | "onboarding_step"
      | "onboarding_encryption_choice"
      | "onboarding_encryption"
      | `onboarding_privacy_${PrivacyChoice}`,
    value: string,
  ): Promise<boolean> {
    const answer = await postOnboardingRequest("onboarding_progress", { key, value }, this.isCurrent);
    if (answer) account.settings.config[key] = value;
    return answer !== null;
  }

  /** Saves what was chosen in a step. After a failure, shows a message and stays on the step. */
  async #save(work: () => Promise<SaveResult>): Promise<boolean> {
    this.#isBusy = true;
    try {
      const result = await work();
      if (result) return result === true;
    } catch (error) {
      console.warn("Could not finish onboarding preferences.", error);
    } finally {
      this.#isBusy = false;
    }
    if (this.isCurrent() && !this.#isDoneElsewhere) showHardMessage(lang(NOT_SAVED));
    return false;
  }

  /** Whether choices may still be saved. They may not once the onboarding was finished in another window. */
  async #maySave(): Promise<boolean> {
    return (await this.checkCompletion({ beforeSave: true })) === false && this.isCurrent();
  }

  async #runSetup(): Promise<void> {
    const dialog = new SetupDialog();
    this.#setup = dialog;
    await dialog.open({
      loadResponse: this.#answer,
      initialChoice: this.#lastChoice ?? (isSealedAccount() ? "privacy" : "standard"),
      hasEncryption: this.#offersEncryption,
      onContinue: (choice) => this.#choose(choice),
    });
    await dialog.waitForClose();
    this.#setup = undefined;
  }

  async #choose(choice: SetupChoice): Promise<boolean> {
    this.#lastChoice = choice;
    return this.#save(async () => {
      if (!(await this.#maySave())) return false;
      this.#preset = choice === "custom" ? undefined : choice;
      const isNext = choice === "custom" || (choice === "privacy" && !isSealedAccount());
      if (isNext) return this.#enter(this.#stepFrom("setup", 1));
      const isOpen = choice === "privacy" || (await this.#endEncryption());
      return isOpen === true ? this.#applyPreset(choice) : isOpen;
    });
  }

  /** Turns encryption off if nothing has been encrypted yet. */
  async #endEncryption(): Promise<SaveResult> {
    return !isSealedAccount() || turnOffUnusedEncryption(this.isCurrent);
  }

  async #applyPreset(preset: OnboardingPreset): Promise<boolean> {
    return (await applyPrivacySelections(onboardingPresetSettings(preset), this.isCurrent)) && this.#finishSettings();
  }

  async #runEncryption(): Promise<void> {
    const dialog = await loadEncryptionChoice();
    if (!this.isCurrent() || !this.boolActive) return;
    this.#encryption = dialog;
    // If the account has a key already, the user has returned to this step and should see the current choice.
    const isPreset = this.#preset === "privacy" && !isSealedAccount();
    const saved = account.settings.config["onboarding_encryption_choice"];
    await dialog.open({
      isCurrent: this.isCurrent,
      presetOnly: isPreset,
      initialChoice: saved === "e2ee" || saved === "standard" ? saved : isSealedAccount() ? "e2ee" : undefined,
      e2eeEnabled: isSealedAccount(),
      progressElement: null,
      onChoiceChange: (choice) => void this.saveOnboardingProgress("onboarding_encryption_choice", choice),
      onBack: () => this.#enter("setup"),
      onComplete: (isEncrypted) => this.#completeEncryption(isEncrypted),
    });
    const closed = dialog.waitForClose();
    if (isPreset) await dialog.startEncryptionSetup();
    await closed;
    this.#encryption = undefined;
    if (!this.#hasPendingCheck || !this.boolActive) return;
    this.#hasPendingCheck = false;
    await this.checkCompletion();
  }

  async #completeEncryption(isEncrypted: boolean): Promise<boolean> {
    return this.#save(async () => {
      if (!this.isCurrent() || this.#isDoneElsewhere) return false;
      const isReady = isEncrypted || (await this.#endEncryption());
      if (isReady !== true) return isReady;
      const { config } = account.settings;
      // Choices for an unencrypted account don't apply to an encrypted one.
      if (isEncrypted !== (config["onboarding_encryption"] === "e2ee")) this.#draft = undefined;
      await this.saveOnboardingProgress("onboarding_encryption", isEncrypted ? "e2ee" : "standard");
      if (this.#preset !== "privacy") return this.#enter("privacy");
      return (await this.#maySave()) && this.#applyPreset("privacy");
    });
  }

  async #runPrivacy(): Promise<void> {
    const dialog = await privacyHooks.loadPrivacyDialog!();
    if (!this.isCurrent() || !this.boolActive) return;
    this.#privacy = dialog;
    const { config } = account.settings;
    const isEncrypted = isSealedAccount() || config["onboarding_encryption"] === "e2ee";
    await dialog.open({
      isCurrent: this.isCurrent,
      mode: "onboarding",
      e2eeEnabled: isEncrypted,
      saveOnboarded: false,
      progressElement: null,
      continueLabel: this.#stepFrom("privacy", 1) === "done" ? null : lang("[[Continue =d6a302]]"),
      initialSelections: this.#draft ?? {
        ...(!isEncrypted && {
          proxy: config["onboarding_privacy_proxy"],
          mediaEmbed: config["onboarding_privacy_mediaEmbed"],
          reminders: config["onboarding_privacy_reminders"],
        }),
        javascriptBookmarksEnabled: 0,
        javascriptPublicCollectionBookmarksEnabled: 0,
      },
      onSelectionChange: (choice, value) => {
        this.#draft = { ...dialog.selections };
        void this.saveOnboardingProgress(`onboarding_privacy_${choice}`, String(value));
      },
      onSave: (selections) =>
        this.#save(async () => (await this.#maySave()) && applyPrivacySelections(selections, this.isCurrent)),
      onComplete: () => this.#save(() => this.#finishSettings()),
      onBack: () => this.#enter(this.#stepFrom("privacy", -1)),
    });
    await dialog.waitForClose();
    this.#privacy = undefined;
  }

  /** Called when everything except the theme is chosen. */
  async #finishSettings(): Promise<boolean> {
    if (!this.isCurrent()) return false;
    if (!this.#offersTheme) return this.#finish();
    return this.#enter("theme");
  }

  async #runTheme(): Promise<void> {
    const chooseTheme = onboardingHooks.applyFirstRunCuratedThemeIfNeeded;
    if (!chooseTheme || !this.#offersTheme || isEncryptionStateSet(this.#answer)) {
      // This step shows nothing, so the user couldn't try again.
      if (!(await this.#save(() => this.#finish()))) this.boolActive = false;
      return;
    }
    const currentStep = this.#passed.size;
    let result: FirstThemeResult;
    try {
      result = await chooseTheme({
        appVersion: __APP_VERSION__,
        forcePrompt: true,
        closePromptAfterApply: false,
        progressElement: createOnboardingProgress({ currentStep, totalSteps: currentStep }),
        onBack: () => this.#enter(this.#stepFrom("theme", -1)),
      });
    } catch (error) {
      console.warn("Could not complete onboarding theme step.", error);
      if (this.isCurrent()) showHardMessage(lang(NOT_SAVED));
      // The onboarding starts again with the next visit. Here it would only fail again.
      this.boolActive = false;
      return;
    }
    if (!this.isCurrent() || result.status === "cancelled") return;
    if (!result.ok) {
      showHardMessage(lang(NOT_SAVED));
      return;
    }
    result.updateProgress?.(lang("[[Almost there =obthal]]"), 96);
    if (await this.#save(() => this.#finish())) result.updateProgress?.(lang("[[Ready =obthre]]"), 100);
    result.closePrompt?.();
  }

  /** Tells the server that the onboarding is finished. */
  async #finish(): Promise<boolean> {
    const answer = await postOnboardingRequest("onboarded", { value: 1, sync: () => account.sync }, this.isCurrent);
    if (!answer) return false;
    account.settings.config["onboarded"] = 1;
    this.strCurrentStep = "done";
    this.boolActive = false;
    return true;
  }

  /**
   * Asks the server whether the onboarding was finished in another window; if so, this page reloads. Returns the
   * answer, or undefined if there was none. Waits for a save that is under way, unless the check is part of it
   * (`beforeSave`).
   */
  async checkCompletion({ beforeSave = false } = {}): Promise<boolean | undefined> {
    if (!this.isCurrent()) return undefined;
    if (!beforeSave && this.#mustWait) {
      this.#hasPendingCheck = true;
      return undefined;
    }
    const underWay = this.#check;
    const known = await underWay;
    if (underWay && (known !== undefined || !beforeSave || !this.isCurrent())) return known;
    this.#check = this.#askCompletion(beforeSave).finally(() => {
      this.#check = undefined;
    });
    return this.#check;
  }

  get #mustWait(): boolean {
    return this.#isBusy || this.#encryption?.encryptionActive === true;
  }

  async #askCompletion(beforeSave: boolean): Promise<boolean | undefined> {
    const answer = await postOnboardingRequest("onboarding_status", {}, this.isCurrent);
    // This page may have finished the onboarding itself in the meantime.
    if (!answer || !this.boolActive) return undefined;
    if (!beforeSave && this.#mustWait) {
      this.#hasPendingCheck = true;
      return undefined;
    }
    if (answer.onboarded !== true) return false;
    this.#isDoneElsewhere = true;
    this.boolActive = false;
    this.#closeSteps();
    reloadPage();
    return true;
  }
}
