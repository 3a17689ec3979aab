/**
 * `prompt`, the dialog for all questions of the page: to confirm, to choose, or to enter a text or password. It covers
 * the page, or the dialog it is inserted into, until one of its buttons closes it.
 */
import "./prompt.css";
import { type Markup, plugin, type QChain, q } from "../q/index.ts";
import { lang } from "../texts/index.ts";
import { Dialog } from "../ui/index.ts";

/**
 * What a button does besides its callback. "close" closes the dialog first. Enter presses "submit"; Escape and the
 * cross press "cancel". "dark" is less prominent. "focus" is focused at the start if there is no field.
 */
export type PromptFlag = "submit" | "cancel" | "close" | "dark" | "focus";

/** Called with `this` set to the chain on which `prompt` was called. */
export type PromptCallback = (this: QChain, handle: PromptHandle) => unknown;

export type PromptButton = readonly [label: string, callback?: PromptCallback | null, ...flags: PromptFlag[]];

export interface PromptOptions {
  /**
   * Where to insert the dialog instead of the chain's element. To open a dialog above another one, pass that one's
   * `model`.
   */
  appendTo?: HTMLElement | QChain;
  title?: string;
  /** Our own markup instead of the message */
  html?: Markup;
  /** Adds a field. */
  type?: "password" | "text";
  /** In this order; a single "Okay" by default */
  buttons?: readonly PromptButton[];
  /** False removes the cross. Escape still closes the dialog. */
  close?: boolean;
  /** In pixels. */
  width?: number;
  /** The CSS `padding` of every row */
  gutter?: string;
  /** A background color instead of the theme's */
  background?: string;
  color?: string;
  zIndex?: number;
  /**
   * The dialog opens by itself, perhaps while the user is typing. Its frame is focused, and no key presses a button
   * until the user has moved there with Tab.
   */
  isAlert?: boolean;
}

export interface PromptHandle {
  /** The dialog's frame */
  model: HTMLElement;
  textInput?: QChain<HTMLInputElement>;
  cancelButton?: QChain;
  submitButton?: QChain;
  /** Does the same as pressing the last button that has a callback. */
  action?(): void;
  /** Set when a button is pressed: the text of the field, or true without a field */
  val?: string | true;
  /** Closes the dialog. Every way of closing it calls this member, so it can be wrapped to be notified. */
  close(): void;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Asks in a dialog. Texts are shown as they are. Pass our own markup as `html`, and everything else as a node. */
    prompt(message?: string | Node | null, options?: PromptOptions): PromptHandle;
  }
}

const WIDTH = 500;

let lastId = 0;

class PromptWindow extends Dialog implements PromptHandle {
  readonly model: HTMLElement;
  textInput?: QChain<HTMLInputElement>;
  cancelButton?: QChain;
  submitButton?: QChain;
  action?: () => void;
  val?: string | true;
  readonly #receiver: QChain;
  readonly #gutter: string | undefined;
  #cancel: PromptCallback | null | undefined;

  constructor(receiver: QChain, message: string | Node | null | undefined, options: PromptOptions) {
    const { appendTo, background, close, color, gutter, title, type, width = WIDTH, zIndex } = options;
    super(document.createElement("div"), { cross: close !== false, zIndex });
    const okay: PromptButton = [lang("[[Okay =e2eoky]]"), null, "close", "submit", "cancel"];
    this.#receiver = receiver;
    this.#gutter = gutter;
    this.model = this.frame;
    const frame = q(this.frame).css("width", `min(${width}px, 100%)`);
    // All other colors in the dialog are mixed from these two.
    if (background) frame.css("--paper", background);
    if (color) frame.css("--ink", color);

    if (title) this.#addText(q("<h2 translate='no'></h2>").plainText(title), "aria-labelledby");
    if (options.html)
      this.#addText(q("<div class='promptWindowMessage'></div>").html(options.html), "aria-describedby");
    else if (typeof message === "string") {
      this.#addText(q("<p translate='no'></p>").plainText(message), title ? "aria-describedby" : "aria-labelledby");
    } else if (message) this.#addRow(q("<div class='promptWindowMessage'></div>").append(message));
    if (type) this.#addField(type);
    this.#addButtons(options.buttons ?? [okay]);
    if (options.isAlert) {
      this.mainButton = null;
      this.firstFocus = this.frame;
      this.frame.tabIndex = -1;
    }
    this.open(q(appendTo ?? receiver)[0]);
    if (options.isAlert) this.backdrop.role = "alertdialog";
  }

  override dismiss(): void {
    this.close();
    this.#cancel?.call(this.#receiver, this);
  }

  #addRow(content: QChain): void {
    const row = q("<div class='promptWindowPadding'></div>").append(content).appendTo(this.frame);
    if (this.#gutter) row.css("padding", this.#gutter);
  }

  /** Adds a text that screen readers read when the dialog opens. */
  #addText(text: QChain, role: "aria-labelledby" | "aria-describedby"): void {
    const id = `prompt${++lastId}`;
    this.#addRow(text.attr("id", id));
    this.backdrop.setAttribute(role, id);
  }

  #addField(type: "password" | "text"): void {
    const field = q("<input class='promptWindowText textInputBox'>").attr("type", type).captureFocus();
    if (type === "password") field.attr("placeholder", lang("[[Password =x5515i]]"));
    else field.attr("aria-labelledby", this.backdrop.getAttribute("aria-labelledby") ?? "");
    this.textInput = field;
    this.#addRow(field);
    if (type === "text") return;
    // Password managers also fill in the name, which would otherwise end up in another field, such as that for new items.
    const name = document.createElement("input");
    Object.assign(name, { autocomplete: "username", hidden: true });
    field[0]!.before(name);
  }

  #addButtons(buttons: readonly PromptButton[]): void {
    const main =
      buttons.findLast((button) => button.includes("submit")) ??
      buttons.findLast((button) => !button.includes("dark") && !button.includes("cancel"));
    const row = q("<div class='promptButtons'></div>");
    for (const entry of buttons) {
      const [label, callback, ...flags] = entry;
      const press = () => {
        this.val = this.textInput?.val() ?? true;
        if (flags.includes("close")) this.close();
        callback?.call(this.#receiver, this);
      };
      const button = q("<button type='button' class='button' translate='no'></button>").plainText(label);
      button
        .toggleClass("primary", entry === main)
        .captureFocus()
        // A double click must not send a wrong password twice, because the server counts them.
        .click(({ detail }) => detail > 1 || press())
        .appendTo(row);
      if (callback) this.action = press;
      if (flags.includes("focus")) this.firstFocus = button[0];
      if (flags.includes("cancel")) {
        this.#cancel = callback;
        this.cancelButton = button.addClass("cancel");
      }
      if (flags.includes("submit")) this.submitButton = button.addClass("submit");
    }
    this.mainButton = this.submitButton?.[0] ?? null;
    this.firstFocus = this.textInput?.[0] ?? this.firstFocus ?? row.find(".button")[0];
    this.#addRow(row);
  }
}

/** Adds `prompt` to chains. */
export function installPrompt(): void {
  plugin("prompt", function (message, options = {}) {
    return new PromptWindow(this, message, options);
  });
}
