/**
 * Records the global shortcut that shows and hides the application, in the onboarding and in the settings. A new
 * shortcut is stored and activated immediately, so that the user can try it. While one is being recorded, the old one
 * is inactive: otherwise it would hide the window.
 */
import { acceleratorFromEvent, type HotkeyStatus, isModifierKey } from "../../../shared/desktop/index.ts";
import { ShortcutRecorder } from "./shortcut-recorder.ts";

const PRESS_KEYS = "[[Press a modifier and a key. =d6a2d7]]";

/** Texts are markers that the page translates, or messages of the main process. */
export interface HotkeyRecorderView {
  /** Draws the button, either recording or showing the recorder's `hotkey`. */
  show(isRecording: boolean): void;
  say(text: string, isError?: boolean): void;
  /** The text for a shortcut that works */
  readonly works: string;
  /** Stores a shortcut and activates it. Resolves with undefined outside the desktop application. */
  store(hotkey: string): Promise<HotkeyStatus | undefined>;
  /** Activates the previous shortcut again. */
  restore(): Promise<HotkeyStatus | undefined>;
}

export class HotkeyRecorder {
  /** The current shortcut; "" for none */
  hotkey = "";
  readonly #view: HotkeyRecorderView;
  readonly #recorder: ShortcutRecorder;

  constructor(button: HTMLElement, view: HotkeyRecorderView, signal?: AbortSignal) {
    this.#view = view;
    const recorder = {
      begin: () => this.#suspend(),
      show: (isRecording: boolean) => {
        if (isRecording) view.say(PRESS_KEYS);
        view.show(isRecording);
      },
      take: (event: KeyboardEvent) => this.#take(event),
      cancel: () => {
        view.say("");
        void this.activate("[[Shortcut recording could not be canceled. =kfp7zq]]");
      },
    };
    this.#recorder = new ShortcutRecorder(button, recorder, signal);
  }

  /** Draws the button again, in the page's language. */
  render(): void {
    this.#view.show(this.#recorder.isRecording);
  }

  /**
   * Activates the displayed shortcut. Shows an error if the system refuses it, because the user would otherwise only
   * notice later.
   */
  async activate(failure = "[[Shortcut could not be saved. =gfdbhq]]"): Promise<void> {
    try {
      this.showStatus(await this.#view.restore());
    } catch (error) {
      this.#fail(failure, error);
    }
  }

  /** Stores another shortcut, or none. */
  async store(hotkey: string): Promise<void> {
    this.hotkey = hotkey;
    this.#recorder.end();
    this.render();
    try {
      this.showStatus(await this.#view.store(hotkey), this.#view.works);
    } catch (error) {
      this.#fail("[[Shortcut could not be saved. =gfdbhq]]", error);
    }
  }

  /** Shows the status of the shortcut, unless another one is being recorded. */
  showStatus(status: HotkeyStatus | undefined, works = ""): void {
    if (this.#recorder.isRecording) return;
    const { message, success = true } = status ?? {};
    this.#view.say(message || (status ? works : ""), !success);
  }

  async #suspend(): Promise<boolean> {
    try {
      await globalThis.dovenixDesktop?.suspendHotkeyRegistration?.();
      return true;
    } catch (error) {
      this.#fail("[[Shortcut recording could not start. =lsxdha]]", error);
      return false;
    }
  }

  #take(event: KeyboardEvent): void {
    const hotkey = acceleratorFromEvent(event);
    if (hotkey) void this.store(hotkey);
    else if (!isModifierKey(event.key)) this.#view.say(PRESS_KEYS, true);
  }

  /** The details of the failure are only logged. */
  #fail(text: string, error: unknown): void {
    console.error(text, error);
    this.#view.say(text, true);
  }
}
