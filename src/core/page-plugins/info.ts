/** `info`, the bubble that says something about a control beside it, such as why a field was refused. */
import "../ui/tooltip.css";
import "./info.css";
import { topmostModal } from "../focus/index.ts";
import { plugin, type QChain, q } from "../q/index.ts";
import { anchorTo, showOnTop } from "../ui/index.ts";

/** What holds for every bubble of the page. */
export interface BubbleDefaults {
  /** Above the control, where there is room; otherwise below. */
  topFixed?: boolean;
  /** The bubble closes when somebody goes on with its control. It does so unless this is false. */
  autoClose?: boolean;
  /** The control gets the focus. */
  autoFocus?: boolean;
}

export interface BubbleOptions {
  /** Counts only for bubbles that were taken out of the browser's top layer, where all of them lie. */
  zIndex?: number;
  /** In pixels; as wide as its text unless given. */
  width?: number;
  /** In pixels, between the control and the bubble. */
  marginTop?: number;
  /** The style of that name. */
  padding?: string;
  /** Where the bubble goes in place of the dialog on top or the page. */
  appendTo?: HTMLElement | QChain;
}

/** The chain of a bubble, by which it can be styled and shaken. */
export type Bubble = QChain & { close(): void };

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Shows a text beside the first element, to the letter. It takes the place of an earlier one. */
    info(text: string, options?: BubbleOptions): Bubble;
    /** Closes the bubbles of these elements. */
    infoClose(): this;
  }
  interface QStatic {
    /** Sets what holds for the bubbles of the page. */
    info(defaults: BubbleDefaults): void;
  }
}

const bubbles = new WeakMap<HTMLElement, Bubble>();
let defaults: BubbleDefaults = {};
let lastId = 0;

/** Adds the bubbles to `q` and to chains. */
export function installInfo(): void {
  q.info = (changes) => {
    defaults = { ...defaults, ...changes };
  };

  plugin("info", function (text, { appendTo, marginTop, padding, width, zIndex } = {}) {
    const control = this[0]!;
    this.infoClose();
    const { autoClose = true, autoFocus, topFixed } = defaults;
    const element = q("<div class='basicTooltip infoBubble' role='alert' translate='no'></div>").plainText(text);
    const bubble: Bubble = Object.assign(element, {
      close() {
        element.remove();
        bubbles.delete(control);
        q(control).unbind("input.info click.info").removeAttr("aria-describedby");
      },
    });
    bubbles.set(control, bubble);
    bubble.attr("id", `info${++lastId}`).toggleClass("above", topFixed === true);
    for (const [name, value] of Object.entries({ zIndex, width, marginTop, padding })) {
      if (value !== undefined) bubble.css(name, value);
    }
    anchorTo(control, bubble[0]!);
    bubble.appendTo(appendTo ?? topmostModal() ?? document.body);
    showOnTop(bubble[0]!);
    q(control).attr("aria-describedby", `info${lastId}`);
    if (autoFocus) q(control).smartFocus();
    if (autoClose) {
      const isField = control.matches("input, textarea");
      q(control).bind(isField ? "input.info" : "click.info", () => bubble.close());
    }
    return bubble;
  });

  plugin("infoClose", function () {
    this.each((_index, control) => bubbles.get(control)?.close());
    return this;
  });
}
