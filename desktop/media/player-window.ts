/**
 * One window that can be the compact player: its way into that shape and back, its size and place there, and the stage, which is the same
 * player in full screen. The media controller has one of these for each window.
 */
import { type BrowserWindow, type Rectangle, screen } from "electron";
import { channelOf, type MediaTransitionMessage } from "../../shared/desktop/index.ts";
import { FLOATING_LEVEL, leaveWindow } from "../core/index.ts";
import { tellPage } from "../pages/index.ts";
import {
  BAR_HEIGHT,
  compactBounds,
  cornerPlacement,
  type FilmShape,
  leastWidth,
  withMenuRoom,
} from "./compact-shape.ts";
import { nextStepId, pageAnswer } from "./page-steps.ts";

/** How long a page gets for each step of a change, in milliseconds. */
const STEP_LIMIT = 2500;
const CURTAIN_LIMIT = 600;
/** How long the system may take to make a window fill the screen. */
const FULL_SCREEN_LIMIT = 2500;
/** After the last move or change of size, before the place counts */
const PLACEMENT_DELAY = 250;
const FADE_STEPS = 8;
const FADE_STEP = 16;

/** What a manager was before it became the compact player. */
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
  /** The window has become the compact player, or a manager again. */
  changed(window: BrowserWindow, compact: boolean): void;
  /** The compact player is on screen. */
  shown(window: BrowserWindow): void;
}

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

export class PlayerWindow {
  isCompact = false;
  isStaged = false;
  readonly #window: BrowserWindow;
  readonly #host: PlayerWindowHost;
  #normal: NormalShape | undefined;
  /** Where it was left, without the room for a menu */
  #placement: Rectangle | undefined;
  #film: FilmShape | undefined;
  #menu = 0;
  #menuRoom = 0;
  #placementTimer: ReturnType<typeof setTimeout> | undefined;
  #wasFullScreenable = true;
  #drag: { cursor: Electron.Point; placement: Rectangle } | undefined;
  /** The change of shape that is under way */
  #move: { id: number; isOver: boolean } | undefined;
  #detaches = false;
  #isStageWanted = false;
  /** Ends with the last change of the stage that was asked for */
  #staging: Promise<void> = Promise.resolve();

  constructor(window: BrowserWindow, host: PlayerWindowHost) {
    this.#window = window;
    this.#host = host;
    // Somebody moves or resizes it by the system's own means. macOS tells so all the way.
    const takeSoon = () => {
      clearTimeout(this.#placementTimer);
      this.#placementTimer = setTimeout(() => this.#takePlacement(), PLACEMENT_DELAY);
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

  /** Whether it is on its way into the compact player. */
  get isDetaching(): boolean {
    return this.#move !== undefined && this.#detaches;
  }

  // ---------- Into the compact player and back ----------

  /** Begins to become the compact player. `focused`: somebody wants to use it now, and no other program. */
  detach(focused: boolean, replacesEmpty: boolean): void {
    this.#detaches = true;
    void this.#change(replacesEmpty, () => {
      this.takeCompactShape();
      if (this.#window.isMinimized()) this.#window.restore();
      if (focused) this.#window.show();
      else {
        this.#window.showInactive();
        // Whoever has hidden the manager goes on in the program below, but not whoever wants the film to fill the screen.
        if (!this.#isStageWanted) leaveWindow(this.#window);
      }
    }).then((isDone) => {
      if (isDone) this.#host.shown(this.#window);
    });
  }

  /** Begins to become a manager again; `onRestore` shows it. */
  reattach(onRestore: () => void): void {
    void this.#staging.then(async () => {
      if (this.isStaged) await this.setStaged(false);
      this.#detaches = false;
      await this.#change(false, () => {
        this.takeNormalShape();
        onRestore();
      });
    });
  }

  /** Becomes a manager again at once; answers whether it was none. */
  restore(): boolean {
    this.#cancelMove();
    if (!this.isCompact) return false;
    if (this.isStaged) void this.setStaged(false).then(() => this.takeNormalShape());
    else this.takeNormalShape();
    return true;
  }

  /**
   * Changes the window's shape while nobody sees it. It is transparent then and not hidden: a hidden page would draw nothing, and so never
   * say that it is ready.
   */
  async #change(replaceEmpty: boolean, reshape: () => void): Promise<boolean> {
    this.#cancelMove();
    const window = this.#window;
    const move = { id: nextStepId(), isOver: false };
    this.#move = move;
    const isOver = () => move.isOver || window.isDestroyed();
    const step = async (phase: MediaTransitionMessage["phase"]) => {
      const answer = pageAnswer(window.webContents, `${move.id} ${phase}`, STEP_LIMIT);
      tellPage(window.webContents, "onMediaTransition", { id: move.id, phase, ...(replaceEmpty && { replaceEmpty }) });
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
    tellPage(this.#window.webContents, "onMediaTransition", { id: move.id, phase: "cancel" });
    this.#window.setOpacity(1);
  }

  /** Takes the compact player's shape at the place where the last one was left. */
  takeCompactShape(): void {
    const window = this.#window;
    this.#normal = {
      bounds: window.getNormalBounds(),
      minimum: window.getMinimumSize(),
      isMaximized: window.isMaximized(),
      isMaximizable: window.isMaximizable(),
      isOnTop: window.isAlwaysOnTop(),
    };
    const { workArea } = screen.getDisplayMatching(window.getBounds());
    if (window.isFullScreen()) window.setFullScreen(false);
    if (window.isMaximized()) window.unmaximize();
    window.setMaximizable(false);
    window.setAlwaysOnTop(true, FLOATING_LEVEL);
    this.isCompact = true;
    this.#placement = this.#host.readPlacement() ?? cornerPlacement(workArea);
    this.#host.changed(window, true);
    this.layout();
    tellPage(window.webContents, "onMediaCompact", true);
  }

  takeNormalShape(): void {
    const window = this.#window;
    const normal = this.#normal;
    if (!this.isCompact || !normal || window.isDestroyed()) return;
    this.isCompact = false;
    this.#normal = undefined;
    this.#setMenuRoom(0);
    this.#menu = 0;
    window.setAlwaysOnTop(normal.isOnTop, FLOATING_LEVEL);
    window.setMaximizable(normal.isMaximizable);
    window.setBounds(normal.bounds);
    window.setMinimumSize(normal.minimum[0] ?? 0, normal.minimum[1] ?? 0);
    if (normal.isMaximized) window.maximize();
    this.#host.changed(window, false);
    tellPage(window.webContents, "onMediaCompact", false);
  }

  // ---------- Size and place ----------

  /** Gives the compact player the size and place that its film, its menu and its user ask for. */
  layout(): void {
    const window = this.#window;
    if (!this.isCompact || this.isStaged || !this.#placement || window.isDestroyed()) return;
    const { workArea } = screen.getDisplayMatching(this.#placement);
    const { bounds, room } = withMenuRoom(compactBounds(this.#placement, this.#film, workArea), this.#menu, workArea);
    // The sizes are those of the content: on Windows the windowed manager keeps its frame.
    const outer = window.getBounds();
    const inner = window.getContentBounds();
    window.setMinimumSize(leastWidth(this.#film) + outer.width - inner.width, BAR_HEIGHT + outer.height - inner.height);
    window.setContentBounds(bounds);
    this.#setMenuRoom(room);
  }

  #setMenuRoom(room: number): void {
    if (room === this.#menuRoom) return;
    this.#menuRoom = room;
    const page = this.#window.webContents;
    if (!page.isDestroyed()) page.send(channelOf("mediaMenuSpace"), room);
  }

  /** The film that shows above the bar, or none. */
  setFilm(film: FilmShape | undefined): void {
    this.#film = film;
    this.layout();
  }

  /** An open menu needs so much room above the bar; 0 gives it back. */
  setMenu(height: number): boolean {
    if (!this.isCompact) return false;
    this.#menu = height;
    this.layout();
    return true;
  }

  /** Follows the hand at the player's handle. */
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

  /** The next player opens where this one is. */
  rememberPlacement(): void {
    if (this.isCompact && this.#placement) this.#host.savePlacement(this.#placement);
  }

  #takePlacement(): void {
    if (!this.isCompact || this.isStaged || this.isMoving || this.#menu || this.#drag) return;
    const now = this.#window.getContentBounds();
    const own = this.#ownBounds();
    // Otherwise it is where we have put it ourselves.
    if (own && (["x", "y", "width", "height"] as const).every((part) => own[part] === now[part])) return;
    this.#placement = now;
    this.layout();
    this.rememberPlacement();
  }

  #ownBounds(): Rectangle | undefined {
    if (!this.#placement) return undefined;
    return compactBounds(this.#placement, this.#film, screen.getDisplayMatching(this.#placement).workArea);
  }

  // ---------- The stage ----------

  /** Makes the compact player fill the screen, or ends that; the page fades out meanwhile. */
  setStaged(staged: boolean): Promise<void> {
    this.#isStageWanted = staged;
    this.#staging = this.#staging.then(() => this.#changeStage(staged));
    return this.#staging;
  }

  async #changeStage(staged: boolean): Promise<void> {
    const window = this.#window;
    for (const deadline = Date.now() + STEP_LIMIT; this.isMoving && Date.now() < deadline; ) await wait(FADE_STEP);
    // It hasn't become the player: whoever hides it later goes on elsewhere.
    if (!this.isCompact) this.#isStageWanted = false;
    if (staged === this.isStaged || !this.isCompact || window.isDestroyed()) return;
    const page = window.webContents;
    this.isStaged = staged;
    const id = nextStepId();
    const isClosed = pageAnswer(page, `${id} curtain`, CURTAIN_LIMIT);
    tellPage(page, "onMediaCurtain", { closed: true, id });
    await isClosed;
    if (window.isDestroyed()) return;
    // The overlay may not fill the screen otherwise.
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
    tellPage(page, "onMediaStage", staged);
    tellPage(page, "onMediaCurtain", { closed: false, instant: false });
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
