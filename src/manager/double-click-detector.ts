/**
 * Decides what a double click on a row is: two clicks of the mouse on the same one, also when they come too slowly for the
 * platform. Rows hear of it by the event "dblclick", which the platform's own never reaches them as: a finger that taps twice
 * means two taps.
 */

const ROW = "#menuStack .menuItem";
/** The second click has to come sooner, in milliseconds. */
const PERIOD = 1100;

export interface DoubleClickOptions {
  /** The device has a touch screen: events that don't say what made them count as taps, until one says otherwise. */
  touchDevice: boolean;
  /** Ends the detector. */
  signal: AbortSignal;
  now?(): number;
}

type Press = MouseEvent & Partial<Pick<PointerEvent, "pointerType">>;

/** Watches the clicks that reach a window or an element. */
export function installDoubleClickDetector(target: EventTarget, options: DoubleClickOptions): void {
  const { now = () => performance.now(), signal } = options;
  let isTouch = options.touchDevice;
  let lastRow: HTMLElement | null = null;
  let lastTime = 0;

  const forget = () => {
    lastRow = null;
  };
  const rowOf = (event: Event) => (event.target instanceof Element ? event.target.closest<HTMLElement>(ROW) : null);
  const isTap = ({ pointerType }: Press) => (pointerType ? pointerType !== "mouse" : isTouch);
  const forgetUnlessSame = (event: Press) => {
    if (rowOf(event) !== lastRow || event.button !== 0 || isTap(event)) forget();
  };
  const listen = (names: string, listener: (event: Press) => unknown, capture = true) => {
    for (const name of names.split(" ")) target.addEventListener(name, listener as EventListener, { capture, signal });
  };

  listen("pointerdown", (event) => {
    if (event.pointerType) isTouch = event.pointerType !== "mouse";
  });
  listen("touchstart", () => {
    isTouch = true;
  });
  listen("pointerdown mousedown click", forgetUnlessSame);
  listen("touchstart keydown blur dragstart pointercancel", forget);
  listen("dblclick", (event) => event.isTrusted && rowOf(event) && event.stopPropagation());
  listen(
    "click",
    (event) => {
      const row = rowOf(event);
      // Clicks that the keyboard makes are counted as 0.
      if (!row || event.button !== 0 || event.detail === 0 || isTap(event)) {
        forget();
        return;
      }
      const time = now();
      if (row === lastRow && time >= lastTime && time - lastTime < PERIOD) {
        forget();
        const { altKey, ctrlKey, metaKey, shiftKey } = event;
        const keys = { altKey, ctrlKey, metaKey, shiftKey };
        row.dispatchEvent(new MouseEvent("dblclick", { ...keys, bubbles: true, cancelable: true }));
        return;
      }
      lastRow = row;
      lastTime = time;
    },
    false,
  );
}
