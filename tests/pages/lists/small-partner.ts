/**
 * A drag partner to try drags with, until the quick bar is one: a strip at the window's left edge that takes the names of rows.
 * Held outside of it and of all lists, a row first says so and then, in red, that letting go removes its item.
 */
import type { DragPartner } from "../../../src/lists/index.ts";

const WIDTH = 56;

export function makeSmallPartner(): DragPartner {
  const bar = document.createElement("div");
  bar.style.cssText = `position: fixed; inset: 66px auto auto 0; width: ${WIDTH}px; min-height: 200px; overflow: hidden;
    background: var(--veil); font-size: 10px; line-height: 1.6; white-space: pre`;
  document.body.append(bar);
  let isOver = false;
  const partner: DragPartner = {
    isDropFromSidebar: false,
    removalPreviewEnabled: true,
    get isDragOverSidebar() {
      return isOver;
    },
    get dragFromPartner() {
      return isOver;
    },
    start() {},
    drag({ clientX }) {
      isOver = clientX < WIDTH;
      bar.style.outline = isOver ? "2px solid" : "";
    },
    updateDropPreview(_event, { managerRemoval: { armed, outside } }) {
      const preview = document.querySelector<HTMLElement>("#hover_marker_display");
      if (preview) preview.style.outline = outside ? `2px solid ${armed ? "var(--danger)" : "var(--edge)"}` : "";
    },
    releaseDraggedItem({ nickname }, release) {
      if (release) bar.textContent += `${nickname}\n`;
    },
    drop() {},
    cancel() {},
    resetDrag() {
      isOver = false;
      bar.style.outline = "";
    },
    destroy() {
      bar.remove();
    },
  };
  return partner;
}
