/**
 * The scrollbar of pages beside the manager on macOS, whose windows have no frame and hide native scrollbars. The
 * manager page has its own viewport instead.
 */
import "./page-scrollbar.css";
import { makeDecoration, OverlayScrollbars } from "../core/scroll/index.ts";

const MANAGER_VIEWPORT = "bookmarkManagerScrollViewport";
/** Marks pages that scroll the document instead of the body. The stylesheet uses the same class. */
const DOCUMENT_SCROLL = ".documentScroll";

let removeCurrent: (() => void) | undefined;

/** Adds the scrollbar to the current page if it needs one, and removes that of the previous page. */
export function installDesktopPageScrollbar(): void {
  removeCurrent?.();
  removeCurrent = undefined;
  const { body, documentElement } = document;
  if (!body.classList.contains("desktop-mac") || document.getElementById(MANAGER_VIEWPORT)) return;

  const layer = makeDecoration("");
  layer.id = "desktopPageScrollbarLayer";
  const track = makeDecoration("desktop-page-scrollbar desktop-page-scrollbar-y");
  track.append(makeDecoration("desktop-page-scrollbar-thumb"));
  layer.append(track);
  body.append(layer);

  const scroller = document.querySelector(DOCUMENT_SCROLL) ? documentElement : body;
  const scrollbars = new OverlayScrollbars({
    scroller,
    tracks: { y: track },
    flagged: body,
    classes: {
      scrolling: "desktop-page-scrollbar-scrolling",
      near: "desktop-page-scrollbar-near",
      dragging: "desktop-page-scrollbar-dragging",
      growing: "desktop-page-scrollbar-growing",
    },
    lengths: () => [scroller.clientHeight, scroller.scrollHeight],
    onScroll: () => true,
  });
  // When the document itself scrolls, the event is dispatched on `document`, so pass it on to the root element.
  const relay = ({ target }: Event) => {
    if (target === document) documentElement.dispatchEvent(new Event("scroll"));
  };
  document.addEventListener("scroll", relay);

  removeCurrent = () => {
    document.removeEventListener("scroll", relay);
    scrollbars.destroy();
    layer.remove();
  };
}
