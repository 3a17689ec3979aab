/**
 * Records the shortcut that shows and hides the application wherever people are, on the page of the first start and in the
 * settings. A recorded shortcut is stored and active at once, so that people can try it; while one is being recorded the old
 * one rests, or it would hide the window instead.
 */
import { acceleratorFromEvent, type HotkeyStatus, isModifierKey } from "../../../shared/desktop/index.ts";
import { ShortcutRecorder } from "./shortcut-recorder.ts";

const PRESS_KEYS = "[[Press a modifier and a key. =d6a2d7]]";

/** Texts come as markers, which the page shows in its language, or in words of the main process. */
export interface HotkeyRecorderView {
  /** Draws the button: `isRecording`, or with the recorder's `hotkey`. */
  show(isRecording: boolean): void;
  say(text: string, isError?: boolean): void;
  /** What stands there of a shortcut that works. */
  readonly works: string;
  /** Stores a shortcut and makes it active. Nothing comes back where there is no application around the page. */
  store(hotkey: string): Promise<HotkeyStatus | undefined>;
  /** Makes the one before active again. */
  restore(): Promise<HotkeyStatus | undefined>;
}

export class HotkeyRecorder {
  /** The shortcut that holds; "" for none. */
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

  /** Draws the button anew, in the page's language. */
  render(): void {
    this.#view.show(this.#recorder.isRecording);
  }

  /** Makes the shown shortcut active, and says so when the system refuses it: people would only find out later. */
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

  /** Says how the shortcut stands, unless another one is being recorded. */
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

  /** The failure's own words are for those who look for its cause. */
  #fail(text: string, error: unknown): void {
    console.error(text, error);
    this.#view.say(text, true);
  }
}
