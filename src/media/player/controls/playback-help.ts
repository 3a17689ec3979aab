/** The message below the play button that explains why nothing is playing */
import { createPopoverFrame } from "../../../core/ui/index.ts";
import { MenuPopover } from "./menu-popover.ts";
import { followPage, onInteractionOutside } from "./open-popover.ts";

export interface PlaybackHelp {
  open(text: string): void;
  close(): void;
}

/**
 * Shared by all messages, so that ids stay unique in the page when several buttons have one.
 */
let lastId = 0;

/** Creates the message for a button. It is inserted into `host` while it is shown. */
export function createPlaybackHelp(host: HTMLElement, anchor: HTMLElement): PlaybackHelp {
  const popover = new MenuPopover();
  let opened: AbortController | null = null;

  // Can be called at any time; without an open message it does nothing. The frame leaves the page
  // only after its closing animation.
  function close(): void {
    if (!opened) return;
    opened.abort();
    opened = null;
    popover.dismiss();
    anchor.removeAttribute("aria-describedby");
  }

  return {
    open(text) {
      // An open message keeps its text: a second call is ignored until it has been closed.
      if (opened || !anchor.isConnected) return;
      const id = `media-playback-help-${++lastId}`;
      const { frame, scroll } = createPopoverFrame(id, anchor.ariaLabel ?? "", "media-playback-help");
      frame.role = "note";
      scroll.textContent = text;
      // The popover expects a frame that is already in the page, so this comes first.
      host.append(frame);
      popover.open(frame, anchor);
      anchor.setAttribute("aria-describedby", id);
      opened = new AbortController();
      const { signal } = opened;
      // The button counts as inside, so pressing or focusing it doesn't close the message.
      onInteractionOutside([frame, anchor], signal, close);
      followPage(popover, signal);
      const followKey = (event: KeyboardEvent) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        event.stopPropagation();
        close();
      };
      document.addEventListener("keydown", followKey, { signal, capture: true });
    },
    close,
  };
}
