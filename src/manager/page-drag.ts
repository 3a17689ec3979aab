/** Scrolls the page by dragging its background with the mouse. */
import type { PanelStrip } from "../lists/index.ts";

/** Elements that count as background, if they are pressed themselves */
const BACKGROUND = [
  "body",
  "#bookmarkManagerScrollClip",
  "#bookmarkManagerScrollViewport",
  "#background",
  "#backgroundPreload",
  "#topForm",
  "#menuStack",
  "#menuStack .menuList",
  "#menuStack .listPH",
  "#menuStack .stackBar",
  "#menuStack .new.sudo",
].join();

/** Enables dragging until the signal aborts. */
export function bindPageDrag(strip: PanelStrip, signal: AbortSignal): void {
  const port = strip.scrollPort;
  let pressed: { x: number; y: number; left: number; top: number; isPan: boolean } | undefined;

  const end = () => {
    if (pressed?.isPan) port.endPan();
    pressed = undefined;
  };
  document.body.addEventListener(
    "mousedown",
    (event) => {
      const { button, clientX: x, clientY: y, defaultPrevented, target } = event;
      if (button !== 0 || defaultPrevented || !(target as Element).matches(BACKGROUND)) return;
      // Prevents selecting text. But a click outside a field should still take the focus from it.
      event.preventDefault();
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
      pressed = { x, y, left: port.scrollLeft, top: port.scrollTop, isPan: port.beginPan() };
    },
    { signal },
  );
  window.addEventListener(
    "mousemove",
    ({ buttons, clientX, clientY }) => {
      if (!pressed) return;
      // The button was released outside the window.
      if (!buttons) end();
      else port.scrollTo({ left: pressed.left + pressed.x - clientX, top: pressed.top + pressed.y - clientY });
    },
    { signal },
  );
  window.addEventListener("mouseup", end, { signal });
  window.addEventListener("blur", end, { signal });
}
