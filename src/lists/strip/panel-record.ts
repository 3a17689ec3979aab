/** A panel of the strip in the document: its frame in the strip's shadow tree, and its entry animation */
import { borderBoxWidth } from "./border-box-width.ts";
import { holdPicture } from "./hold-picture.ts";
import type { LaidOutPanel } from "./panel-strip-motion.ts";
import { setStyle } from "./set-style.ts";

/** The element that fades and slides in when a panel enters. Default: the whole panel */
const BODY = "[data-panel-body]";
/** The element that appears after the body */
const BAR = "[data-panel-bar]";
/** Set on the body during the entry animation */
const ENTERING = "data-panel-entering";

const EFFECTS = ["transform", "opacity", "transition", "will-change"] as const;

/** An element's inline styles before the strip changed them */
interface CapturedStyle extends Record<(typeof EFFECTS)[number], string> {
  element: HTMLElement;
}

export interface PanelRecord {
  /** The panel's id in the strip's model */
  readonly id: string;
  readonly element: HTMLElement;
  readonly frame: HTMLElement;
  readonly slot: HTMLSlotElement;
  /** The panel's `slot` attribute before it was added to the strip */
  readonly originalSlot: string | null;
  /** The border-box width, without the zoom */
  width: number;
  /** Whether the body and the bar have an entry animation */
  effects: boolean;
  /** Keeps the rendered content of the panel during its entry animation; null otherwise */
  entering: Animation[] | null;
  bodyStyle: CapturedStyle;
  barStyle: CapturedStyle | null;
  /** The panel's own vertical position, while each panel scrolls separately */
  scrollTop: number;
}

/** Creates the box for a panel in the row, or for a panel that is still to come. */
export function makeFrame(): HTMLElement {
  const frame = document.createElement("div");
  frame.className = "frame";
  frame.part.add("frame");
  return frame;
}

/**
 * Puts an element into a frame and measures it. The element has to be a child of the strip, or become one in `attach`.
 */
export function makeRecord(
  id: string,
  element: HTMLElement,
  frame: HTMLElement,
  effects: boolean,
  attach: () => void,
): PanelRecord {
  const originalSlot = element.getAttribute("slot");
  const slot = document.createElement("slot");
  slot.name = `panel-${id}`;
  slot.part.add("slot");
  frame.append(slot);
  element.slot = slot.name;
  attach();
  const record = { id, element, frame, slot, originalSlot, width: 0, effects, entering: null, scrollTop: 0 };
  resize(record, borderBoxWidth(element));
  return { ...record, ...captureStyles(element) };
}

/** Applies a new width. */
export function resize(record: Pick<PanelRecord, "width" | "slot">, width: number): void {
  record.width = width;
  setStyle(record.slot, "width", `${width}px`);
}

/** Repeats the entry animation of a panel with its current content. */
export function repeatEntry(record: PanelRecord, effects: boolean): void {
  restoreEffects(record);
  Object.assign(record, captureStyles(record.element), { effects });
  resize(record, borderBoxWidth(record.element));
}

/** Restores the element to its state before it was added. */
export function releaseRecord(record: PanelRecord): void {
  const { element, frame, originalSlot } = record;
  frame.remove();
  restoreEffects(record);
  if (originalSlot === null) element.removeAttribute("slot");
  else element.slot = originalSlot;
}

/** Places a frame in the row. Lengths are divided by the scale because the row is scaled as a whole. */
export function placeFrame(frame: HTMLElement, { before, width }: LaidOutPanel, scale: number): void {
  setStyle(frame, "width", `${width / scale}px`);
  setStyle(frame, "margin-left", `${before / scale}px`);
}

export function drawPanel(record: PanelRecord, panel: LaidOutPanel, scale: number): void {
  const { appearance, fraction } = panel;
  const { frame } = record;
  placeFrame(frame, panel, scale);
  frame.classList.toggle("growing", fraction < 1);
  frame.classList.toggle("waiting", !appearance.visible);
  if (!record.effects) return;

  const { barOpacity, barTranslateY = 0, opacity, translateY } = appearance;
  if (opacity === 1 && translateY === 0 && appearance.scale === 1) {
    restoreEffects(record);
    return;
  }
  const { barStyle, bodyStyle } = record;
  if (!record.entering) {
    record.entering = [bodyStyle, barStyle].flatMap((captured) => (captured ? holdPicture(captured.element) : []));
    bodyStyle.element.setAttribute(ENTERING, "");
  }
  // This also turns off the element's own transitions, which would lag behind every frame.
  drawEffect(bodyStyle.element, `translateY(${translateY}px) scale(${appearance.scale})`, opacity);
  if (barStyle) drawEffect(barStyle.element, `translateY(${barTranslateY}px)`, barOpacity);
}

export function restoreEffects(record: PanelRecord): void {
  if (!record.entering) return;
  for (const animation of record.entering) animation.cancel();
  record.entering = null;
  for (const captured of [record.bodyStyle, record.barStyle]) {
    if (captured) for (const name of EFFECTS) setStyle(captured.element, name, captured[name]);
  }
  record.bodyStyle.element.removeAttribute(ENTERING);
}

function drawEffect(element: HTMLElement, transform: string, opacity: number): void {
  setStyle(element, "will-change", "transform, opacity");
  setStyle(element, "transition", "none");
  setStyle(element, "transform", transform);
  setStyle(element, "opacity", String(opacity));
}

function captureStyles(panel: HTMLElement): Pick<PanelRecord, "bodyStyle" | "barStyle"> {
  const bar = panel.querySelector<HTMLElement>(BAR);
  return {
    bodyStyle: captureStyle(panel.querySelector<HTMLElement>(BODY) ?? panel),
    barStyle: bar && captureStyle(bar),
  };
}

function captureStyle(element: HTMLElement): CapturedStyle {
  const { opacity, transform, transition, willChange } = element.style;
  return { element, opacity, transform, transition, "will-change": willChange };
}
