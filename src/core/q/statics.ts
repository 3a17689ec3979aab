/** The static members of `q` */
import { q } from "./q.ts";

export { members, VERSION as version } from "./chain.ts";
export { easings } from "./easings.ts";
export { debounce, makeHookList, throttle } from "./functions.ts";
export { hashOffset } from "./hash-offset.ts";
export { uniqueId } from "./node-data.ts";
export { copyToClipboard, id, is_touch_device, loadImage, mstime, rand, time, zIndex } from "./page.ts";
export { plugin } from "./plugin.ts";
export { BYPASS_QUEUE } from "./queue.ts";
export { cloneObject, each, extend, first, get, isNode, iterate, last, reverseIterate, set, type } from "./records.ts";
export { scrollViewport, scrollViewportBleed } from "./scroll-viewport.ts";
export { scrollLeft, scrollTop, setPageScroll } from "./scrolling.ts";
export { height, scrollHeight, scrollWidth, width } from "./sizes.ts";
export { addCSS } from "./styles.ts";
export { dasherize, dataUrlToBlob, encode, escapeRegex, hexToRgb, queryString } from "./texts.ts";
export { clear, delay } from "./timers.ts";
export { loop, queueNext } from "./timing.ts";

/** Accepts a value for the debug log, which is discarded. */
export function error(_value: unknown): typeof q {
  return q;
}
