/**
 * A window that can become the compact player: changing its shape in both directions, its size and position, and the
 * stage, which is the player in full screen. The media controller has one instance for each window.
 */
import { type BrowserWindow, type Rectangle, screen } from "electron";
import { channelOf, type MediaTransitionMessage } from "../../shared/desktop/index.ts";
import { FLOATING_LEVEL, releaseFocus, setWindowBounds } from "../core/index.ts";
import { sendToPage } from "../pages/index.ts";
import {
  BAR_HEIGHT,
  compactBounds,
  cornerPlacement,
  minWindowWidth,
  type VideoShape,
  withMenuRoom,
} from "./compact-shape.ts";
import { nextStepId, waitForPageAnswer } from "./page-steps.ts";

/** How long a page may take for each step of a change, in milliseconds */
const STEP_LIMIT = 2500;
const CURTAIN_LIMIT = 600;
/** How long the system may take to make a window full screen */
const FULL_SCREEN_LIMIT = 2500;
/** How long to wait after the user has moved or resized the window */
const PLACEMENT_DELAY = 250;
const FADE_STEPS = 8;
const FADE_STEP = 16;

/** The state of a manager before it became the compact player */
interface NormalShape {
  bounds: Rectangle;
  minimum: number[];
  isMaximized: boolean;
  isMaximizable: boolean;
  isOnTop: boolean;
}

export interface PlayerWindowHost {
  readPlacement(): Rectangle | undefined;
  savePlacement(placement: Rectangle): void;
  /** Called when the window has become the compact player or a manager again */
  changed(window: BrowserWindow, compact: boolean): void;
  /** Called when the compact player is on screen */
  shown(window: BrowserWindow): void;
}

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

export class PlayerWindow {
  isCompact = false;
  isStaged = false;
  readonly #window: BrowserWindow;
  readonly #host: PlayerWindowHost;
  #normal: NormalShape | undefined;
  /** The last position, without the space for a menu */
  #placement: Rectangle | undefined;
  #video: VideoShape | undefined;
  #menu = 0;
  #menuRoom = 0;
  #placementTimer: ReturnType<typeof setTimeout> | undefined;
  #wasFullScreenable = true;
  #drag: { cursor: Electron.Point; placement: Rectangle } | undefined;
  /** The change of shape in progress */
  #move: { id: number; isOver: boolean } | undefined;
  #detaches = false;
  #isStageWanted = false;
  /** Resolves after the last requested change of the stage */
  #staging: Promise<void> = Promise.resolve();

  constructor(window: BrowserWindow, host: PlayerWindowHost) {
    this.#window = window;
    this.#host = host;
    // The user is moving or resizing the window with the system's controls. macOS sends many of these events.
    const takeSoon = () => {
      clearTimeout(this.#placementTimer);
      this.#placementTimer = setTimeout(() => this.#rememberPlacement(), PLACEMENT_DELAY);
    };
    window.on("moved", takeSoon);
    window.on("resized", takeSoon);
    window.once("closed", () => clearTimeout(this.#placementTimer));
    window.on("leave-full-screen", () => {
      if (this.isStaged) void this.setStaged(false);
    });
  }

  get isMoving(): boolean {
    return this.#move !== undefined;
  }

  /** Whether the window is becoming the compact player */
  get isDetaching(): boolean {
    return this.#move !== undefined && this.#detaches;
  }

  // ---------- Compact player ----------

  /**
   * Starts to turn the window into the compact player. `focused` means that it receives the focus instead of another
   * program.
   */
  detach(focused: boolean, replacesEmpty: boolean): void {
    this.#detaches = true;
    void this.#change(replacesEmpty, () => {
      // First, because this also brings back the previous size, and maximizes the window if it was maximized.
      if (this.#window.isMinimized()) this.#window.restore();
      this.applyCompactShape();
      if (focused) this.#window.show();
      else {
        this.#window.showInactive();
        // The user has hidden the manager, so the program below gets the focus, unless the video should fill the
        // screen.
        if (!this.#isStageWanted) releaseFocus(this.#window);
      }
    }).then((isDone) => {
      if (isDone) this.#host.shown(this.#window);
    });
  }

  /** Starts to turn the window back into a manager. `onRestore` shows it. */
  reattach(onRestore: () => void): void {
    void this.#staging.then(async () => {
      if (this.isStaged) await this.setStaged(false);
      this.#detaches = false;
      await this.#change(false, () => {
        this.applyNormalShape();
        onRestore();
      });
    });
  }

  /** Turns the player back into a manager immediately. Returns false if it already is one. */
  restore(): boolean {
    this.#cancelMove();
    if (!this.isCompact) return false;
    if (this.isStaged) void this.setStaged(false).then(() => this.applyNormalShape());
    else this.applyNormalShape();
    return true;
  }

  /**
   * Changes the shape of the window while it is invisible. It becomes transparent instead of hidden, because a hidden
   * page isn't drawn and would never report that it is ready.
   */
  async #change(replaceEmpty: boolean, reshape: () => void): Promise<boolean> {
    this.#cancelMove();
    const window = this.#window;
    const move = { id: nextStepId(), isOver: false };
    this.#move = move;
    const isOver = () => move.isOver || window.isDestroyed();
    const step = async (phase: MediaTransitionMessage["phase"]) => {
      const answer = waitForPageAnswer(window.webContents, `${move.id} ${phase}`, STEP_LIMIT);
      sendToPage(window.webContents, "onMediaTransition", {
        id: move.id,
        phase,
        ...(replaceEmpty && { replaceEmpty }),
      });
      return (await answer) as { reducedMotion: boolean } | undefined;
    };
    const start = await step("prepare");
    if (isOver()) return false;
    if (!start) {
      this.#cancelMove();
      return false;
    }
    if (window.isVisible() && !start.reducedMotion) await this.#fadeOut(isOver);
    if (isOver()) return false;
    window.setOpacity(0);
    // On macOS, the window ignores other sizes until it has left full screen.
    await this.#fillScreen(false);
    if (isOver()) return false;
    reshape();
    const isLaidOut = await step("layout");
    if (isOver()) return false;
    window.setOpacity(1);
    void step("in").then((isIn) => {
      if (isOver()) return;
      if (isLaidOut && isIn) this.#move = undefined;
      else this.#cancelMove();
    });
    return true;
  }

  async #fadeOut(isOver: () => boolean): Promise<void> {
    const start = this.#window.getOpacity();
    for (let step = FADE_STEPS - 1; step > 0 && !isOver(); step--) {
      this.#window.setOpacity((start * step) / FADE_STEPS);
      await wait(FADE_STEP);
    }
  }

  #cancelMove(): void {
    const move = this.#move;
    if (!move) return;
    move.isOver = true;
    this.#move = undefined;
    if (this.#window.isDestroyed()) return;
    sendToPage(this.#window.webContents, "onMediaTransition", { id: move.id, phase: "cancel" });
    this.#window.setOpacity(1);
  }

  /** Applies the shape of the compact player at the position of the last one. */
  applyCompactShape(): void {
    const window = this.#window;
    // On Windows, a transparent window also counts as maximized if it just fills its display.
    const isMaximized = window.isMaximizable() && window.isMaximized();
    this.#normal = {
      bounds: isMaximized ? window.getNormalBounds() : window.getBounds(),
      minimum: window.getMinimumSize(),
      isMaximized,
      isMaximizable: window.isMaximizable(),
      isOnTop: window.isAlwaysOnTop(),
    };
    const { workArea } = screen.getDisplayMatching(window.getBounds());
    if (isMaximized) window.unmaximize();
    window.setMaximizable(false);
    window.setAlwaysOnTop(true, FLOATING_LEVEL);
    this.isCompact = true;
    this.#placement = this.#host.readPlacement() ?? cornerPlacement(workArea);
    this.#host.changed(window, true);
    this.layout();
    sendToPage(window.webContents, "onMediaCompact", true);
  }

  applyNormalShape(): void {
    const window = this.#window;
    const normal = this.#normal;
    if (!this.isCompact || !normal || window.isDestroyed()) return;
    this.isCompact = false;
    this.#normal = undefined;
    this.#setMenuRoom(0);
    this.#menu = 0;
    window.setAlwaysOnTop(normal.isOnTop, FLOATING_LEVEL);
    window.setMaximizable(normal.isMaximizable);
    setWindowBounds(window, reachable(normal.bounds));
    window.setMinimumSize(normal.minimum[0] ?? 0, normal.minimum[1] ?? 0);
    // This would also show a hidden window, such as a manager that closes together with its player.
    if (normal.isMaximized && window.isVisible()) window.maximize();
    this.#host.changed(window, false);
    sendToPage(window.webContents, "onMediaCompact", false);
  }

  // ---------- Size and position ----------

  /** Applies the size and position that result from the video, the menu and the user's choice. */
  layout(): void {
    const window = this.#window;
    if (!this.isCompact || this.isStaged || !this.#placement || window.isDestroyed()) return;
    const { workArea } = screen.getDisplayMatching(this.#placement);
    const { bounds, room } = withMenuRoom(compactBounds(this.#placement, this.#video, workArea), this.#menu, workArea);
    // The sizes are those of the content, because the windowed manager keeps its frame on Windows.
    const outer = window.getBounds();
    const inner = window.getContentBounds();
    window.setMinimumSize(
      minWindowWidth(this.#video) + outer.width - inner.width,
      BAR_HEIGHT + outer.height - inner.height,
    );
    setWindowBounds(window, bounds, "content");
    this.#setMenuRoom(room);
  }

  #setMenuRoom(room: number): void {
    if (room === this.#menuRoom) return;
    this.#menuRoom = room;
    const page = this.#window.webContents;
    if (!page.isDestroyed()) page.send(channelOf("mediaMenuSpace"), room);
  }

  /** Sets the video that is shown above the bar, if any. */
  setVideo(video: VideoShape | undefined): void {
    this.#video = video;
    this.layout();
  }

  /** Reserves space for an open menu above the bar; 0 releases it. */
  setMenu(height: number): boolean {
    if (!this.isCompact) return false;
    this.#menu = height;
    this.layout();
    return true;
  }

  /** Moves the window while the user drags the player's handle. */
  drag(phase: unknown): void {
    if (!this.isCompact || this.isStaged || !this.#placement) return;
    const cursor = screen.getCursorScreenPoint();
    if (phase === "start") this.#drag = { cursor, placement: this.#placement };
    if (!this.#drag) return;
    if (phase === "move") {
      const { cursor: from, placement } = this.#drag;
      const moved = { ...placement, x: placement.x + cursor.x - from.x, y: placement.y + cursor.y - from.y };
      this.#placement = moved;
      this.layout();
    } else if (phase === "end") {
      this.#drag = undefined;
      this.rememberPlacement();
    }
  }

  /** Stores the position of this player for the next one. */
  rememberPlacement(): void {
    if (this.isCompact && this.#placement) this.#host.savePlacement(this.#placement);
  }

  #rememberPlacement(): void {
    if (!this.isCompact || this.isStaged || this.isMoving || this.#menu || this.#drag) return;
    const now = this.#window.getContentBounds();
    const own = this.#ownBounds();
    // Otherwise the window is where this class has put it.
    if (own && (["x", "y", "width", "height"] as const).every((part) => own[part] === now[part])) return;
    this.#placement = now;
    this.layout();
    this.rememberPlacement();
  }

  #ownBounds(): Rectangle | undefined {
    if (!this.#placement) return undefined;
    return compactBounds(this.#placement, this.#video, screen.getDisplayMatching(this.#placement).workArea);
  }

  // ---------- Stage ----------

  /** Makes the compact player full screen or ends this. The page fades out in the meantime. */
  setStaged(staged: boolean): Promise<void> {
    this.#isStageWanted = staged;
    this.#staging = this.#staging.then(() => this.#changeStage(staged));
    return this.#staging;
  }

  async #changeStage(staged: boolean): Promise<void> {
    const window = this.#window;
    for (const deadline = Date.now() + STEP_LIMIT; this.isMoving && Date.now() < deadline; ) await wait(FADE_STEP);
    // If the window hasn't become the player, hiding it later gives the focus to the program below.
    if (!this.isCompact) this.#isStageWanted = false;
    if (staged === this.isStaged || !this.isCompact || window.isDestroyed()) return;
    const page = window.webContents;
    this.isStaged = staged;
    const id = nextStepId();
    const isClosed = waitForPageAnswer(page, `${id} curtain`, CURTAIN_LIMIT);
    sendToPage(page, "onMediaCurtain", { closed: true, id });
    await isClosed;
    if (window.isDestroyed()) return;
    // The overlay normally can't become full screen.
    if (staged) {
      this.#wasFullScreenable = window.isFullScreenable();
      window.setFullScreenable(true);
    }
    await this.#fillScreen(staged);
    if (window.isDestroyed()) return;
    if (!staged) {
      window.setFullScreenable(this.#wasFullScreenable);
      this.layout();
    }
    sendToPage(page, "onMediaStage", staged);
    sendToPage(page, "onMediaCurtain", { closed: false, instant: false });
  }

  #fillScreen(full: boolean): Promise<void> {
    const window = this.#window;
    if (window.isFullScreen() === full) return Promise.resolve();
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, FULL_SCREEN_LIMIT);
      const end = () => {
        clearTimeout(timer);
        resolve();
      };
      if (full) window.once("enter-full-screen", end);
      else window.once("leave-full-screen", end);
      window.setFullScreen(full);
    });
  }
}

/** Returns the bounds, or the middle of another display if theirs has been unplugged in the meantime. */
function reachable(bounds: Rectangle): Rectangle {
  const { workArea: area } = screen.getDisplayMatching(bounds);
  const isAcross = bounds.x < area.x + area.width && area.x < bounds.x + bounds.width;
  const isAlong = bounds.y < area.y + area.height && area.y < bounds.y + bounds.height;
  if (isAcross && isAlong) return bounds;
  const width = Math.min(bounds.width, area.width);
  const height = Math.min(bounds.height, area.height);
  const x = area.x + Math.round((area.width - width) / 2);
  const y = area.y + Math.round((area.height - height) / 2);
  return { x, y, width, height };
}
