/**
 * The popover of all menus of the player's controls. The desktop's small window is only as high as its buttons, so a
 * menu first requests more height and is shown when the window has grown. After the closing animation, it releases the
 * height.
 */
// The check mark of selected lines
import "../../../core/ui/menu.css";
import "./menu-popover.css";
import { AnchoredPopover, type PopoverOptions } from "../../../core/ui/index.ts";

/** A class of the body in a small player window */
const COMPACT = "media-desktop-compact";
/** Hides a frame until its window is high enough. */
const PENDING = "media-menu-pending";
const CLOSING = "media-menu-closing";
/** The additional height of the window for a menu, set by the bridge */
const ROOM = "--media-menu-space";

const MAX_HEIGHT = 1024;
/** How long a menu waits for a window that has agreed to grow, in milliseconds */
const GROWTH_TIME = 250;

/** A list that scrolls below a fixed header */
const LIST = ".media-provider-list";
const OVERFLOWS = "overflows";

interface Closing {
  frame: HTMLElement;
  onRemove: (() => void) | undefined;
}

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** The height at which a frame can show all of its content */
function neededHeight(frame: HTMLElement): number {
  const { borderBottomWidth, borderTopWidth, paddingBottom, paddingTop } = getComputedStyle(frame);
  const content = frame.firstElementChild ?? frame;
  const chrome = [borderBottomWidth, borderTopWidth, paddingBottom, paddingTop].reduce(
    (sum, each) => sum + pixels(each),
    0,
  );
  return Math.min(MAX_HEIGHT, Math.ceil(content.scrollHeight + chrome));
}

const menuRoom = () => document.documentElement.style.getPropertyValue(ROOM);

/**
 * Requests additional height for the window. Resolves when the window has grown, or when waiting any longer is
 * pointless.
 */
async function reserveRoom(height: number): Promise<void> {
  const windowHeight = window.innerHeight;
  const room = menuRoom();
  try {
    await globalThis.dovenixDesktop?.setMediaMenuHeight(height);
  } catch (error) {
    console.warn("[media controls] The window could not be enlarged for a menu.", error);
  }
  if (menuRoom() === room || window.innerHeight !== windowHeight) return;
  await new Promise<void>((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      window.removeEventListener("resize", finish);
      resolve();
    };
    const timer = setTimeout(finish, GROWTH_TIME);
    window.addEventListener("resize", finish);
  });
}

export class MenuPopover extends AnchoredPopover {
  /** The additional height requested last; 0 if there is none */
  requestedHeight = 0;
  /** The latest request that hasn't been answered */
  reserving: Promise<void> | null = null;
  closing: Closing | null = null;
  opening = false;

  constructor(options: PopoverOptions = {}) {
    super({ width: 320, flipHorizontal: true, compactHeightLimit: false, ...options });
  }

  /** Shows a frame that is already in the page. In a small window, it stays invisible until there is enough room. */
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

  /** Hides the frame immediately. It stays in the page. */
  override close(): void {
    super.close();
    if (!this.opening) this.releaseSpace();
  }

  /** Closes with an animation, removes the frame from the page, and then calls `onRemove`. */
  dismiss(onRemove?: () => void): void {
    this.finishClosing(false);
    const { frame } = this;
    // Without a frame, `close` only stops following the anchor.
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

  /** Ends a running closing animation. */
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
    // The same click may open the next menu, which then uses the same space.
    if (document.hidden) releaseUnlessUsed();
    else requestAnimationFrame(() => requestAnimationFrame(releaseUnlessUsed));
  }

  /** Releases the window's additional height. */
  releaseSpace(): void {
    this.reserving = null;
    if (!this.requestedHeight) return;
    this.requestedHeight = 0;
    globalThis.dovenixDesktop?.setMediaMenuHeight(0).catch((error: unknown) => {
      console.warn("[media controls] The window could not return to its size after a menu.", error);
    });
  }
}

/** For menus whose list scrolls if the window is too low */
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
