/** Interprets presses for the previews: one finger or one pointer, from start to end. */

/** A press that moves further than this isn't a tap, in pixels. */
const THRESHOLD = 6;

/** The kind of events by which a press is followed. Others that the same finger causes are ignored. */
export type PressFamily = "mouse" | "pointer" | "touch";

export interface PressStart {
  readonly family: PressFamily;
  /** The identifier of the touch or pointer. A mouse has only one. */
  readonly id: number;
  /** Where the press started */
  readonly x: number;
  readonly y: number;
}

interface Point {
  readonly clientX: number;
  readonly clientY: number;
}

export function isTouchEvent(event: Event): event is TouchEvent {
  return event.type.startsWith("touch");
}

/** The start of a press, from its first event */
export function pressStart(event: MouseEvent | TouchEvent): PressStart {
  if (isTouchEvent(event)) {
    const { clientX: x, clientY: y, identifier: id } = event.changedTouches[0]!;
    return { family: "touch", id, x, y };
  }
  const { clientX: x, clientY: y } = event;
  return event instanceof PointerEvent
    ? { family: "pointer", id: event.pointerId, x, y }
    : { family: "mouse", id: 0, x, y };
}

/** The position of this press in an event; undefined if the event belongs to another one */
export function pointIn(event: Event, { family, id }: PressStart): Point | undefined {
  if (!event.type.startsWith(family)) return undefined;
  if (isTouchEvent(event)) return [...event.changedTouches].find(({ identifier }) => identifier === id);
  if (event instanceof PointerEvent && event.pointerId !== id) return undefined;
  return event as MouseEvent;
}

/** Whether a press has moved too far to be a tap */
export function hasMoved({ x, y }: PressStart, { clientX, clientY }: Point): boolean {
  return Math.hypot(clientX - x, clientY - y) >= THRESHOLD;
}

/** Prevents an event from having any other effect. */
export function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Ignores the remaining events of the press or key that has just ended something: its click or release, and the
 * repetitions of a key that is held down. They must not affect the elements that are visible now. The next press or key
 * ends this, because not every press results in a click.
 */
export function ignoreRemainingEvents(signal: AbortSignal): void {
  const rest = new AbortController();
  const options = { capture: true, signal: AbortSignal.any([signal, rest.signal]) };
  const isOver = (event: Event) => {
    if (event instanceof KeyboardEvent) return event.type === "keydown" && !event.repeat;
    return event.type === "pointerdown" || event.type === "touchstart" || event.type === "blur";
  };
  const follow = (event: Event) => {
    // Scripts and screen readers send a click without a press.
    if (event.type === "click" && !(event as MouseEvent).detail) return;
    if (isOver(event)) rest.abort();
    else swallow(event);
    if (event.type === "click" || event.type === "keyup") rest.abort();
  };
  for (const type of ["pointerdown", "touchstart", "click", "keydown", "keyup", "blur"]) {
    window.addEventListener(type, follow, options);
  }
}
