/**
 * Runs players in hidden windows and draws their pictures into the pages that requested them. Only active with a
 * command-line switch, because the feature of Electron that this uses is experimental, and because screen readers can't
 * read a picture.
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
import { attachDesktopNavigationGuard, getDesktopAppUrl, managerFromEvent, sendToPage } from "../../pages/index.ts";
import { onDocumentEnd } from "../follow-page.ts";
import { mediaOwner } from "../services.ts";
import { platformInput } from "./platform-input.ts";
import { readCommand, readGeometry, readIdentity, readStatus } from "./read-messages.ts";
import { readScroll, scrollQuestion } from "./scroll-question.ts";

/** The command-line switch */
const SWITCH = "--hidden-players";
const PAGE = "/shared-widget.html";
/** Used until the page has sent the size */
const FIRST_SIZE = { width: 480, height: 270 };

interface SharedWidget {
  token: number;
  /** The page that has requested the player, shows it and controls it */
  owner: WebContents;
  window: BrowserWindow;
  identity: SharedWidgetIdentity;
  autoplay: boolean;
  /** Whether the player has the system's media controls */
  retained: boolean;
  size: { width: number; height: number };
  painting: boolean;
}

const widgets = new Map<number, SharedWidget>();
const followed = new WeakSet<WebContents>();
let lastToken = 0;

/** Whether this run was started with hidden players */
export function isHiddenPlayerRun(): boolean {
  return process.argv.includes(SWITCH);
}

/** Returns the arguments for the page of a manager that enable hidden players in its bridge. */
export function sharedWidgetArguments(): string[] {
  return isHiddenPlayerRun() ? [SHARED_WIDGETS_ARGUMENT] : [];
}

/** Returns the page in which the sound of a page's player is created: the hidden window or the page itself. */
export function audioSource(page: WebContents): WebContents {
  const own = [...widgets.values()].filter(({ owner }) => owner === page);
  return (own.find(({ retained }) => retained) ?? own.at(-1))?.window.webContents ?? page;
}

function widgetOf(page: WebContents, token: unknown): SharedWidget | undefined {
  const widget = widgets.get(token as number);
  return widget?.owner === page ? widget : undefined;
}

function tell({ owner, token }: SharedWidget, report: SharedWidgetStatus): void {
  sendToPage(owner, "onSharedWidgetState", token, report);
}

function command({ window }: SharedWidget, order: SharedWidgetCommand): void {
  if (!window.isDestroyed()) window.webContents.send(channelOf("sharedWidgetCommand"), order);
}

function end(widget: SharedWidget): void {
  if (!widgets.delete(widget.token)) return;
  if (!widget.window.isDestroyed()) widget.window.destroy();
}

/** Sends a picture to the owner's page. A page that is loading or busy misses some. */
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
      // As sharp as the display on which the player is shown
      offscreen: {
        useSharedTexture: true,
        deviceScaleFactor: screen.getDisplayMatching(owner.getBounds()).scaleFactor,
      },
      // A click on our play button doesn't count as a user gesture in the player's page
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
  // Links in the player open the browser instead of another page.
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
  // The player continues while it isn't painted.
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
    // If another window is playing, this player may only be paused.
    if (order && (action === "pause" || !mediaOwner.blocked(widget.owner))) command(widget, order);
  }
}

function handleInput({ size, window }: SharedWidget, sent: unknown): void {
  const page = window.webContents;
  for (const input of platformInput(sent, size)) {
    if (input.type === "mouseDown" || input.type === "keyDown") page.focus();
    page.sendInputEvent(input);
  }
}

async function findScroll({ size, window }: SharedWidget, x: unknown, y: unknown): Promise<WidgetScroll | null> {
  const isInside = Number.isFinite(x) && Number.isFinite(y) && Number(x) >= 0 && Number(y) >= 0;
  if (!isInside || Number(x) > size.width || Number(y) > size.height) return null;
  // The player fills its page, so positions are the same in both.
  const frame = window.webContents.mainFrame.frames[0];
  try {
    return frame ? readScroll(await frame.executeJavaScript(scrollQuestion(Number(x), Number(y)))) : null;
  } catch {
    // Another page was loaded in the frame.
    return null;
  }
}

function handleStatus({ sender, senderFrame: frame }: IpcMainEvent, sent: unknown): void {
  const widget = [...widgets.values()].find(({ window }) => window.webContents === sender);
  if (!widget || !frame || frame.parent || frame.url !== getDesktopAppUrl(PAGE)) return;
  const report = readStatus(sent);
  if (!report) return;
  if (report.systemAction && (!widget.retained || mediaOwner.blocked(widget.owner))) return;
  tell(widget, report);
}

/** Handles requests for such players. `preferences` are those of all our pages. */
export function registerSharedWidgets(preferences: WebPreferences): void {
  const find = (event: IpcMainEvent | IpcMainInvokeEvent, token: unknown) => {
    const window = managerFromEvent(event);
    return window && widgetOf(window.webContents, token);
  };
  const notices: Partial<Record<MessageName, (widget: SharedWidget, ...sent: unknown[]) => void>> = {
    placeSharedWidget: place,
    sendSharedWidgetInput: handleInput,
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
  ipcMain.on(channelOf("sharedWidgetStatus"), handleStatus);
}
