/**
 * The popover of every menu of the player's controls. The small window of the desktop is only as high as its buttons: there a
 * menu first asks for room, and shows when the window has grown. It goes with an animation, and then gives the room back.
 */
// The sign of what is chosen.
import "../../../core/ui/menu.css";
import "./menu-popover.css";
import { AnchoredPopover, type PopoverOptions } from "../../../core/ui/index.ts";

/** On the body of a small player's window. */
const COMPACT = "media-desktop-compact";
/** Keeps a frame out of sight until its window has room for it. */
const PENDING = "media-menu-pending";
const CLOSING = "media-menu-closing";
/** How much higher the window is for a menu; the bridge writes it. */
const ROOM = "--media-menu-space";

const MOST_HEIGHT = 1024;
/** For how long a menu waits for a window that has said yes, in milliseconds. */
const GROWTH_TIME = 250;

/** Where a menu's list scrolls by itself, below a head that stays. */
const LIST = ".media-provider-list";
const OVERFLOWS = "overflows";

interface Closing {
  frame: HTMLElement;
  onRemove: (() => void) | undefined;
}

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** Which height a frame needs to show all that it holds. */
function neededHeight(frame: HTMLElement): number {
  const { borderBottomWidth, borderTopWidth, paddingBottom, paddingTop } = getComputedStyle(frame);
  const content = frame.firstElementChild ?? frame;
  const chrome = [borderBottomWidth, borderTopWidth, paddingBottom, paddingTop].reduce(
    (sum, each) => sum + pixels(each),
    0,
  );
  return Math.min(MOST_HEIGHT, Math.ceil(content.scrollHeight + chrome));
}

const menuRoom = () => document.documentElement.style.getPropertyValue(ROOM);

/** Asks for a window that is higher by a menu; resolves when it is, or when waiting for it makes no sense. */
async function reserveRoom(height: number): Promise<void> {
  const windowHeight = window.innerHeight;
  const room = menuRoom();
  try {
    await globalThis.dovenixDesktop?.setMediaMenuHeight(height);
  } catch (error) {
    console.warn("[media controls] The window could not make room for a menu.", error);
  }
  if (menuRoom() === room || window.innerHeight !== windowHeight) return;
  await new Promise<void>((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      window.removeEventListener("resize", goOn);
      resolve();
    };
    const timer = setTimeout(goOn, GROWTH_TIME);
    window.addEventListener("resize", goOn);
  });
}

export class MenuPopover extends AnchoredPopover {
  /** What the window was asked for last; 0 without any. */
  requestedHeight = 0;
  /** The latest request that has no answer yet. */
  reserving: Promise<void> | null = null;
  closing: Closing | null = null;
  opening = false;

  constructor(options: PopoverOptions = {}) {
    super({ width: 320, flipHorizontal: true, compactHeightLimit: false, ...options });
  }

  /** Shows a frame that is in the page. In a small window it comes into sight when there is room for it. */
  override open(frame: HTMLElement, anchor: HTMLElement): void {
    this.finishClosing(false);
    frame.classList.add(PENDING);
    this.opening = true;
    try {
      super.open(frame, anchor);
    } finally {
      this.opening = false;
    }
  }

  /** Hides the frame at once; it stays in the page. */
  override close(): void {
    super.close();
    if (!this.opening) this.releaseSpace();
  }

  /** Closes with an animation and takes the frame out of the page; then calls `onRemove`. */
  dismiss(onRemove?: () => void): void {
    this.finishClosing(false);
    const { frame } = this;
    // Without its frame, closing only ends what follows the anchor.
    this.frame = null;
    super.close();
    if (!frame) {
      onRemove?.();
      this.releaseSpace();
      return;
    }
    const closing = { frame, onRemove };
    this.closing = closing;
    const isSeen = !document.hidden && frame.isConnected && frame.matches(":popover-open");
    if (isSeen && !frame.classList.contains(PENDING)) frame.classList.add(CLOSING);
    void Promise.allSettled(frame.getAnimations().map(({ finished }) => finished)).then(() => {
      if (this.closing === closing) this.finishClosing(true);
    });
  }

  override position(): void {
    super.position();
    const { frame } = this;
    if (!frame) return;
    if (!document.body.classList.contains(COMPACT) || !globalThis.dovenixDesktop?.setMediaMenuHeight) {
      this.releaseSpace();
      this.reveal(frame);
      return;
    }
    const height = neededHeight(frame);
    if (height === this.requestedHeight) {
      if (!this.reserving) this.reveal(frame);
      return;
    }
    this.requestedHeight = height;
    const request = reserveRoom(height);
    this.reserving = request;
    void request.then(() => {
      if (this.reserving !== request) return;
      this.reserving = null;
      if (this.frame === frame) this.queuePosition();
    });
  }

  reveal(frame: HTMLElement): void {
    frame.classList.remove(PENDING);
  }

  /** Ends an animation that still closes a frame. */
  finishClosing(release: boolean): void {
    const { closing } = this;
    if (closing) {
      this.closing = null;
      if (closing.frame.matches(":popover-open")) closing.frame.hidePopover();
      closing.frame.remove();
      closing.onRemove?.();
    }
    if (!release) return;
    const releaseUnlessUsed = () => {
      if (!this.frame && !this.closing) this.releaseSpace();
    };
    // The next menu may open with the same press, and keeps the room.
    if (document.hidden) releaseUnlessUsed();
    else requestAnimationFrame(() => requestAnimationFrame(releaseUnlessUsed));
  }

  /** Gives the window's additional height back. */
  releaseSpace(): void {
    this.reserving = null;
    if (!this.requestedHeight) return;
    this.requestedHeight = 0;
    globalThis.dovenixDesktop?.setMediaMenuHeight(0).catch((error: unknown) => {
      console.warn("[media controls] The window could not take back a menu's room.", error);
    });
  }
}

/** For a menu whose list scrolls by itself where the window is too low for all of it. */
export class ScrollingMenuPopover extends MenuPopover {
  override position(): void {
    const list = this.frame?.querySelector<HTMLElement>(LIST);
    if (!list) {
      super.position();
      return;
    }
    const { scrollTop } = list;
    list.classList.remove(OVERFLOWS);
    super.position();
    const body = this.frame?.firstElementChild;
    list.classList.toggle(OVERFLOWS, body !== null && body !== undefined && body.scrollHeight > body.clientHeight);
    if (scrollTop) list.scrollTop = scrollTop;
  }
}
