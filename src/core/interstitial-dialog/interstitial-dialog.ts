/**
 * A dialog shown instead of a screen that isn't available yet. It says why, and what can be done. Screens load this
 * module when they need it.
 */
import "./interstitial-dialog.css";
import { closeModal, focusedElement, topmostModal } from "../focus/index.ts";
import { definePublicEntranceHeader } from "../public-entrance-header/index.ts";
import { type QChain, q } from "../q/index.ts";
import { closeButton } from "../ui/index.ts";

export interface InterstitialField {
  label?: string;
  /** An input's type; "text" unless given. */
  type?: string;
  name?: string;
  placeholder?: string;
  value?: string;
}

export interface InterstitialAction {
  label?: string;
  /** By default, the first action is highlighted. */
  className?: string;
  /** Awaited before the dialog closes. If it fails, the dialog stays open. */
  onClick?(dialog: InterstitialDialog, event: MouseEvent): unknown;
  /** False leaves the dialog open. */
  close?: boolean;
  /** Passed to `onClose`. */
  reason?: string;
}

/** Texts are shown as they are, so callers have to translate them first. */
export interface InterstitialDialogOptions {
  className?: string;
  /** Shows the header of public pages, with the language menu. */
  publicHeader?: boolean;
  /** A short line above the title */
  eyebrow?: string;
  title?: string;
  message?: string;
  detail?: string;
  field?: InterstitialField;
  actions?: readonly InterstitialAction[];
  /** If false, only the actions and the caller can close the dialog. */
  closeable?: boolean;
  /** Called with the reason for closing: "close", "escape", or one given by the caller. */
  onClose?(reason?: string): void;
}

const MARKUP =
  "<div class='interstitialDialogRoot' role='dialog' aria-modal='true' tabindex='-1'><dovenix-public-entrance-header reload-on-change></dovenix-public-entrance-header><div class='interstitialDialog floating' translate='no'><p class='interstitialDialogEyebrow'></p><h1></h1><p class='interstitialDialogMessage'></p><p class='interstitialDialogDetail'></p><div class='interstitialDialogField'><label></label><input class='textInputBox'><em role='alert'></em></div><div class='interstitialDialogActions'></div></div></div>";

let lastId = 0;

/** Marks the page while such a dialog is open. */
function markPage(): void {
  document.body.classList.toggle("interstitialDialogOpen", document.querySelector(".interstitialDialogRoot") !== null);
}

export class InterstitialDialog {
  readonly options: InterstitialDialogOptions;
  closed = false;
  readonly $template = q(MARKUP);
  readonly $field = this.$template.find(".interstitialDialogField");
  $input?: QChain<HTMLInputElement>;
  $primaryAction?: QChain;
  readonly #opener = focusedElement();

  /** Shows a dialog and resolves with it. */
  static async open(options?: InterstitialDialogOptions): Promise<InterstitialDialog> {
    const dialog = new InterstitialDialog(options);
    dialog.mount();
    return dialog;
  }

  constructor(options: InterstitialDialogOptions = {}) {
    this.options = options;
  }

  mount(): void {
    definePublicEntranceHeader();
    // Changing the screen removes the dialogs without closing them.
    q("body").unbind("unload.interstitialDialog").bind("unload.interstitialDialog", markPage);
    const { className = "", detail = "", eyebrow = "", message = "", publicHeader, title = "" } = this.options;
    const root = this.$template;
    root.addClass(className).toggleClass("publicInterstitialHeader", publicHeader === true);
    root.find("dovenix-public-entrance-header").toggleClass("hidden", publicHeader !== true);
    const id = `interstitialDialog${++lastId}`;
    root.attr("aria-labelledby", id).find("h1").attr("id", id).plainText(title);
    for (const [name, text] of Object.entries({ Eyebrow: eyebrow, Message: message, Detail: detail })) {
      root.find(`.interstitialDialog${name}`).plainText(text).toggleClass("hidden", !text);
    }
    this.renderField();
    this.renderActions();
    root.appendTo("body");
    markPage();
    this.bindEvents();
    const control = root.find(".interstitialDialogClose:not(.hidden)");
    (this.$input ?? this.$primaryAction ?? (control.length ? control : root)).smartFocus();
  }

  renderField(): void {
    const { field } = this.options;
    this.$field.toggleClass("hidden", !field);
    if (!field) return;
    const id = `interstitialValue${lastId}`;
    this.$field.find("label").attr("for", id).plainText(field.label);
    this.$input = this.$field
      .find("input")
      .attr("id", id)
      .attr("type", field.type ?? "text");
    this.$input.attr("name", field.name ?? "interstitialValue").attr("placeholder", field.placeholder ?? "");
    this.$input.val(field.value ?? "").captureFocus();
    this.$input.input(() => this.clearError());
  }

  renderActions(): void {
    const { actions = [] } = this.options;
    const row = this.$template.find(".interstitialDialogActions").toggleClass("hidden", !actions.length);
    for (const action of actions) {
      const button = q("<button type='button' class='button interstitialDialogAction'></button>");
      button.addClass(action.className ?? (this.$primaryAction ? "secondary" : "primary")).plainText(action.label);
      button.captureFocus().appendTo(row);
      this.$primaryAction ??= button;
      button.click(async (event) => {
        event.preventDefault();
        // Impatient users press again, and the server counts wrong passwords.
        if (event.detail > 1 || button.hasClass("buttonLoading")) return;
        button.buttonLoading();
        try {
          await action.onClick?.(this, event);
        } finally {
          button.buttonStopLoading();
        }
        if (action.close !== false) this.close(action.reason);
      });
    }
  }

  /** The value of the field; "" if there is none */
  getValue(): string {
    return this.$input?.val() ?? "";
  }

  /** Shows an error below the field until its value changes, and returns the focus to the field. */
  setError(text: string): void {
    if (!this.$input) return;
    this.$field.toggleClass("error", Boolean(text)).find("em").plainText(text);
    this.$input.attr("aria-invalid", Boolean(text));
    if (text) this.$input.smartFocus();
  }

  clearError(): void {
    this.setError("");
  }

  bindEvents(): void {
    const isCloseable = this.options.closeable !== false;
    const control = closeButton("interstitialDialogClose").toggleClass("hidden", !isCloseable);
    control.click((event) => {
      event.preventDefault();
      this.close("close");
    });
    this.$template.find(".interstitialDialog").prepend(control);
    this.$template.keydown((event) => {
      const { isComposing, key, repeat, target } = event;
      if (isComposing || topmostModal() !== this.$template[0]) return;
      const isEnter = key === "Enter" && this.$primaryAction && target === this.$input?.[0];
      // The key that opened the dialog may still be held down.
      if (isEnter || (key === "Enter" && repeat) || (key === "Escape" && isCloseable)) event.preventDefault();
      if (repeat) return;
      if (isEnter) this.$primaryAction!.click();
      else if (key === "Escape" && isCloseable) this.close("escape");
    });
  }

  /** Closes the dialog. Further calls do nothing. */
  close(reason?: string): void {
    if (this.closed) return;
    this.closed = true;
    closeModal(this.$template[0]!, this.#opener);
    markPage();
    this.options.onClose?.(reason);
  }
}
