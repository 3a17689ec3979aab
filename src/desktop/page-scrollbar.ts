/**
 * The scrollbar of pages beside the manager on macOS, whose windows have no frame and hide native scrollbars. The manager
 * page scrolls in a viewport of its own.
 */
import "./page-scrollbar.css";
import { makeDecoration, OverlayScrollbars } from "../core/scroll/index.ts";

const MANAGER_VIEWPORT = "bookmarkManagerScrollViewport";
/** An element of a page that scrolls as a whole document, and not in its body; the stylesheet knows it too. */
const DOCUMENT_SCROLL = ".documentScroll";

let removeCurrent: (() => void) | undefined;

/** Gives the page that shows now its scrollbar, if it needs one, and takes that of the page before it away. */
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
  // A document's own scrolling is told to the document, which lies above all elements.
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
