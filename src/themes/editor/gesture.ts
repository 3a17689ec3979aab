/** How the preview reads presses: one finger, or one pointer, from its beginning to its end. */

/** Further than this a press is no tap, in pixels. */
const THRESHOLD = 6;

/** The events by which a press is followed. Others that the same finger causes are left alone. */
export type PressFamily = "mouse" | "pointer" | "touch";

export interface PressStart {
  readonly family: PressFamily;
  /** Of the touch or the pointer; a mouse has only one. */
  readonly id: number;
  /** Where it began. */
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

/** Where an event begins a press. */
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

/** Where the finger or the pointer of a press is in an event; undefined when the event is about another one. */
export function pointIn(event: Event, { family, id }: PressStart): Point | undefined {
  if (!event.type.startsWith(family)) return undefined;
  if (isTouchEvent(event)) return [...event.changedTouches].find(({ identifier }) => identifier === id);
  if (event instanceof PointerEvent && event.pointerId !== id) return undefined;
  return event as MouseEvent;
}

/** Whether a press has gone too far for a tap. */
export function hasMoved({ x, y }: PressStart, { clientX, clientY }: Point): boolean {
  return Math.hypot(clientX - x, clientY - y) >= THRESHOLD;
}

/** Keeps an event from everybody else. */
export function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Swallows what is still to come of the press or the key that has ended something: its click or its release, and the repeats of a
 * key that is held. It isn't meant for what comes to light. The next press or key ends that, since not every press has a click.
 */
export function swallowRest(signal: AbortSignal): void {
  const rest = new AbortController();
  const options = { capture: true, signal: AbortSignal.any([signal, rest.signal]) };
  const isOver = (event: Event) => {
    if (event instanceof KeyboardEvent) return event.type === "keydown" && !event.repeat;
    return event.type === "pointerdown" || event.type === "touchstart" || event.type === "blur";
  };
  const follow = (event: Event) => {
    // Scripts and screen readers click without a press.
    if (event.type === "click" && !(event as MouseEvent).detail) return;
    if (isOver(event)) rest.abort();
    else swallow(event);
    if (event.type === "click" || event.type === "keyup") rest.abort();
  };
  for (const type of ["pointerdown", "touchstart", "click", "keydown", "keyup", "blur"]) {
    window.addEventListener(type, follow, options);
  }
}
