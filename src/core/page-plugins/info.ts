/** `info`, a bubble that says something about the control beside it, such as why a field was refused */
import "../ui/tooltip.css";
import "./info.css";
import { topmostModal } from "../focus/index.ts";
import { plugin, type QChain, q } from "../q/index.ts";
import { anchorTo, showOnTop } from "../ui/index.ts";

/** Defaults for all bubbles of the page */
export interface BubbleDefaults {
  /** Shows the bubble above the control if there is room. */
  topFixed?: boolean;
  /** Closes the bubble when the user continues to use its control; true by default. */
  autoClose?: boolean;
  /** Focuses the control. */
  autoFocus?: boolean;
}

export interface BubbleOptions {
  /** Only has an effect on bubbles that have been removed from the browser's top layer. */
  zIndex?: number;
  /** In pixels; the width of the text by default */
  width?: number;
  /** In pixels, between the control and the bubble */
  marginTop?: number;
  /** The CSS `padding` */
  padding?: string;
  /** Where to insert the bubble; by default, the topmost dialog or the page */
  appendTo?: HTMLElement | QChain;
}

/** The chain of a bubble, for styling or shaking it */
export type Bubble = QChain & { close(): void };

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Shows a text as it is beside the first element, and replaces an earlier one. */
    info(text: string, options?: BubbleOptions): Bubble;
    /** Closes the bubbles of these elements. */
    infoClose(): this;
  }
  interface QStatic {
    /** Sets the defaults for the bubbles of the page. */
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
    bubble[0]!.style.setProperty("--control-width", `${control.offsetWidth}px`);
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
