/**
 * Runs players in hidden windows and has their pictures drawn into the pages that asked for them. Only runs that were started with the
 * switch do so: the platform calls the way of the pictures an experiment, and a picture says nothing to a screen reader.
 */
import {
  BrowserWindow,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  ipcMain,
  type OffscreenSharedTexture,
  screen,
  sharedTexture,
  type WebContents,
  type WebPreferences,
} from "electron";
import {
  channelOf,
  type MessageName,
  SHARED_WIDGET,
  SHARED_WIDGETS_ARGUMENT,
  type SharedWidgetCommand,
  type SharedWidgetIdentity,
  type SharedWidgetStatus,
  WINDOW_ARGUMENT,
  type WidgetScroll,
} from "../../../shared/desktop/index.ts";
import { attachDesktopNavigationGuard, getDesktopAppUrl, managerFromEvent, tellPage } from "../../pages/index.ts";
import { onDocumentEnd } from "../follow-page.ts";
import { mediaOwner } from "../services.ts";
import { platformInput } from "./platform-input.ts";
import { readCommand, readGeometry, readIdentity, readStatus } from "./read-messages.ts";
import { readScroll, scrollQuestion } from "./scroll-question.ts";

/** The start switch */
const SWITCH = "--hidden-players";
const PAGE = "/shared-widget.html";
/** Until the page says how large its place is */
const FIRST_SIZE = { width: 480, height: 270 };

interface SharedWidget {
  token: number;
  /** The page that asked for it, shows it and drives it */
  owner: WebContents;
  window: BrowserWindow;
  identity: SharedWidgetIdentity;
  autoplay: boolean;
  /** It has the system's media controls. */
  retained: boolean;
  size: { width: number; height: number };
  painting: boolean;
}

const widgets = new Map<number, SharedWidget>();
const followed = new WeakSet<WebContents>();
let lastToken = 0;

/** Whether this run was started with hidden players. */
export function isHiddenPlayerRun(): boolean {
  return process.argv.includes(SWITCH);
}

/** What the page of a manager is started with, so that its bridge offers such players. */
export function sharedWidgetArguments(): string[] {
  return isHiddenPlayerRun() ? [SHARED_WIDGETS_ARGUMENT] : [];
}

/** The page whose sound a page's player makes: that of the hidden window, or the page itself. */
export function audioSource(page: WebContents): WebContents {
  const own = [...widgets.values()].filter(({ owner }) => owner === page);
  return (own.find(({ retained }) => retained) ?? own.at(-1))?.window.webContents ?? page;
}

function widgetOf(page: WebContents, token: unknown): SharedWidget | undefined {
  const widget = widgets.get(token as number);
  return widget?.owner === page ? widget : undefined;
}

function tell({ owner, token }: SharedWidget, report: SharedWidgetStatus): void {
  tellPage(owner, "onSharedWidgetState", token, report);
}

function command({ window }: SharedWidget, order: SharedWidgetCommand): void {
  if (!window.isDestroyed()) window.webContents.send(channelOf("sharedWidgetCommand"), order);
}

function end(widget: SharedWidget): void {
  if (!widgets.delete(widget.token)) return;
  if (!widget.window.isDestroyed()) widget.window.destroy();
}

/** Has the owner's page draw a picture. A page that loads or is busy misses some. */
function show({ owner, token }: SharedWidget, texture: OffscreenSharedTexture): void {
  if (owner.isDestroyed()) {
    texture.release();
    return;
  }
  const importedSharedTexture = sharedTexture.importSharedTexture({
    textureInfo: texture.textureInfo,
    allReferencesReleased: () => texture.release(),
  });
  sharedTexture
    .sendSharedTexture({ frame: owner.mainFrame, importedSharedTexture }, { token })
    .catch(() => {})
    .finally(() => importedSharedTexture.release());
}

function createSharedWidget(owner: BrowserWindow, preferences: WebPreferences, sent: unknown, autoplay: unknown) {
  const identity = readIdentity(sent);
  if (!identity) throw new Error("Invalid shared widget request.");
  const page = owner.webContents;
  const window = new BrowserWindow({
    ...FIRST_SIZE,
    show: false,
    frame: false,
    webPreferences: {
      ...preferences,
      additionalArguments: [`${WINDOW_ARGUMENT}=${SHARED_WIDGET}`],
      // Pictures are as sharp as the display on which they are seen.
      offscreen: {
        useSharedTexture: true,
        deviceScaleFactor: screen.getDisplayMatching(owner.getBounds()).scaleFactor,
      },
      // A click on the application's own play button is none in the player's page.
      autoplayPolicy: "no-user-gesture-required",
      backgroundThrottling: false,
      disableHtmlFullscreenWindowResize: true,
    },
  });
  const widget: SharedWidget = {
    token: ++lastToken,
    owner: page,
    window,
    identity,
    autoplay: autoplay === true,
    retained: false,
    size: FIRST_SIZE,
    painting: true,
  };
  widgets.set(widget.token, widget);
  if (!followed.has(page)) {
    followed.add(page);
    onDocumentEnd(page, () => {
      for (const each of [...widgets.values()]) if (each.owner === page) end(each);
    });
  }
  openPage(widget);
  return { token: widget.token, remote: false, reused: false };
}

function openPage(widget: SharedWidget): void {
  const { identity, owner, window } = widget;
  const { webContents: page } = window;
  const fail = () => {
    if (!widgets.has(widget.token)) return;
    tell(widget, { failed: true, failureReason: "provider-error" });
    end(widget);
  };
  page.on("paint", ({ texture }) => texture && show(widget, texture));
  page.on("render-process-gone", fail);
  window.on("closed", fail);
  // Links of the player go to the browser; its page stays.
  attachDesktopNavigationGuard(window);
  page.once("did-finish-load", () => {
    const { id, provider } = identity;
    command(widget, { load: { provider, id, autoplay: widget.autoplay && !mediaOwner.blocked(owner) } });
  });
  window.loadURL(getDesktopAppUrl(PAGE)).catch(fail);
}

function place(widget: SharedWidget, sent: unknown): void {
  const geometry = readGeometry(sent);
  if (!geometry) return;
  const { height, visible, width } = geometry;
  const { size, window } = widget;
  if (width && height && (width !== size.width || height !== size.height)) {
    widget.size = { width, height };
    window.setBounds(widget.size);
  }
  if (visible === widget.painting) return;
  widget.painting = visible;
  // The player goes on, unseen.
  if (visible) window.webContents.startPainting();
  else window.webContents.stopPainting();
}

function control(widget: SharedWidget, action: unknown, value: unknown): void {
  if (action === "discard") end(widget);
  else if (action === "retain") {
    if (widget.retained) return;
    widget.retained = true;
    command(widget, { retained: true });
  } else {
    const order = readCommand(action, value);
    // Another window plays: this one may only fall silent.
    if (order && (action === "pause" || !mediaOwner.blocked(widget.owner))) command(widget, order);
  }
}

function takeInput({ size, window }: SharedWidget, sent: unknown): void {
  const page = window.webContents;
  for (const input of platformInput(sent, size)) {
    if (input.type === "mouseDown" || input.type === "keyDown") page.focus();
    page.sendInputEvent(input);
  }
}

async function findScroll({ size, window }: SharedWidget, x: unknown, y: unknown): Promise<WidgetScroll | null> {
  const isInside = Number.isFinite(x) && Number.isFinite(y) && Number(x) >= 0 && Number(y) >= 0;
  if (!isInside || Number(x) > size.width || Number(y) > size.height) return null;
  // The player fills its page, so a point is the same in both.
  const frame = window.webContents.mainFrame.frames[0];
  try {
    return frame ? readScroll(await frame.executeJavaScript(scrollQuestion(Number(x), Number(y)))) : null;
  } catch {
    // The frame has gone on to another page.
    return null;
  }
}

function takeStatus({ sender, senderFrame: frame }: IpcMainEvent, sent: unknown): void {
  const widget = [...widgets.values()].find(({ window }) => window.webContents === sender);
  if (!widget || !frame || frame.parent || frame.url !== getDesktopAppUrl(PAGE)) return;
  const report = readStatus(sent);
  if (!report) return;
  if (report.systemAction && (!widget.retained || mediaOwner.blocked(widget.owner))) return;
  tell(widget, report);
}

/** Answers the pages that ask for such players. `preferences` are those under which all our pages run. */
export function registerSharedWidgets(preferences: WebPreferences): void {
  const find = (event: IpcMainEvent | IpcMainInvokeEvent, token: unknown) => {
    const window = managerFromEvent(event);
    return window && widgetOf(window.webContents, token);
  };
  const notices: Partial<Record<MessageName, (widget: SharedWidget, ...sent: unknown[]) => void>> = {
    placeSharedWidget: place,
    sendSharedWidgetInput: takeInput,
    releaseSharedWidget: end,
    controlSharedWidget: control,
  };
  for (const [name, take] of Object.entries(notices)) {
    ipcMain.on(channelOf(name as MessageName), (event, token: unknown, ...sent: unknown[]) => {
      const widget = find(event, token);
      if (widget) take(widget, ...sent);
    });
  }
  ipcMain.handle(channelOf("createSharedWidget"), (event, identity: unknown, autoplay: unknown) => {
    const owner = managerFromEvent(event);
    if (!owner) throw new Error("Invalid shared widget request.");
    return createSharedWidget(owner, preferences, identity, autoplay);
  });
  ipcMain.handle(channelOf("sharedWidgetScrollable"), (event, token: unknown, x: unknown, y: unknown) => {
    const widget = find(event, token);
    return widget ? findScroll(widget, x, y) : null;
  });
  ipcMain.on(channelOf("sharedWidgetStatus"), takeStatus);
}
