/**
 * Windows. The main process reads and changes them synchronously, as with Electron. So every window object holds its
 * own state and emits its events immediately, and the Chromium window follows.
 */
import type { Page } from "playwright";
import { app } from "./application.ts";
import { createEvent, RuntimeEmitter } from "./events.ts";
import type { NativeImage } from "./native-image.ts";
import { NativeWindow } from "./native-window.ts";
import { windows } from "./open-pages.ts";
import { platform } from "./platform.ts";
import { record } from "./records.ts";
import { type Rectangle, screen } from "./screen.ts";
import { WebContents, type WebPreferences } from "./web-contents.ts";

export interface WindowOptions extends Partial<Rectangle> {
  minWidth?: number;
  minHeight?: number;
  show?: boolean;
  title?: string;
  closable?: boolean;
  resizable?: boolean;
  focusable?: boolean;
  fullscreen?: boolean;
  fullscreenable?: boolean;
  maximizable?: boolean;
  minimizable?: boolean;
  alwaysOnTop?: boolean;
  hasShadow?: boolean;
  opacity?: number;
  backgroundColor?: string;
  parent?: BrowserWindow;
  webPreferences?: WebPreferences;
  /** Other options of Electron have no effect here, but can be read back. */
  [option: string]: unknown;
}

/** A window from the point of view of a test */
export interface WindowState {
  id: number;
  /** Chromium's id of the page; empty until there is one */
  target: string;
  title: string;
  url: string;
  visible: boolean;
  focused: boolean;
  minimized: boolean;
  maximized: boolean;
  fullScreen: boolean;
  alwaysOnTop: boolean;
  opacity: number;
  bounds: Rectangle;
  options: Record<string, unknown>;
}

/** How long a closing window waits for the page's "unload" handlers, in milliseconds */
const FAREWELL_TIME = 3000;

let lastId = 0;
let focusedWindow: BrowserWindow | undefined;

/** Focuses a window of the application, or none. */
function moveFocus(next: BrowserWindow | undefined): void {
  const previous = focusedWindow;
  if (previous === next) return;
  focusedWindow = next;
  for (const [window, name] of [
    [previous, "blur"],
    [next, "focus"],
  ] as const) {
    if (!window || window.isDestroyed()) continue;
    window.emit(name, createEvent());
    window.webContents.emit(name);
    // The page of a hidden window isn't told about the focus.
    if (window.isVisible() && !window.isMinimized()) window.webContents.notifyFocus(name === "focus");
    app.emit(`browser-window-${name}`, createEvent(), window);
  }
}

/** Moves the focus to another program. */
export function focusOtherProgram(): void {
  moveFocus(undefined);
}

export class BrowserWindow extends RuntimeEmitter {
  readonly id = ++lastId;
  readonly webContents: WebContents;
  readonly #options: WindowOptions;
  readonly #minimum: { width: number; height: number };
  #native: NativeWindow | undefined;
  #page: Page | undefined;
  #target = "";
  #bounds: Rectangle;
  #title: string;
  /** Whether the window stays visible when the application is hidden on macOS */
  staysWhenHidden = false;
  #visible = false;
  #shownBefore = false;
  #minimized = false;
  #maximized = false;
  #fullScreen = false;
  #closing = false;
  /** Destroys the window if closing the page takes too long. */
  #farewell: NodeJS.Timeout | undefined;
  #destroyed = false;

  constructor(options: WindowOptions = {}) {
    super("a window", [
      "always-on-top-changed",
      "blur",
      "close",
      "closed",
      "enter-full-screen",
      "focus",
      "hide",
      "leave-full-screen",
      "maximize",
      "minimize",
      "move",
      "moved",
      "query-session-end",
      "ready-to-show",
      "resize",
      "resized",
      "restore",
      "show",
      "unmaximize",
    ]);
    if (!app.isReady()) throw new Error("Cannot create BrowserWindow before app is ready");
    this.#options = { ...options };
    this.#minimum = { width: options.minWidth ?? 0, height: options.minHeight ?? 0 };
    this.#title = options.title ?? app.getName();
    this.#bounds = { x: 0, y: 0, width: options.width ?? 800, height: options.height ?? 600 };
    const { x, y } = this.#centered();
    this.#bounds = { ...this.#bounds, x: options.x ?? x, y: options.y ?? y };
    windows.set(this.id, this);
    this.webContents = new WebContents(options.webPreferences ?? {}, {
      pageFocused: (focused) => this.#handleFocusReport(focused),
      isFocused: () => this.isFocused(),
      size: () => this.getBounds(),
      pageMoved: (bounds) => {
        if (this.#native?.isSettled && this.#placement.state === "normal") this.#changeBounds(bounds);
      },
      whilePainted: (operation) => this.#native?.whilePainted(operation) ?? operation(),
    });
    this.webContents.once("dom-ready", () => {
      if (!this.#destroyed) this.emit("ready-to-show");
    });
    app.emit("browser-window-created", createEvent(), this);
    app.emit("web-contents-created", createEvent(), this.webContents);
    if (options.fullscreen) this.#fullScreen = true;
    if (options.show !== false) this.show();
    this.#open().catch((error) => {
      if (!this.#destroyed) console.error("[Chromium runtime] A window could not be opened:", error);
    });
  }

  static getAllWindows(): BrowserWindow[] {
    return [...windows.values()];
  }

  static fromId(id: number): BrowserWindow | null {
    return windows.get(id) ?? null;
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focusedWindow ?? null;
  }

  async #open(): Promise<void> {
    const chromium = app.chromium;
    const page = await chromium.openPage();
    this.#page = page;
    page.on("close", () => this.#handleClosedPage(page));
    page.on("dialog", async (dialog) => {
      if (dialog.type() === "beforeunload") {
        const event = createEvent();
        this.webContents.emit("will-prevent-unload", event);
        const leaves = event.defaultPrevented || !this.#closing;
        if (!leaves) {
          this.#closing = false;
          clearTimeout(this.#farewell);
          app.handleRefusedClose();
        }
        await (leaves ? dialog.accept() : dialog.dismiss()).catch(() => {});
      } else if (chromium.headless) await dialog.dismiss().catch(() => {});
    });
    if (this.#destroyed) {
      await page.close();
      return;
    }
    const targetId = await this.webContents.attach(page);
    this.#target = targetId;
    const { windowId } = await chromium.session.send("Browser.getWindowForTarget", { targetId });
    // Set this before the window is shown, because an empty page is white.
    if (this.#options.backgroundColor) await this.webContents.setBackgroundColor(this.#options.backgroundColor);
    this.#native = new NativeWindow(chromium, windowId);
    this.#place();
    if (focusedWindow === this) this.#bringToFront();
  }

  /** Handles a page that was closed by its user or by a script, not by us. */
  #handleClosedPage(page: Page): void {
    if (this.#destroyed || this.#page !== page || app.chromium.pipe.isClosed) return;
    const event = createEvent();
    if (!this.#closing) this.emit("close", event);
    if (!event.defaultPrevented) {
      this.#finishClosing();
      return;
    }
    // The main process still uses this window, so its page is opened again.
    const address = this.webContents.getURL();
    this.#native = undefined;
    this.webContents.awaitPage();
    this.#open()
      .then(() => this.webContents.loadURL(address))
      .catch((error) => console.error("[Chromium runtime] A closed window could not be opened again:", error));
  }

  get #placement(): { state: "normal" | "maximized" | "fullscreen" | "hidden"; bounds: Rectangle } {
    // A window that hasn't been shown yet has to paint its page, so that it can appear immediately. With a display,
    // this only works outside the screen.
    const unseen = !this.#visible && !this.#shownBefore && app.chromium.headless;
    const hidden = this.#minimized || (!this.#visible && !unseen);
    const state = hidden ? "hidden" : this.#fullScreen ? "fullscreen" : this.#maximized ? "maximized" : "normal";
    return { state, bounds: this.getBounds() };
  }

  #place(): void {
    this.#native?.place(this.#placement);
  }

  #bringToFront(): void {
    this.#native?.focus(() => this.webContents.bringToFront()).catch(() => {});
  }

  #handleFocusReport(focused: boolean): void {
    if (app.chromium.headless || !this.#native?.isSettled || !this.#visible) return;
    if (focused) moveFocus(this);
    else if (focusedWindow === this) moveFocus(undefined);
  }

  show(): void {
    this.#show(true);
  }

  showInactive(): void {
    this.#show(false);
  }

  #show(active: boolean): void {
    const appears = !this.#visible;
    this.#visible = true;
    this.#shownBefore = true;
    this.#place();
    if (active) this.focus();
    if (appears) this.emit("show", createEvent());
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.#place();
    // Windows leaves the focus with a hidden window; macOS keeps it within the application.
    if (focusedWindow === this && platform !== "win32") {
      moveFocus(platform === "darwin" ? this.#nextWindow(() => true) : undefined);
    }
    this.emit("hide", createEvent());
  }

  #nextWindow(fits: (window: BrowserWindow) => boolean): BrowserWindow | undefined {
    const takesFocus = (window: BrowserWindow) => window.isVisible() && !window.isMinimized() && window.isFocusable();
    return BrowserWindow.getAllWindows().find((window) => window !== this && takesFocus(window) && fits(window));
  }

  /** Called when the application is hidden. */
  hideWithApplication(): void {
    if (focusedWindow === this) moveFocus(undefined);
    if (!this.staysWhenHidden) this.hide();
  }

  isVisible(): boolean {
    return this.#visible;
  }

  focus(): void {
    if (!this.#visible || this.#minimized || !this.isFocusable()) return;
    moveFocus(this);
    this.#bringToFront();
  }

  /**
   * On macOS, this only changes the order of the windows. On Windows, it focuses the next window below; if this one is
   * always on top, the next one that is, too.
   */
  blur(): void {
    if (focusedWindow !== this || platform === "darwin") return;
    if (platform !== "win32") moveFocus(undefined);
    else if (this.#visible) {
      moveFocus(this.isAlwaysOnTop() ? this.#nextWindow((window) => window.isAlwaysOnTop()) : undefined);
    }
  }

  isFocused(): boolean {
    return focusedWindow === this;
  }

  minimize(): void {
    if (this.#minimized) return;
    this.#minimized = true;
    this.#place();
    if (focusedWindow === this) moveFocus(undefined);
    this.emit("minimize", createEvent());
  }

  restore(): void {
    if (!this.#minimized) return;
    this.#minimized = false;
    this.#place();
    this.focus();
    this.emit("restore", createEvent());
  }

  isMinimized(): boolean {
    return this.#minimized;
  }

  /** Also shows the window, as in Electron. */
  maximize(): void {
    this.showInactive();
    if (this.#maximized) return;
    this.#maximized = true;
    this.#place();
    this.emit("maximize", createEvent());
    this.emit("resize", createEvent());
  }

  unmaximize(): void {
    if (!this.#maximized) return;
    this.#maximized = false;
    this.#place();
    this.emit("unmaximize", createEvent());
    this.emit("resize", createEvent());
  }

  isMaximized(): boolean {
    return this.#maximized;
  }

  setFullScreen(fullScreen: boolean): void {
    if (this.#fullScreen === fullScreen || (fullScreen && !this.isFullScreenable())) return;
    this.#fullScreen = fullScreen;
    this.#place();
    this.emit(fullScreen ? "enter-full-screen" : "leave-full-screen", createEvent());
    this.emit("resize", createEvent());
  }

  isFullScreen(): boolean {
    return this.#fullScreen;
  }

  setFullScreenable(fullScreenable: boolean): void {
    this.#options.fullscreenable = fullScreenable;
  }

  isFullScreenable(): boolean {
    return this.#options.fullscreenable ?? true;
  }

  setMaximizable(maximizable: boolean): void {
    this.#options.maximizable = maximizable;
  }

  isMaximizable(): boolean {
    return this.#options.maximizable ?? true;
  }

  close(): void {
    if (this.#destroyed || this.#closing || !this.isClosable()) return;
    const event = createEvent();
    this.emit("close", event);
    if (event.defaultPrevented || this.#destroyed) return;
    this.#closing = true;
    // The page may still have to save something in its "unload" handlers.
    if (this.#page) this.webContents.closePage().catch(() => this.destroy());
    else this.destroy();
    this.#farewell = setTimeout(() => {
      if (this.#closing) this.destroy();
    }, FAREWELL_TIME).unref();
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.#page?.close().catch(() => {});
    this.#finishClosing();
  }

  #finishClosing(): void {
    if (this.#destroyed) return;
    if (focusedWindow === this) moveFocus(undefined);
    this.#destroyed = true;
    this.#visible = false;
    windows.delete(this.id);
    this.webContents.markDestroyed();
    this.emit("closed");
    // Other handlers of the same event may open another window.
    setImmediate(() => {
      if (windows.size === 0) app.handleAllWindowsClosed();
    });
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  /** Whether the window is closing, and its page is running its "unload" handlers */
  get isClosing(): boolean {
    return this.#closing;
  }

  #centered(): Rectangle {
    const { workArea } = screen.getDisplayMatching(this.#bounds);
    const { width, height } = this.#bounds;
    return {
      x: Math.round(workArea.x + (workArea.width - width) / 2),
      y: Math.round(workArea.y + (workArea.height - height) / 2),
      width,
      height,
    };
  }

  #changeBounds(bounds: Rectangle): void {
    const before = this.#bounds;
    const resized = before.width !== bounds.width || before.height !== bounds.height;
    const moved = before.x !== bounds.x || before.y !== bounds.y;
    if (!resized && !moved) return;
    this.#bounds = bounds;
    if (resized) {
      this.webContents.follow(bounds);
      this.emit("resize", createEvent());
    }
    if (moved) this.emit("move", createEvent());
  }

  setBounds(bounds: Partial<Rectangle>, _animate?: boolean): void {
    const { x, y, width, height } = { ...this.#bounds, ...bounds };
    this.#changeBounds({
      x: Math.round(x),
      y: Math.round(y),
      width: Math.round(Math.max(1, this.#minimum.width, width)),
      height: Math.round(Math.max(1, this.#minimum.height, height)),
    });
    this.#place();
  }

  getBounds(): Rectangle {
    const display = () => screen.getDisplayMatching(this.#bounds);
    if (this.#fullScreen) return { ...display().bounds };
    return this.#maximized ? { ...display().workArea } : { ...this.#bounds };
  }

  getNormalBounds(): Rectangle {
    return { ...this.#bounds };
  }

  /** Windows have no visible frame here. */
  getContentBounds(): Rectangle {
    return this.getBounds();
  }

  setContentBounds(bounds: Partial<Rectangle>): void {
    this.setBounds(bounds);
  }

  setMinimumSize(width: number, height: number): void {
    Object.assign(this.#minimum, { width, height });
  }

  getMinimumSize(): [width: number, height: number] {
    return [this.#minimum.width, this.#minimum.height];
  }

  setAlwaysOnTop(alwaysOnTop: boolean, level = "floating", relativeLevel = 0): void {
    const changed = this.isAlwaysOnTop() !== alwaysOnTop;
    this.#options.alwaysOnTop = alwaysOnTop;
    record("window.setAlwaysOnTop", this.id, alwaysOnTop, level, relativeLevel);
    if (changed) this.emit("always-on-top-changed", createEvent(), alwaysOnTop);
  }

  isAlwaysOnTop(): boolean {
    return this.#options.alwaysOnTop ?? false;
  }

  setOpacity(opacity: number): void {
    this.#options.opacity = Math.max(0, Math.min(1, opacity));
  }

  getOpacity(): number {
    return this.#options.opacity ?? 1;
  }

  setTitle(title: string): void {
    this.#title = title;
  }

  getTitle(): string {
    return this.#title;
  }

  setBackgroundColor(backgroundColor: string): void {
    this.#options.backgroundColor = backgroundColor;
    // If the window is closed in the meantime, its color doesn't matter.
    this.webContents.setBackgroundColor(backgroundColor).catch(() => {});
  }

  setHasShadow(hasShadow: boolean): void {
    this.#options.hasShadow = hasShadow;
  }

  hasShadow(): boolean {
    return this.#options.hasShadow ?? true;
  }

  setFocusable(focusable: boolean): void {
    this.#options.focusable = focusable;
    if (!focusable && focusedWindow === this) moveFocus(undefined);
  }

  isFocusable(): boolean {
    return this.#options.focusable ?? true;
  }

  isClosable(): boolean {
    return this.#options.closable ?? true;
  }

  setVisibleOnAllWorkspaces(
    visible: boolean,
    options?: { visibleOnFullScreen?: boolean; skipTransformProcessType?: boolean },
  ): void {
    this.#options["visibleOnAllWorkspaces"] = visible;
    if (!options?.skipTransformProcessType) {
      if (options?.visibleOnFullScreen) app.dock?.hide();
      else void app.dock?.show();
    }
    record("window.setVisibleOnAllWorkspaces", this.id, visible, options);
  }

  setVibrancy(type: string | null, options?: object): void {
    this.#options["vibrancy"] = type;
    record("window.setVibrancy", this.id, type, options);
  }

  setBackgroundMaterial(material: string): void {
    this.#options["backgroundMaterial"] = material;
    record("window.setBackgroundMaterial", this.id, material);
    this.setBackgroundColor(material === "none" ? "#FFFFFF" : "#00000000");
  }

  setWindowButtonVisibility(visible: boolean): void {
    this.#options["windowButtons"] = visible;
    record("window.setWindowButtonVisibility", this.id, visible);
  }

  getMediaSourceId(): string {
    return `window:${this.id}:0`;
  }

  loadURL(address: string): Promise<void> {
    return this.webContents.loadURL(address);
  }

  loadFile(...args: Parameters<WebContents["loadFile"]>): Promise<void> {
    return this.webContents.loadFile(...args);
  }

  reload(): void {
    this.webContents.reload();
  }

  capturePage(area?: Rectangle): Promise<NativeImage> {
    return this.webContents.capturePage(area);
  }

  read(): WindowState {
    const { webPreferences: _page, parent: _parent, icon: _icon, ...options } = this.#options;
    return {
      id: this.id,
      target: this.#target,
      title: this.#title,
      url: this.webContents.getURL(),
      visible: this.#visible,
      focused: this.isFocused(),
      minimized: this.#minimized,
      maximized: this.#maximized,
      fullScreen: this.#fullScreen,
      alwaysOnTop: this.isAlwaysOnTop(),
      opacity: this.getOpacity(),
      bounds: this.getBounds(),
      options,
    };
  }
}
