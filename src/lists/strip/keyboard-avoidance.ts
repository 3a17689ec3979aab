/**
 * Keeps the focused text field of the strip in view while an on-screen keyboard covers the lower part of a small
 * screen.
 */
import { visibleViewportRect } from "../../core/scroll/index.ts";
import type { PanelStrip } from "./panel-strip.ts";
import { COMPACT_LAYOUT } from "./strip-settings.ts";

declare global {
  interface Window {
    /** Provided by some native hosts; otherwise the visual viewport is used. */
    dovenixNativeKeyboard?: { visible: boolean };
  }
}

const BUTTONS = ["button", "submit", "checkbox", "radio"];
/** A form around a field can have an element above the field that should stay visible with it. */
const HOLDER = ".captureHolder";
const HOLDER_TOP = "[data-capture-top]";
const TOP_BAR = "header";

const MARGIN = 12;
/** If more than this much of the page's height is covered, it is by a keyboard, in pixels and as a fraction. */
const KEYBOARD_HEIGHT = 120;
const KEYBOARD_SHARE = 0.2;

/** Content that got additional space at its end, so that it can be scrolled far enough */
interface PaddedContent {
  element: HTMLElement;
  /** The element's original inline padding, and the computed value in pixels */
  inline: string;
  base: number;
}

/** Watches the strip's fields until the returned function is called. */
export function avoidKeyboard(strip: PanelStrip): () => void {
  let frame = 0;
  /** A field has just received the focus, and the user hasn't scrolled since. */
  let isFresh = false;
  let lastField: Element | null = null;
  /** Extra space at the end, in case the panel is too short to scroll the field into view */
  let extra = 0;
  let height = window.visualViewport?.height ?? window.innerHeight;
  let padded: PaddedContent | null = null;

  const unpad = () => {
    if (padded) padded.element.style.paddingBottom = padded.inline;
    padded = null;
  };
  const restore = () => {
    unpad();
    extra = 0;
  };
  const pad = (element: HTMLElement, amount: number) => {
    if (amount <= 0) {
      unpad();
      return;
    }
    padded ??= {
      element,
      inline: element.style.paddingBottom,
      base: Number.parseFloat(getComputedStyle(element).paddingBottom) || 0,
    };
    element.style.paddingBottom = `${padded.base + amount}px`;
  };

  const adjust = () => {
    frame = 0;
    const wasFresh = isFresh;
    const field = document.activeElement;
    if (!isAvoidable(strip, field)) {
      restore();
      lastField = null;
      isFresh = false;
      return;
    }
    if (!isKeyboardShown()) {
      restore();
      return;
    }
    const scroller = strip.verticalScrollElementFor(field);
    if (!scroller) return;
    // Don't pad the scrolling element itself, because that would make it taller than the screen.
    const content = strip.columns.isOn ? strip.recordOf(field)!.slot : strip.track;
    if (field !== lastField || (padded && padded.element !== content)) restore();
    lastField = field;

    const visible = visibleViewportRect();
    const box = scroller.getBoundingClientRect();
    const isColumn = strip.columns.isOn;
    const { visualViewport } = window;
    const covered =
      isColumn && visualViewport ? Math.max(0, box.bottom - visualViewport.offsetTop - visualViewport.height) : 0;
    pad(content, covered + extra);

    const barBottom = document.getElementById(TOP_BAR)?.getBoundingClientRect().bottom ?? 0;
    const areaTop = Math.max(visible.top, box.top, barBottom, 0) + MARGIN;
    const areaBottom = Math.min(visible.bottom, box.bottom) - MARGIN;
    const way = scrollWay(field, areaTop, areaBottom, wasFresh);
    if (wasFresh && way > 0 && isColumn) {
      extra += Math.max(0, scroller.scrollTop + way - (scroller.scrollHeight - scroller.clientHeight));
      pad(content, covered + extra);
    }
    if (Math.abs(way) > 1) scroller.scrollTop += way;
  };
  const schedule = () => {
    frame ||= requestAnimationFrame(adjust);
  };

  const takeOver = () => {
    isFresh = false;
  };
  const isNativelyShown = () => window.dovenixNativeKeyboard?.visible === true;
  const onResize = () => {
    const now = window.visualViewport?.height ?? window.innerHeight;
    // There is more room, so the keyboard is closing.
    if (now > height && !isNativelyShown()) isFresh = false;
    height = now;
    schedule();
  };

  const ended = new AbortController();
  const { signal } = ended;
  strip.addEventListener(
    "focusin",
    () => {
      isFresh = true;
      schedule();
    },
    { signal },
  );
  strip.addEventListener(
    "focusout",
    () => {
      isFresh = false;
      schedule();
    },
    { signal },
  );
  strip.addEventListener("scroll", () => isFresh && schedule(), { signal });
  for (const type of ["pointerdown", "touchmove", "wheel", "keydown", "input"]) {
    strip.addEventListener(type, takeOver, { capture: true, passive: true, signal });
  }
  window.addEventListener(
    "dovenix-native-keyboard-change",
    () => {
      if (!isNativelyShown()) isFresh = false;
      schedule();
    },
    { signal },
  );
  window.addEventListener("resize", onResize, { signal });
  window.visualViewport?.addEventListener("resize", onResize, { signal });
  window.visualViewport?.addEventListener("scroll", schedule, { signal });

  return () => {
    ended.abort();
    cancelAnimationFrame(frame);
    restore();
  };
}

/** Whether this is a text field that a keyboard could cover. */
function isAvoidable(strip: PanelStrip, field: Element | null): field is HTMLElement {
  return (
    field instanceof HTMLElement &&
    strip.contains(field) &&
    isTextField(field) &&
    matchMedia(COMPACT_LAYOUT).matches &&
    (window.visualViewport?.scale ?? 1) === 1 &&
    strip.state?.scale === 1
  );
}

function isTextField(field: HTMLElement): boolean {
  if (field instanceof HTMLInputElement) return !field.readOnly && !BUTTONS.includes(field.type);
  if (field instanceof HTMLTextAreaElement) return !field.readOnly;
  return field.contentEditable === "true";
}

function isKeyboardShown(): boolean {
  const { dovenixNativeKeyboard, visualViewport } = window;
  if (dovenixNativeKeyboard) return dovenixNativeKeyboard.visible;
  const { clientHeight } = document.documentElement;
  const covered = clientHeight - (visualViewport?.height ?? clientHeight);
  return covered >= Math.max(KEYBOARD_HEIGHT, KEYBOARD_SHARE * clientHeight);
}

/**
 * How far to scroll to show the field in the visible area: at the top if it has just been focused, otherwise as little
 * as possible
 */
function scrollWay(field: HTMLElement, areaTop: number, areaBottom: number, isFresh: boolean): number {
  const { bottom, top: fieldTop } = field.getBoundingClientRect();
  const above = field.closest(HOLDER)?.querySelector(HOLDER_TOP)?.getBoundingClientRect().top ?? fieldTop;
  const top = Math.min(fieldTop, above);
  if (areaBottom <= areaTop || bottom - top > areaBottom - areaTop) return 0;
  if (isFresh || top < areaTop) return top - areaTop;
  return Math.max(0, bottom - areaBottom);
}
