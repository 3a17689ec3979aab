/**
 * Detects double clicks on rows: two clicks of the mouse on the same row, even if they are too slow for the browser.
 * Rows only receive the "dblclick" events of this detector, not those of the browser. Two taps aren't a double click.
 * The first click may open a folder and move the strip; the second one still counts for the same row.
 */

const STRIP = "#menuStack";
const ROW = `${STRIP} .menuItem`;
/** The maximum time between the clicks, in milliseconds */
const PERIOD = 1100;

export interface DoubleClickOptions {
  /** The device has a touch screen: events of unknown origin count as taps until the mouse is used. */
  touchDevice: boolean;
  /** Removes the detector. */
  signal: AbortSignal;
  now?(): number;
}

type Press = MouseEvent & Partial<Pick<PointerEvent, "pointerType">>;

/** Detects double clicks on a window or an element. */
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
  /** Browsers count clicks at the same position, even if another element is there by then. */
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
    // The count of the following events tells what this means for the row.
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
  // A press may briefly take the focus from a row.
  listen("blur", ({ target }) => target === window && forget());
  listen("dblclick", (event) => event.isTrusted && rowOf(event) && event.stopPropagation());
  listen(
    "click",
    (event) => {
      const row = rowOf(event);
      // Clicks by keyboard have the count 0.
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
