/** In full screen, the bar shows the title when that is scrolled out of view. Used by the document's panel. */

/** In pixels: the distance from the bar at which the title starts to fade over, and the length of that transition */
const REACH = 16;
const FADE = 32;

interface Parts {
  overlay: HTMLElement;
  bar: HTMLElement;
  element: HTMLElement;
  content: HTMLElement;
  /** The title in the bar */
  title: HTMLElement;
}

/** Follows the scroll position until the returned function is called. */
export function trackHeadline(
  { bar, content, element, overlay, title }: Parts,
  find: () => Element | null,
): () => void {
  let shown = -1;
  const update = () => {
    const headline = find();
    let progress = 0;
    if (headline && overlay.scrollTop > 0) {
      const first = content.firstElementChild;
      const above = first?.matches(".document-lock-controls") ? [bar, first] : [bar];
      const limit = Math.max(...above.map((part) => part.getBoundingClientRect().bottom));
      progress = limit + REACH - headline.getBoundingClientRect().bottom;
    }
    const share = Math.min(1, Math.max(0, progress / FADE));
    if (share === shown) return;
    shown = share;
    title.style.setProperty("--document-title-shown", String(share));
    title.hidden = share === 0;
  };
  update();
  overlay.addEventListener("scroll", update, { passive: true });
  const sizes = new ResizeObserver(update);
  for (const part of [bar, element, content]) sizes.observe(part);
  return () => {
    overlay.removeEventListener("scroll", update);
    sizes.disconnect();
  };
}
