/** How a shortcut's popup opens: by hovering, a long touch, Enter or Space */
import { attachTouchDrag } from "../../lists/index.ts";
import type { QuickBarItem } from "./bar-items.ts";
import type { QuickBar } from "./quick-bar.ts";

/** In milliseconds */
const HOVER_TIME = 400;
const TOUCH_TIME = 500;
/** How far a finger may move during a long touch, in pixels */
export const TOUCH_TOLERANCE = 16;

/** One per bar, because only one shortcut can be hovered */
export interface HoverTimer {
  timer: ReturnType<typeof setTimeout> | undefined;
}

/** Handles the pointer on a shortcut's element. Returns a function that ends this. */
export function bindShortcutPointer(bar: QuickBar, element: HTMLElement, item: QuickBarItem): () => void {
  const { drag, hover, keyboard, preview, removal } = bar;
  element.ariaHasPopup = "dialog";
  element.ariaExpanded = "false";

  element.addEventListener("pointerenter", ({ pointerType }) => {
    const isBusy = drag.$startTarget || removal.isOn || keyboard.isActive || item.pending;
    if (pointerType === "touch" || isBusy || preview.hasFocus) return;
    clearTimeout(hover.timer);
    preview.keepOpen();
    hover.timer = setTimeout(() => {
      if (!drag.$startTarget && !removal.isOn && element.isConnected) preview.open(item, element);
    }, HOVER_TIME);
  });
  element.addEventListener("pointerleave", () => {
    clearTimeout(hover.timer);
    preview.scheduleClose();
  });
  element.addEventListener("keydown", (event) => {
    const { altKey, ctrlKey, key, metaKey } = event;
    if ((key !== " " && key !== "Enter") || altKey || ctrlKey || metaKey || item.pending) return;
    event.preventDefault();
    keyboard.cancelPreview();
    preview.open(item, element, { sticky: true, focus: key === "Enter" ? "nickname" : true });
  });
  return attachTouchDrag(element, {
    previewDelay: TOUCH_TIME,
    movementThreshold: TOUCH_TOLERANCE,
    allowDetachedDrag: true,
    onPreview: () => item.pending || preview.open(item, element, { sticky: true }),
    onDragStart: () => preview.close(),
  });
}
