/**
 * The page of a window: loading, navigation, messages in both directions, and everything else the main process can do
 * with it.
 */
import { randomUUID } from "node:crypto";
import { pathToFileURL } from "node:url";
import type { CDPSession, Frame, Page } from "playwright";
import { app } from "./application.ts";
import { createEvent, RuntimeEmitter } from "./events.ts";
import { HiddenPage, type InputEvent } from "./hidden-page.ts";
import { ipcMain, type MessageEvent, MessageReceiver } from "./ipc.ts";
import { type NativeImage, nativeImage } from "./native-image.ts";
import { frames, refusedWindows } from "./open-pages.ts";
import type { PageMessage, PageQuestion } from "./page-bridge.ts";
import { PageLink } from "./page-link.ts";
import { record } from "./records.ts";
import { findSchemeHandler, fromStandIn, toStandIn } from "./scheme.ts";
import { type Session, session } from "./session.ts";
import { textureOf } from "./shared-texture.ts";
import { WebFrame } from "./web-frame.ts";

export interface WebPreferences {
  preload?: string;
  additionalArguments?: string[];
  partition?: string;
  session?: Session;
  /** The page isn't shown; its pictures are drawn elsewhere. */
  offscreen?: object;
}

/** The window of a page, as far as the page needs it */
export interface ContentsOwner {
  pageFocused(focused: boolean): void;
  isFocused(): boolean;
  size(): { width: number; height: number };
  pageMoved(bounds: { x: number; y: number; width: number; height: number }): void;
  /** Runs an operation while Chromium paints the page, even if the window is hidden. */
  whilePainted<Result>(operation: () => Promise<Result>): Promise<Result>;
}

interface WindowRequest {
  url: string;
  frameName: string;
  features: string;
  disposition: string;
  referrer: { url: string; policy: string };
}
type WindowOpenHandler = (request: WindowRequest) => { action: "allow" | "deny" };

interface Load {
  address: string;
  resolve(): void;
  reject(error: Error): void;
}

let lastId = 0;
const allContents = new Map<number, WebContents>();

export class WebContents extends RuntimeEmitter {
  readonly id = ++lastId;
  readonly ipc = new MessageReceiver();
  readonly mainFrame = new WebFrame(this, null);
  readonly session: Session;
  readonly link: PageLink;
  readonly #preferences: WebPreferences;
  readonly #owner: ContentsOwner;
  /** Set if the page is drawn elsewhere */
  #hidden: HiddenPage | undefined;
  #page: Page | undefined;
  #cdp: CDPSession | undefined;
  #attached!: Promise<CDPSession>;
  #attach!: (cdp: CDPSession) => void;
  /** The current document. Events of earlier ones are ignored. */
  #document: string | undefined;
  /** The address that the page itself is about to load */
  #wanted: string | undefined;
  #load: Load | undefined;
  #loading = false;
  #crashed = false;
  #destroyed = false;
  #audible = false;
  /** Allows one capture of the page's sound */
  #soundToken: string | undefined;
  #muted = false;
  #windowOpenHandler: WindowOpenHandler | undefined;

  constructor(preferences: WebPreferences, owner: ContentsOwner) {
    super("a page", [
      "before-input-event",
      "blur",
      "destroyed",
      "devtools-closed",
      "devtools-opened",
      "did-fail-load",
      "did-finish-load",
      "did-navigate",
      "did-navigate-in-page",
      "did-start-loading",
      "did-start-navigation",
      "did-stop-loading",
      "dom-ready",
      "focus",
      "media-paused",
      "media-started-playing",
      "paint",
      "preload-error",
      "render-process-gone",
      "will-navigate",
      "will-prevent-unload",
      "will-redirect",
    ]);
    allContents.set(this.id, this);
    this.#preferences = preferences;
    this.#owner = owner;
    this.session = preferences.session ?? session.fromPartition(preferences.partition ?? "");
    if (this.session !== session.defaultSession) {
      throw new Error("The Chromium runtime only opens windows in the default session.");
    }
    this.link = new PageLink({
      preload: preferences.preload,
      additionalArguments: preferences.additionalArguments,
      opened: () => {
        if (this.listenerCount("before-input-event") > 0) this.link.tell(["watch-keys", true]);
        this.#notifyFocus(owner.isFocused(), false);
      },
      received: (message) => this.#receive(message),
      asked: (question) => this.#answerQuestion(question),
      failed: (error) => this.emit("preload-error", createEvent(), preferences.preload, error),
    });
    this.awaitPage();
    this.on("newListener", (name) => {
      if (name === "before-input-event") this.link.tell(["watch-keys", true]);
    });
  }

  /** Makes commands wait until there is a page: at the start, and after the user has closed it. */
  awaitPage(): void {
    this.#cdp = undefined;
    this.#attached = new Promise((resolve) => {
      this.#attach = resolve;
    });
  }

  /** Uses a page that Chromium has opened. Returns the id by which Chromium knows its window. */
  async attach(page: Page): Promise<string> {
    const cdp = await page.context().newCDPSession(page);
    this.#page = page;
    const { frameTree } = await cdp.send("Page.getFrameTree");
    const mainFrameId = frameTree.frame.id;
    frames.set(mainFrameId, { contents: this, frame: this.mainFrame });
    this.#watchNavigation(cdp, mainFrameId);
    this.link.listen(cdp, mainFrameId);
    this.#watchForeignFrames(page);
    cdp.on("Inspector.targetCrashed", () => {
      this.#crashed = true;
      this.#loading = false;
      this.emit("render-process-gone", createEvent(), { reason: "crashed", exitCode: 1 });
    });
    await Promise.all([
      cdp.send("Inspector.enable"),
      cdp.send("Page.enable"),
      cdp.send("Runtime.enable"),
      cdp.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      this.link.install(page, cdp),
    ]);
    if (this.#preferences.offscreen) {
      const paint = (data: string) => this.emit("paint", createEvent({ texture: textureOf(data) }));
      this.#hidden = new HiddenPage(page, cdp, paint);
      await this.#hidden.resize(this.#owner.size());
    }
    this.#cdp = cdp;
    this.#attach(cdp);
    return mainFrameId;
  }

  #watchNavigation(cdp: CDPSession, mainFrameId: string): void {
    cdp.on("Page.frameAttached", ({ frameId, parentFrameId }) => {
      const parent = frames.get(parentFrameId)?.frame ?? this.mainFrame;
      frames.set(frameId, { contents: this, frame: new WebFrame(this, parent) });
    });
    cdp.on("Page.frameDetached", ({ frameId, reason }) => {
      if (reason === "swap") return;
      frames.get(frameId)?.frame.markDestroyed();
      frames.delete(frameId);
    });
    cdp.on("Page.frameRequestedNavigation", ({ frameId, url, disposition }) => {
      if (frameId === mainFrameId && disposition === "currentTab") this.#wanted = fromStandIn(url);
    });
    cdp.on("Page.frameStartedNavigating", ({ frameId, url, navigationType }) => {
      const frame = frames.get(frameId)?.frame;
      if (!frame || url.startsWith("chrome-error:")) return;
      const isSameDocument = /same/i.test(navigationType);
      const isMainFrame = frame === this.mainFrame;
      const address = fromStandIn(url);
      if (isMainFrame && !isSameDocument && !this.#loading) this.#startLoading();
      const event = createEvent({ url: address, isSameDocument, isMainFrame, frame });
      this.emit("did-start-navigation", event, address, isSameDocument, isMainFrame, 1, frame.routingId);
    });
    cdp.on("Page.frameNavigated", ({ frame }) => {
      const known = frames.get(frame.id)?.frame;
      if (!known) return;
      known.url = frame.url + (frame.urlFragment ?? "");
      if (known !== this.mainFrame) return;
      this.#wanted = undefined;
      if (frame.unreachableUrl) {
        this.#document = undefined;
        known.url = frame.unreachableUrl;
        // The error page may arrive after the next load has started.
        if (!this.#load || this.#load.address === known.url) this.#failLoad(known.url, "net::ERR_FAILED");
        return;
      }
      this.#document = frame.loaderId;
      this.#crashed = false;
      this.session.applyPermissions(this, known.origin).catch((error) => console.error(error));
      this.emit("did-navigate", createEvent(), known.url, 200, "OK");
    });
    cdp.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      const frame = frames.get(frameId)?.frame;
      if (!frame) return;
      frame.url = url;
      this.emit("did-navigate-in-page", createEvent(), frame.url, frame === this.mainFrame, 1, frame.routingId);
      if (frame === this.mainFrame && this.#load?.address === frame.url) {
        const load = this.#endLoad();
        this.emit("did-stop-loading");
        load?.resolve();
      }
    });
    cdp.on("Page.lifecycleEvent", ({ frameId, loaderId, name }) => {
      if (frameId !== mainFrameId || loaderId !== this.#document) return;
      if (name === "DOMContentLoaded") this.emit("dom-ready", createEvent());
      if (name === "load") this.#finishLoad();
    });
    this.#watchWindows(cdp);
  }

  #watchWindows(cdp: CDPSession): void {
    cdp.on("Page.windowOpen", ({ url, windowName, windowFeatures }) => {
      const address = fromStandIn(url);
      refusedWindows.add(address);
      const answer = this.#windowOpenHandler?.({
        url: address,
        frameName: windowName,
        features: windowFeatures.join(","),
        disposition: "new-window",
        referrer: { url: this.getURL(), policy: "strict-origin-when-cross-origin" },
      });
      if (answer?.action !== "deny") {
        console.error(`[Chromium runtime] A page tried to open a window (${address}), which isn't supported.`);
      }
    });
  }

  /** Frames from other sites run in separate processes, and Chromium reports the windows they open only there. */
  #watchForeignFrames(page: Page): void {
    const watched = new Set<Frame>();
    const watch = async (frame: Frame) => {
      if (frame === page.mainFrame() || watched.has(frame)) return;
      watched.add(frame);
      try {
        const cdp = await page.context().newCDPSession(frame);
        cdp.on("close", () => {
          watched.delete(frame);
          // The frame may have moved to yet another site, and so to another process.
          if (!page.isClosed() && !frame.isDetached()) void watch(frame);
        });
        this.#watchWindows(cdp);
        await cdp.send("Page.enable");
      } catch {
        // The frame runs in the page's own process, or was removed.
        watched.delete(frame);
      }
    };
    page.on("framenavigated", (frame) => void watch(frame));
  }

  #receive(message: PageMessage): void {
    switch (message[0]) {
      case "send": {
        const [, channel, args] = message;
        const event = this.#messageEvent();
        this.ipc.emit(channel, event, ...args);
        ipcMain.emit(channel, event, ...args);
        break;
      }
      case "invoke":
        void this.#answerCall(message[1], message[2], message[3]);
        break;
      case "focus":
        this.#owner.pageFocused(message[1]);
        break;
      case "bounds": {
        const [, x, y, width, height] = message;
        this.#owner.pageMoved({ x, y, width, height });
        break;
      }
      case "navigate": {
        const address = message[1];
        if (!this.#asksToNavigate("will-navigate", address, this.mainFrame)) return;
        if (findSchemeHandler(address)) this.loadURL(address);
        else record("open with another program", address);
        break;
      }
      case "audible":
        this.#audible = message[1];
        this.emit(this.#audible ? "media-started-playing" : "media-paused");
        break;
      case "error":
        console.error(`[Chromium runtime] The bridge script failed: ${message[1]}`);
        this.emit("preload-error", createEvent(), this.#preferences.preload, new Error(message[1]));
        break;
    }
  }

  async #answerCall(id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const handler = this.ipc.findHandler(channel) ?? ipcMain.findHandler(channel);
      if (!handler) throw new Error(`No handler registered for '${channel}'`);
      this.link.tell(["answer", id, true, await handler(this.#messageEvent(), ...args)]);
    } catch (error) {
      this.link.tell(["answer", id, false, new Error(`Error invoking remote method '${channel}': ${error}`)]);
    }
  }

  #messageEvent(): MessageEvent {
    return {
      sender: this,
      senderFrame: this.mainFrame,
      processId: this.mainFrame.processId,
      frameId: this.mainFrame.routingId,
      ports: [],
      reply: (channel, ...args) => this.send(channel, ...args),
    };
  }

  #answerQuestion(question: PageQuestion): unknown {
    if (question[0] === "key") {
      const event = createEvent();
      const input = question[1];
      const names = { shift: input.shift, control: input.control, alt: input.alt, meta: input.meta };
      const modifiers = Object.entries(names).flatMap(([name, pressed]) => (pressed ? [name] : []));
      this.emit("before-input-event", event, { ...input, modifiers });
      return event.defaultPrevented;
    }
    if (question[0] === "display-media") return this.session.refuseDisplayMedia(this);
    if (question[0] === "own-sound") return this.#refuseOwnSound(question[1]);
    const event = this.#messageEvent();
    ipcMain.emit(question[1], event, ...question[2]);
    return event.returnValue;
  }

  /** Only the page itself can be captured here, so other pages get no token. */
  getMediaSourceId(requester: WebContents): string {
    this.#soundToken = requester === this ? randomUUID() : undefined;
    return this.#soundToken ?? "";
  }

  #refuseOwnSound(token: string): string {
    const isKnown = token === this.#soundToken;
    this.#soundToken = undefined;
    // With a display, Chromium would show a bar that says that the page is being shared.
    if (!app.chromium.headless) return "Not supported";
    return isKnown && this.session.allowsSoundCapture(this) ? "" : "Permission denied";
  }

  send(channel: string, ...args: unknown[]): void {
    this.link.tell(["message", channel, args]);
  }

  /** Decides whether a document may load. Called for each request before it is sent. */
  allowsNavigation(address: string, frame: WebFrame, redirected: boolean): boolean {
    if (redirected) return this.#asksToNavigate("will-redirect", address, frame);
    if (frame !== this.mainFrame || this.#wanted !== address) return true;
    this.#wanted = undefined;
    return this.#asksToNavigate("will-navigate", address, frame);
  }

  #asksToNavigate(name: "will-navigate" | "will-redirect", url: string, frame: WebFrame): boolean {
    const isMainFrame = frame === this.mainFrame;
    const event = createEvent({ url, isSameDocument: false, isMainFrame, frame, initiator: frame });
    this.emit(name, event, url, false, isMainFrame, frame.processId, frame.routingId);
    if (event.defaultPrevented && isMainFrame) this.#failLoad(url, "net::ERR_ABORTED");
    return !event.defaultPrevented;
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#windowOpenHandler = handler;
  }

  loadURL(address: string): Promise<void> {
    this.#load?.reject(loadError("net::ERR_ABORTED", this.#load.address));
    const loaded = new Promise<void>((resolve, reject) => {
      const load = { address, resolve, reject };
      this.#load = load;
      this.#startLoading();
      this.#attached
        .then(async (cdp) => {
          if (this.#load !== load) return;
          const { errorText } = await cdp.send("Page.navigate", { url: toStandIn(address) });
          if (errorText && this.#load === load) this.#failLoad(address, errorText);
        })
        .catch((error) => {
          if (this.#load === load) this.#failLoad(address, String(error));
        });
    });
    // Callers that don't wait for the page are told about the failure by an event.
    loaded.catch(() => {});
    return loaded;
  }

  loadFile(
    file: string,
    options: { query?: Record<string, string>; search?: string; hash?: string } = {},
  ): Promise<void> {
    // Chromium writes drive letters in upper case, and compares addresses with this one.
    const address = pathToFileURL(file.replace(/^[a-z]:/, (drive) => drive.toUpperCase()));
    if (options.query) address.search = new URLSearchParams(options.query).toString();
    if (options.search) address.search = options.search;
    if (options.hash) address.hash = options.hash;
    return this.loadURL(address.href);
  }

  #startLoading(): void {
    if (this.#loading) return;
    this.#loading = true;
    this.emit("did-start-loading");
  }

  /** Returns the load that ends here, if the main process has requested one. */
  #endLoad(): Load | undefined {
    const load = this.#load;
    this.#load = undefined;
    this.#loading = false;
    return load;
  }

  #finishLoad(): void {
    const load = this.#endLoad();
    this.emit("did-finish-load", createEvent());
    this.emit("did-stop-loading");
    load?.resolve();
  }

  #failLoad(address: string, errorText: string): void {
    if (!this.#loading) return;
    const load = this.#endLoad();
    // A canceled load hasn't failed.
    if (!errorText.includes("ABORTED")) {
      this.emit("did-fail-load", createEvent(), -2, errorText.replace("net::", ""), address, true, 1, 1);
    }
    this.emit("did-stop-loading");
    load?.reject(loadError(errorText, address));
  }

  reload(): void {
    this.#reload(false);
  }

  #reload(ignoreCache: boolean): void {
    if (this.#crashed) {
      void this.loadURL(this.getURL());
      return;
    }
    this.#startLoading();
    this.#cdp?.send("Page.reload", { ignoreCache }).catch((error) => this.#failLoad(this.getURL(), String(error)));
  }

  getURL(): string {
    return this.mainFrame.url;
  }

  isLoadingMainFrame(): boolean {
    return this.#loading;
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  isCurrentlyAudible(): boolean {
    return this.#audible && !this.#muted;
  }

  /** Resizes a page that isn't on the screen with its window. */
  follow(size: { width: number; height: number }): void {
    this.#hidden?.resize(size).catch(() => {});
  }

  startPainting(): void {
    this.#hidden?.setPainting(true);
  }

  stopPainting(): void {
    this.#hidden?.setPainting(false);
  }

  sendInputEvent(event: InputEvent): void {
    this.#hidden?.handleInput(event);
  }

  /** Does nothing: hidden pages believe that they have the focus, and visible ones get it from their window. */
  focus(): void {}

  /** Makes the page draw a picture of another one. */
  sendPicture(data: string, args: unknown[]): void {
    this.link.tell(["picture", data, args]);
  }

  /** Runs a script in a frame. Frames from other sites run in separate processes, which Playwright finds. */
  async runScript(frame: WebFrame, script: string): Promise<unknown> {
    const find = (wanted: WebFrame): Frame | undefined =>
      wanted.parent
        ? find(wanted.parent)?.childFrames()[wanted.parent.frames.indexOf(wanted)]
        : this.#page?.mainFrame();
    const found = find(frame);
    if (!found) throw new Error("The frame no longer exists.");
    return found.evaluate(script);
  }

  /** Does nothing: the debugging protocol has no command for this. With a display, F12 opens the tools. */
  openDevTools(options?: object): void {
    record("webContents.openDevTools", options);
    this.emit("devtools-opened");
  }

  async capturePage(area?: { x: number; y: number; width: number; height: number }): Promise<NativeImage> {
    const cdp = await this.#attached;
    const clip = area && { ...area, scale: 1 };
    const { data } = await this.#owner.whilePainted(() => cdp.send("Page.captureScreenshot", { format: "png", clip }));
    return nativeImage.createFromBuffer(Buffer.from(data, "base64"));
  }

  /** Sets the color behind the page, as "#RRGGBB" or "#AARRGGBB". It also shows while the page loads. */
  async setBackgroundColor(color: string): Promise<void> {
    const [, alpha = "ff", red, green, blue] = /^#(..)?(..)(..)(..)$/.exec(color) ?? [];
    if (red === undefined || green === undefined || blue === undefined) return;
    const cdp = await this.#attached;
    // With a display, black would show through a transparent page, not the desktop.
    if (alpha !== "ff" && !app.chromium.headless) return;
    const [r = 0, g = 0, b = 0, a = 0] = [red, green, blue, alpha].map((part) => Number.parseInt(part, 16));
    await cdp.send("Emulation.setDefaultBackgroundColorOverride", { color: { r, g, b, a: a / 255 } });
  }

  /** Tells the page that its window has received or lost the focus. With a display, Chromium does this. */
  notifyFocus(focused: boolean): void {
    this.#notifyFocus(focused, true);
  }

  #notifyFocus(focused: boolean, isNews: boolean): void {
    if (app.chromium.headless) this.link.tell(["focus", focused, isNews]);
  }

  /** Does nothing: Chromium has no command for this. Timers of hidden pages may be late by a second. */
  setBackgroundThrottling(_allowed: boolean): void {}

  /** Focuses the page. Playwright's own command fails after a page has crashed. */
  async bringToFront(): Promise<void> {
    await this.#cdp?.send("Page.bringToFront");
  }

  /** Closes the page after its "unload" handlers have run. */
  async closePage(): Promise<void> {
    await this.#cdp?.send("Page.close");
  }

  forcefullyCrashRenderer(): void {
    // The process can't answer the command that ends it.
    this.#cdp?.send("Page.crash").catch(() => {});
  }

  /** Called when the window has closed. */
  markDestroyed(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.#load?.reject(loadError("net::ERR_ABORTED", this.#load.address));
    this.link.end();
    allContents.delete(this.id);
    for (const [id, { contents }] of frames) if (contents === this) frames.delete(id);
    this.mainFrame.markDestroyed();
    this.emit("destroyed");
  }
}

function loadError(errorText: string, address: string): Error {
  const code = errorText.replace("net::", "");
  return Object.assign(new Error(`${code} loading '${address}'`), { code, url: address });
}

export const webContents = {
  getAllWebContents: (): WebContents[] => [...allContents.values()],
  fromId: (id: number): WebContents | undefined => allContents.get(id),
};
