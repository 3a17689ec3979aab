/**
 * What the supported versions of Safari and Firefox lack, and browsers on phones and macOS. Delete an entry when no
 * supported version needs it anymore.
 */

// Safari
window.requestIdleCallback ??= (run) => {
  const start = performance.now();
  const timeRemaining = () => Math.max(0, 10 - (performance.now() - start));
  return window.setTimeout(() => run({ didTimeout: false, timeRemaining }), 1);
};

// Safari, and Firefox before 142. `postTask` is only used by `runAfter`, which also runs in workers.
window.scheduler ??= { yield: () => new Promise((resolve) => setTimeout(resolve)) } as Scheduler;

// Safari before 26.2
document.caretPositionFromPoint ??= (x, y) => {
  const range = document.caretRangeFromPoint(x, y);
  if (!range) return null;
  const { startContainer: offsetNode, startOffset: offset } = range;
  return { offsetNode, offset, getClientRect: () => range.getBoundingClientRect() };
};

// Safari before 27
ReadableStream.prototype[Symbol.asyncIterator] ??= async function* (this: ReadableStream) {
  const reader = this.getReader();
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read()) yield part.value;
    return undefined;
  } finally {
    // Also when the loop was left early
    await reader.cancel();
  }
};

// Safari: ends a composition before it reports the key press that ended it, such as Enter. In all browsers, 229 stands
// for every key that an input method handles.
const { get: isComposing } = Object.getOwnPropertyDescriptor(KeyboardEvent.prototype, "isComposing")!;
Object.defineProperty(KeyboardEvent.prototype, "isComposing", {
  get(this: KeyboardEvent) {
    return isComposing!.call(this) || this.keyCode === 229;
  },
});

// Safari: only focuses clicked buttons and links that have a tab index.
document.addEventListener(
  "mousedown",
  (event) => {
    const [target] = event.composedPath();
    const control = target instanceof Element && target.closest<HTMLElement>("a[href], button");
    if (control && !control.hasAttribute("tabindex")) control.tabIndex = 0;
  },
  true,
);

// macOS: a click on an inactive window only activates it, but the next one is still reported as a second click, which
// many buttons ignore.
let lastPress = 0;
let isFirstPress = false;
const correctCount = (event: MouseEvent) => {
  if (event.type === "mousedown") {
    // In milliseconds: the longest time between two clicks that macOS offers
    isFirstPress = event.timeStamp - lastPress > 5000;
    lastPress = event.timeStamp;
  }
  if (isFirstPress && event.detail > 1) Object.defineProperty(event, "detail", { value: 1 });
};
for (const type of ["mousedown", "click"] as const) window.addEventListener(type, correctCount, true);

// Phones: report each tap as a first click. This counts the taps of a double tap like the clicks of a double click.
let taps = 0;
let lastTap = { time: Number.NEGATIVE_INFINITY, x: 0, y: 0 };
const countTaps = ({ clientX, clientY, pointerType, timeStamp }: PointerEvent) => {
  const { time, x, y } = lastTap;
  const isNext = timeStamp - time < 300 && Math.hypot(clientX - x, clientY - y) < 40;
  if (pointerType !== "touch") taps = 0;
  else taps = isNext ? taps + 1 : 1;
};
const reportTaps = (event: MouseEvent) => {
  if (event.type === "click") lastTap = { time: event.timeStamp, x: event.clientX, y: event.clientY };
  if (taps > 1 && event.detail === 1) Object.defineProperty(event, "detail", { value: taps });
};
window.addEventListener("pointerdown", countTaps, true);
for (const type of ["mousedown", "click"] as const) window.addEventListener(type, reportTaps, true);

// Safari before 26.2, and Firefox before 152: keeps text areas of the class "growingText" as high as their text.
if (!CSS.supports("field-sizing", "content")) {
  const areas = HTMLTextAreaElement.prototype;
  const { get, set } = Object.getOwnPropertyDescriptor(areas, "value")!;
  // Each has its own observer: if they shared one, Firefox would never free their memory, nor that of the panels around
  // them.
  const observers = new WeakMap<HTMLTextAreaElement, ResizeObserver>();
  // A new observer reports the text area before the next frame, even if its size hasn't changed.
  const follow = (area: HTMLTextAreaElement) => {
    observers.get(area)?.disconnect();
    const sizes = new ResizeObserver(() => area.matches(".growingText") && fitToText(area));
    observers.set(area, sizes);
    sizes.observe(area);
  };
  Object.defineProperty(areas, "value", {
    get,
    set(this: HTMLTextAreaElement, text: string) {
      set!.call(this, text);
      follow(this);
    },
  });
  document.addEventListener("input", ({ target }) => target instanceof HTMLTextAreaElement && follow(target), true);
}

function fitToText(area: HTMLTextAreaElement): void {
  const { style } = area;
  // Keeps the page from scrolling while the text is measured.
  style.marginBottom = `${area.offsetHeight}px`;
  style.height = "auto";
  style.height = `${area.scrollHeight}px`;
  style.marginBottom = "";
}
