/**
 * The page of the onboarding window: asks for the language, the position of the tray icon, the global shortcut and
 * updates, and passes the choices to the main process, which opens the application. It also works without the bridge.
 */
import { type LanguageCode, normalizeLanguageCode } from "../../../shared/language/index.ts";
import { bindHotkeyRecorder, DEFAULT_HOTKEY } from "./hotkey-recorder.ts";
import { bindLanguagePicker } from "./language-picker.ts";
import { part } from "./part.ts";
import { showFailure, showStatus } from "./status-line.ts";
import strip from "./strip.svg?raw";
import { activeLanguage, applyTranslations, showText } from "./texts.ts";

export class OnboardingPage {
  private readonly steps = [...document.querySelectorAll(".onboarding-step")];
  private readonly backButton = part<HTMLButtonElement>("backButton");
  private readonly nextButton = part<HTMLButtonElement>("nextButton");
  private readonly finishStatus = part("finishStatus");
  private readonly updateToggle = part<HTMLInputElement>("autoUpdateToggle");
  private readonly recorder = bindHotkeyRecorder();
  private readonly renderLanguage: () => void;
  private step = 0;
  /** When the language was chosen, as Unix time in milliseconds */
  private languageModified = 0;
  private isFinishing = false;

  constructor() {
    document.querySelector(".onboardingMark")!.insertAdjacentHTML("beforeend", strip);
    this.renderLanguage = bindLanguagePicker((language) => {
      this.languageModified = Date.now();
      this.showLanguage(language);
    });
    part("closeButton").addEventListener("click", () => void globalThis.dovenixDesktop?.closeOnboarding?.());
    this.backButton.addEventListener("click", () => this.showStep(this.step - 1));
    this.nextButton.addEventListener("click", ({ detail }) => {
      // A double-click must not skip a step that hasn't been seen.
      if (detail > 1) return;
      if (this.step < this.steps.length - 1) this.showStep(this.step + 1);
      else void this.finishOnboarding();
    });
  }

  /** Shows the page with the stored settings. */
  async init(): Promise<void> {
    let language: LanguageCode | "" = "";
    try {
      const settings = await globalThis.dovenixDesktop?.getSettings?.();
      if (settings) {
        this.recorder.hotkey = settings.hotkey;
        this.updateToggle.checked = settings.autoDownloadUpdates;
        this.languageModified = settings.languageModified;
        language = normalizeLanguageCode(settings.language);
      }
    } catch (error) {
      // The user can still make all choices, starting with the defaults.
      console.error("The settings could not be read.", error);
    }
    this.languageModified ||= Date.now();
    this.showLanguage(language || activeLanguage());
    this.showStep(0);
  }

  private showLanguage(language: LanguageCode): void {
    applyTranslations(language);
    this.renderLanguage();
    this.recorder.render();
  }

  private showStep(step: number): void {
    this.step = step;
    const { backButton, nextButton, steps } = this;
    for (const [index, section] of steps.entries()) section.classList.toggle("active", index === step);
    // A disabled button loses the focus.
    if (step === 0 && document.activeElement === backButton) nextButton.focus();
    backButton.disabled = step === 0;
    showText(nextButton, step === steps.length - 1 ? "[[Start Dovenix =czovqg]]" : "[[Next =av3dvq]]");
    showStatus(this.finishStatus, "");
    if (steps[step]?.contains(part("hotkeyButton"))) void this.recorder.activate();
    const dots = steps.map((_section, index) => {
      const dot = document.createElement("span");
      dot.className = index === step ? "step-dot active" : "step-dot";
      return dot;
    });
    part("stepDots").replaceChildren(...dots);
  }

  private async finishOnboarding(): Promise<void> {
    if (this.isFinishing) return;
    this.isFinishing = true;
    try {
      // The main process then closes the window.
      await globalThis.dovenixDesktop?.completeOnboarding?.({
        hotkey: this.recorder.hotkey || DEFAULT_HOTKEY,
        autoDownloadUpdates: this.updateToggle.checked,
        autoInstallUpdates: false,
        language: activeLanguage(),
        languageModified: this.languageModified,
      });
    } catch (error) {
      showFailure(this.finishStatus, error, "[[Dovenix could not save onboarding settings. =i3rlaa]]");
    } finally {
      this.isFinishing = false;
    }
  }
}
