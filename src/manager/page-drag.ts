/** Lets people take the page by its background, with the mouse, and drag it to where they want to look. */
import type { PanelStrip } from "../lists/index.ts";

/** What counts as background when it is pressed itself, and nothing in it. */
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

/** Binds the drag until the signal is aborted. */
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
      // Nothing is selected on the way; but whoever clicks beside a field has finished with it.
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
      // The button was released outside of the window.
      if (!buttons) end();
      else port.scrollTo({ left: pressed.left + pressed.x - clientX, top: pressed.top + pressed.y - clientY });
    },
    { signal },
  );
  window.addEventListener("mouseup", end, { signal });
  window.addEventListener("blur", end, { signal });
}
