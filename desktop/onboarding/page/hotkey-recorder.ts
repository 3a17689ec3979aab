/**
 * The button of the onboarding page that shows the global shortcut and records another one. A recorded shortcut is stored
 * and active at once, so that people can try it.
 */
import { DEFAULT_SETTINGS } from "../../../shared/desktop/index.ts";
import { desktopHotkeyFromEvent, formatAccelerator, isModifierKey } from "./hotkey-text.ts";
import { part } from "./part.ts";
import { showFailure, showStatus } from "./status-line.ts";
import { showText } from "./texts.ts";

export const DEFAULT_HOTKEY: string = DEFAULT_SETTINGS.hotkey;

const PRESS_KEYS = "[[Press a modifier and a key. =d6a2d7]]";

export class HotkeyRecorder {
  hotkey = DEFAULT_HOTKEY;
  private isRecording = false;
  private readonly button = part("hotkeyButton");
  private readonly status = part("hotkeyStatus");

  constructor() {
    this.button.addEventListener("click", () => void this.start());
    this.button.addEventListener("focusout", ({ relatedTarget }) => this.leave(relatedTarget));
    document.addEventListener("pointerdown", ({ target }) => this.leave(target));
    // Ahead of every other use that the page has for a key.
    window.addEventListener("keydown", (event) => this.press(event), true);
  }

  /** Shows the shortcut in the page's language, or that one is being recorded. */
  render(): void {
    this.button.classList.toggle("recording", this.isRecording);
    showText(
      part("hotkeyLabel"),
      this.isRecording ? "[[Press a new shortcut =mzpayw]]" : "[[Current shortcut =d6a20d]]",
    );
    showText(part("hotkeyValue"), this.isRecording ? "[[Waiting... =d60tmq]]" : formatAccelerator(this.hotkey));
  }

  /** Makes the shown shortcut active, and says so when the system refuses it: people would only find out later. */
  async activate(failure = "[[Shortcut could not be saved. =gfdbhq]]"): Promise<void> {
    try {
      const answer = await globalThis.dovenixDesktop?.registerHotkey?.(this.hotkey);
      if (!answer || this.isRecording) return;
      showStatus(this.status, answer.hotkeyStatus.message, !answer.hotkeyStatus.success);
    } catch (error) {
      showFailure(this.status, error, failure);
    }
  }

  private async start(): Promise<void> {
    if (this.isRecording) return;
    try {
      // Otherwise the present shortcut would open the application instead of being recorded.
      await globalThis.dovenixDesktop?.suspendHotkeyRegistration?.();
    } catch (error) {
      showFailure(this.status, error, "[[Shortcut recording could not start. =lsxdha]]");
      return;
    }
    this.isRecording = true;
    this.render();
    showStatus(this.status, PRESS_KEYS);
    this.button.focus();
  }

  private stop(): void {
    this.isRecording = false;
    this.render();
  }

  private press(event: KeyboardEvent): void {
    if (!this.isRecording) return;
    event.preventDefault();
    event.stopPropagation();
    // The key that pressed the button may still be down.
    if (event.repeat) return;
    const accelerator = desktopHotkeyFromEvent(event);
    if (accelerator) {
      this.stop();
      void this.register(accelerator);
    } else if (event.key === "Escape") {
      // Every other key is taken: without this one, nobody could leave by keyboard with the old shortcut.
      void this.cancel();
    } else if (!isModifierKey(event.key)) showStatus(this.status, PRESS_KEYS, true);
  }

  private async register(accelerator: string): Promise<void> {
    try {
      const answer = await globalThis.dovenixDesktop?.registerHotkey?.(accelerator);
      // Nothing else of the answer counts: the page may hold choices that are newer than the stored ones.
      this.hotkey = accelerator;
      this.render();
      if (!answer) showStatus(this.status, "");
      else if (answer.hotkeyStatus.success) showStatus(this.status, "[[Shortcut saved. =74h4ea]]");
      else showStatus(this.status, answer.hotkeyStatus.message, true);
    } catch (error) {
      showFailure(this.status, error, "[[Shortcut could not be saved. =gfdbhq]]");
    }
  }

  private leave(target: EventTarget | null): void {
    if (this.isRecording && !this.button.contains(target as Node | null)) void this.cancel();
  }

  private async cancel(): Promise<void> {
    this.stop();
    showStatus(this.status, "");
    await this.activate("[[Shortcut recording could not be canceled. =kfp7zq]]");
  }
}
