/**
 * Decides what a double click on a row is: two clicks of the mouse on the same one, also when they come too slowly for the
 * platform. Rows hear of it by the event "dblclick", which the platform's own never reaches them as: a finger that taps twice
 * means two taps. The first click may open a folder and move the strip: a second one at the same place is still for its row.
 */

const STRIP = "#menuStack";
const ROW = `${STRIP} .menuItem`;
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
  /** The platform counts presses at one place, whatever lies there by then. */
  const isForMovedRow = (event: Press) =>
    lastRow?.isConnected &&
    event.detail === 2 &&
    event.button === 0 &&
    !isTap(event) &&
    rowOf(event) !== lastRow &&
    (event.target as Element).closest(STRIP) !== null;
  const open = (row: HTMLElement, { altKey, ctrlKey, metaKey, shiftKey }: Press) => {
    forget();
    const keys = { altKey, ctrlKey, metaKey, shiftKey };
    row.dispatchEvent(new MouseEvent("dblclick", { ...keys, bubbles: true, cancelable: true }));
  };
  const listen = (names: string, listener: (event: Press) => unknown, capture = true) => {
    for (const name of names.split(" ")) target.addEventListener(name, listener as EventListener, { capture, signal });
  };

  listen("pointerdown", (event) => {
    if (event.pointerType) isTouch = event.pointerType !== "mouse";
    // What it means for the row is known with the count that the next events have.
    if (event.button !== 0 || isTap(event)) forget();
  });
  listen("touchstart", () => {
    isTouch = true;
  });
  listen("mousedown click", (event) => {
    if (lastRow && isForMovedRow(event)) {
      event.preventDefault();
      event.stopPropagation();
      if (event.type === "click") open(lastRow, event);
    } else if (rowOf(event) !== lastRow || event.button !== 0 || isTap(event)) forget();
  });
  listen("touchstart keydown dragstart pointercancel", forget);
  // Rows lose the focus and get it back with a press.
  listen("blur", ({ target }) => target === window && forget());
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
        open(row, event);
        return;
      }
      lastRow = row;
      lastTime = time;
    },
    false,
  );
}
