/** Static members of `q` for the page as a whole: time, random numbers, stacking, images, the clipboard */

/** Milliseconds since 1970 */
export function mstime(): number {
  return Date.now();
}

/** Whole seconds since 1970 */
export function time(): number {
  return Math.floor(Date.now() / 1000);
}

/** A random number that identifies this page until it is reloaded */
export const id = Math.floor(Math.random() * 100_000_000);

/**
 * A random integer between two numbers, both included, or between 0 and the only one. If the lower one is between 0 and
 * 1, the result has as many decimal places as it has leading ones: `rand(0.5, 2)` returns 0.5, 0.6 … 2.
 */
export function rand(min: number, max?: number): number {
  let [low = 0, high = 0] = (max === undefined ? [0, min] : [min, max]).sort((one, other) => one - other);
  let scale = 1;
  while (low > 0 && low < 1) {
    low *= 10;
    high *= 10;
    scale *= 10;
  }
  return (Math.floor(Math.random() * (high - low + 1)) + low) / scale;
}

/** Counts the layers above the page. Each new one gets the next `z-index`. */
export const zIndex = {
  increment: 100,
  current: 1000,
  /** Increases the counter for a new layer and returns its level. */
  add(): number {
    zIndex.current += zIndex.increment;
    return zIndex.current;
  },
  /** Decreases the counter when a layer has been removed. */
  remove(): number {
    zIndex.current -= zIndex.increment;
    return zIndex.current;
  },
};

const TOUCH = ["", "-webkit-", "-moz-", "-o-", "-ms-"].map((prefix) => `(${prefix}touch-enabled)`).join();

/** Whether the device has a touch screen */
export function is_touch_device(): boolean {
  return "ontouchstart" in window || "DocumentTouch" in window || matchMedia(TOUCH).matches;
}

/**
 * Loads an image. `onLoad` receives the address if the image is loaded already, otherwise the event; `onError` receives
 * the event.
 */
export function loadImage(
  address: string,
  onLoad?: (loaded: string | Event) => unknown,
  onError?: (event: Event) => unknown,
): void {
  const image = new Image();
  image.src = address;
  if (image.complete) {
    onLoad?.(address);
    return;
  }
  if (onLoad) image.addEventListener("load", onLoad);
  if (onError) image.addEventListener("error", onError);
}

/** Copies a text without changing selection and focus. */
export function copyToClipboard(text: string): void {
  const area = document.createElement("textarea");
  area.value = text;
  area.readOnly = true;
  area.style.position = "absolute";
  area.style.left = "-9999px";
  const selection = document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  const focused = document.activeElement;
  document.body.append(area);
  area.select();
  document.execCommand("copy");
  area.remove();
  if (range) {
    selection?.removeAllRanges();
    selection?.addRange(range);
  }
  // A field restores its selection when it is focused.
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
}
