/** The scrollbar of the settings. There is one for the whole panel, which follows the list or the open page. */
import { attachScrollShadows, makeScrollbarTrack, OverlayScrollbars } from "../../core/scroll/index.ts";

export interface SettingsScrollbar {
  /** Attaches the scrollbar to another element. */
  follow(scroller: HTMLElement): void;
  end(): void;
}

/** Adds the scrollbar to the panel. */
export function mountSettingsScrollbar(panel: HTMLElement): SettingsScrollbar {
  const layer = document.createElement("div");
  layer.id = "settingsScrollbarLayer";
  layer.ariaHidden = "true";
  const track = makeScrollbarTrack("settings-scrollbar bookmark-manager-scrollbar-y");
  layer.append(track);
  panel.append(layer);
  const shadows = attachScrollShadows(layer);
  let scrollbars: OverlayScrollbars | undefined;

  return {
    follow(scroller) {
      scrollbars?.destroy();
      scrollbars = new OverlayScrollbars({
        scroller,
        tracks: { y: track },
        flagged: panel,
        classes: {
          scrolling: "settings-scrollbar-scrolling",
          near: "settings-scrollbar-near",
          dragging: "settings-scrollbar-dragging",
          growing: "settings-scrollbar-growing",
        },
        hoverArea: panel,
        lengths: () => [scroller.clientHeight, scroller.scrollHeight],
        afterFrame(_axis, { intClientSize, intScrollPosition, intScrollSize }) {
          // The layout position, which is where the element is after sliding in
          const { offsetHeight: height, offsetLeft: left, offsetTop: top, offsetWidth: width } = scroller;
          shadows.update("y", intScrollPosition, intScrollSize, intClientSize, { left, top, width, height });
        },
        onScroll: () => true,
      });
    },
    end: () => scrollbars?.destroy(),
  };
}
