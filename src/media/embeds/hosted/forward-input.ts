/**
 * Forwards input on the picture of a hidden player to the player. As with a frame, the surrounding page doesn't receive
 * it, except for the page's own shortcuts, and the wheel if there is nothing to scroll in the player.
 */
import type { DovenixDesktop, SharedWidgetInput, WidgetScroll } from "../../../../shared/desktop/index.ts";

type Bridge = Pick<DovenixDesktop, "sendSharedWidgetInput" | "sharedWidgetScrollable">;

/** How long an answer about scrolling stays valid while the pointer moves, in milliseconds */
const SCROLL_AGE = 200;

/** Keys that move the focus out of the player */
const OURS: ReadonlySet<string> = new Set(["Tab", "Escape"]);

/** Whether the player would scroll in the direction of this wheel event */
function isForPlayer(scroll: WidgetScroll | null, { deltaX, deltaY }: { deltaX: number; deltaY: number }): boolean {
  if (!scroll) return false;
  const isSideways = Math.abs(deltaX) > Math.abs(deltaY);
  if (isSideways) return deltaX < 0 ? scroll.left : scroll.right;
  return deltaY < 0 ? scroll.up : scroll.down;
}

/** Forwards input until the signal ends it. */
export function forwardInput(canvas: HTMLCanvasElement, bridge: Bridge, token: number, signal: AbortSignal): void {
  const send = (input: SharedWidgetInput) => bridge.sendSharedWidgetInput(token, input);
  const placeOf = ({ offsetX: x, offsetY: y }: MouseEvent) => ({ x, y });
  const on = <Name extends keyof HTMLElementEventMap>(name: Name, take: (event: HTMLElementEventMap[Name]) => void) =>
    canvas.addEventListener(name, take, { signal, passive: false });

  let scroll: WidgetScroll | null = null;
  let askedAt = -SCROLL_AGE;
  const askScroll = (event: MouseEvent) => {
    if (event.timeStamp - askedAt < SCROLL_AGE) return;
    askedAt = event.timeStamp;
    const { x, y } = placeOf(event);
    bridge.sharedWidgetScrollable(token, x, y).then(
      (answer) => {
        scroll = answer;
      },
      () => {
        scroll = null;
      },
    );
  };

  on("pointerdown", (event) => canvas.setPointerCapture(event.pointerId));
  on("mousemove", (event) => {
    askScroll(event);
    send({ type: "mouseMove", ...placeOf(event), buttons: event.buttons });
  });
  on("mouseleave", (event) => send({ type: "mouseLeave", ...placeOf(event), buttons: event.buttons }));
  for (const [name, type] of [
    ["mousedown", "mouseDown"],
    ["mouseup", "mouseUp"],
  ] as const) {
    on(name, (event) => {
      event.stopPropagation();
      send({ type, ...placeOf(event), button: event.button, clickCount: event.detail });
    });
  }
  for (const name of ["click", "dblclick", "contextmenu"] as const) {
    on(name, (event) => {
      event.stopPropagation();
      event.preventDefault();
    });
  }
  on("wheel", (event) => {
    const isPlayers = isForPlayer(scroll, event);
    askScroll(event);
    if (!isPlayers) return;
    event.preventDefault();
    event.stopPropagation();
    send({ type: "mouseWheel", ...placeOf(event), deltaX: event.deltaX, deltaY: event.deltaY });
  });
  for (const [name, type] of [
    ["keydown", "keyDown"],
    ["keyup", "keyUp"],
  ] as const) {
    on(name, (event) => {
      if (OURS.has(event.key) || event.ctrlKey || event.metaKey || event.altKey) return;
      event.preventDefault();
      event.stopPropagation();
      send({ type, key: event.key, shift: event.shiftKey });
    });
  }
}
