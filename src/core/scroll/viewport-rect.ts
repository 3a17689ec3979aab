/** Rectangles of the window and its visible part, used for placing popovers, panels and menus */

/** CSS pixels in window coordinates */
export interface ViewportRect {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly width: number;
  readonly height: number;
}

/** The rectangle of an area that starts at the window's top left corner */
export function rectFromSize(width: number, height: number): ViewportRect {
  return { left: 0, top: 0, right: width, bottom: height, width, height };
}

/** The visible part of the page, which pinch zoom and an on-screen keyboard reduce */
export function visibleViewportRect(): ViewportRect {
  const { clientHeight, clientWidth } = document.documentElement;
  const page = rectFromSize(clientWidth, clientHeight);
  const visual = window.visualViewport;
  if (!visual) return page;
  const left = Math.max(page.left, visual.offsetLeft);
  const top = Math.max(page.top, visual.offsetTop);
  const right = Math.max(left, Math.min(page.right, visual.offsetLeft + visual.width));
  const bottom = Math.max(top, Math.min(page.bottom, visual.offsetTop + visual.height));
  return { left, top, right, bottom, width: right - left, height: bottom - top };
}
