/**
 * A small replacement for the `electron` module, for tests of the main process in Node: `vi.mock("electron", () =>
 * import("./testing/electron.ts"))`. It records calls. Tests that restart the application with `vi.resetModules()` have
 * to import it from "electron", because this instance stays the same.
 */
import { EventEmitter } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished, vi } from "vitest";

// These parts of the Chromium runtime also work without a browser.
export { Menu } from "../runtime/menu.ts";
export { nativeImage } from "../runtime/native-image.ts";
export { Notification } from "../runtime/notification.ts";
export { systemPreferences } from "../runtime/system.ts";
export { Tray } from "../runtime/tray.ts";

let userData = "";

/** Creates an empty user-data folder for the current test, which is removed afterwards. */
export function freshUserData(): string {
  const folder = mkdtempSync(join(tmpdir(), "dovenix-"));
  userData = folder;
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export const app = Object.assign(new EventEmitter(), {
  isPackaged: false,
  getPath: () => userData,
  setPath: vi.fn(),
  setName: vi.fn(),
  setAppUserModelId: vi.fn(),
  isReady: () => true,
  commandLine: { appendSwitch() {} },
  requestSingleInstanceLock: vi.fn(() => true),
  whenReady: () => new Promise<void>((resolve) => app.once("ready", () => resolve())),
  getLocale: (): string => "en-US",
  setAsDefaultProtocolClient: vi.fn(),
  getApplicationInfoForProtocol: vi.fn(async () => ({ path: "" })),
  quit: vi.fn(),
  exit: vi.fn(),
  focus: vi.fn(),
  hide: vi.fn(),
  /** Only macOS has a dock. */
  dock: undefined as { show(): void; hide(): void } | undefined,
});

class Page extends EventEmitter {
  address = "";
  mainFrame = { parent: null, url: "" };
  openWindow: (details: { url: string }) => { action: string } = () => ({ action: "allow" });
  getURL = () => this.address;
  getMediaSourceId = (_requester: unknown) => "a token";
  isLoadingMainFrame = () => false;
  isDestroyed = () => false;
  reload = vi.fn();
  openDevTools = vi.fn();
  send = vi.fn();
  setWindowOpenHandler(handler: typeof this.openWindow) {
    this.openWindow = handler;
  }
}

export class BrowserWindow extends EventEmitter {
  static readonly all: BrowserWindow[] = [];
  static getAllWindows = () => BrowserWindow.all.filter((window) => !window.isDestroyed());
  static getFocusedWindow = () => BrowserWindow.getAllWindows().find((window) => window.isFocused()) ?? null;
  static fromWebContents = (page: Page) => BrowserWindow.all.find((window) => window.webContents === page) ?? null;
  readonly options: Record<string, unknown>;
  readonly webContents = new Page();
  private visible = false;
  private destroyed = false;
  private opacity = 1;
  private bounds = { x: 0, y: 0, width: 800, height: 600 };
  isMinimized = () => false;
  isMaximized = () => false;
  isFullScreen = () => false;
  isFocused = () => true;
  restore = vi.fn();
  focus = vi.fn();
  setAlwaysOnTop = vi.fn();
  setBackgroundColor = vi.fn();
  /** As in Electron, this also changes the color. */
  setBackgroundMaterial = vi.fn((material: string) =>
    this.setBackgroundColor(material === "none" ? "#FFFFFF" : "#00000000"),
  );
  setFocusable = vi.fn();
  setHasShadow = vi.fn();
  setMinimumSize = vi.fn();
  setVibrancy = vi.fn();
  setVisibleOnAllWorkspaces = vi.fn();
  setWindowButtonVisibility = vi.fn();
  getOpacity = () => this.opacity;
  getBounds = () => this.bounds;
  getNormalBounds = () => this.bounds;
  getContentBounds = () => this.bounds;
  getMinimumSize = () => [0, 0];
  isAlwaysOnTop = () => false;
  isMaximizable = () => true;
  isFullScreenable = () => false;
  setContentBounds = (bounds: typeof this.bounds) => this.setBounds(bounds);
  setFullScreenable = vi.fn();
  setMaximizable = vi.fn();
  blur = vi.fn();
  showInactive = () => this.show();

  constructor(options: Record<string, unknown>) {
    super();
    this.options = options;
    BrowserWindow.all.push(this);
  }

  async loadURL(address: string) {
    this.webContents.address = address;
    this.webContents.mainFrame = { parent: null, url: address };
  }

  setOpacity(opacity: number) {
    this.opacity = opacity;
  }

  setBounds(bounds: typeof this.bounds) {
    this.bounds = bounds;
  }

  loadFile = (path: string) => this.loadURL(`file://${path}`);
  isVisible = () => this.visible;
  isDestroyed = () => this.destroyed;

  show() {
    this.visible = true;
    this.emit("show");
  }

  hide() {
    this.visible = false;
    this.emit("hide");
  }

  destroy() {
    this.destroyed = true;
    this.emit("closed");
  }

  /** As in Electron, listeners of "close" can prevent it. */
  close() {
    let prevented = false;
    this.emit("close", { preventDefault: () => (prevented = true) });
    if (prevented) return;
    this.destroyed = true;
    this.emit("closed");
  }
}

type Listener = (event: unknown, ...args: unknown[]) => unknown;
const listeners = new Map<string, Listener>();

export const ipcMain = {
  handle: (channel: string, listener: Listener) => listeners.set(channel, listener),
  on: (channel: string, listener: Listener) => listeners.set(channel, listener),
};

/** Sends a message like a page. `event` can simulate another sender. */
export async function ask(channel: string, window: BrowserWindow, args: unknown[] = [], event: object = {}) {
  const { webContents } = window;
  return listeners.get(channel)?.({ sender: webContents, senderFrame: webContents.mainFrame, ...event }, ...args);
}

export const shell = { openExternal: vi.fn(async (_address: string) => {}) };
export const dialog = {
  showErrorBox: vi.fn(),
  showOpenDialog: vi.fn(
    async (): Promise<{ canceled: boolean; filePaths: string[] }> => ({ canceled: true, filePaths: [] }),
  ),
};
export const protocol = { handle: vi.fn(), registerSchemesAsPrivileged: vi.fn() };
export const session = {
  defaultSession: {
    flushStorageData: vi.fn(),
    on: vi.fn(),
    webRequest: { onBeforeRequest: vi.fn(), onBeforeSendHeaders: vi.fn(), onHeadersReceived: vi.fn() },
    setDisplayMediaRequestHandler: vi.fn(),
    setPermissionCheckHandler: vi.fn(),
    setPermissionRequestHandler: vi.fn(),
  },
};
export const components = undefined;

export const screen = {
  cursor: { x: 0, y: 0 },
  getCursorScreenPoint: () => ({ ...screen.cursor }),
  getDisplayMatching: () => ({ workArea: { x: 0, y: 0, width: 1920, height: 1040 } }),
  getPrimaryDisplay: () => ({ workAreaSize: { width: 1920, height: 1040 } }),
};

export const nativeTheme = Object.assign(new EventEmitter(), {
  shouldUseDarkColors: false,
  shouldUseDarkColorsForSystemIntegratedUI: false,
});

/** Global shortcuts by their text. The ones in `taken` belong to another program. Non-ASCII characters throw. */
export const globalShortcut = {
  registered: new Map<string, () => void>(),
  taken: new Set<string>(),
  register(accelerator: string, callback: () => void): boolean {
    if (/[^ -~]/.test(accelerator)) throw new TypeError(`conversion failure from ${accelerator}`);
    if (globalShortcut.taken.has(accelerator) || globalShortcut.registered.has(accelerator)) return false;
    globalShortcut.registered.set(accelerator, callback);
    return true;
  },
  unregister: (accelerator: string) => void globalShortcut.registered.delete(accelerator),
  unregisterAll: () => globalShortcut.registered.clear(),
};

/** Not real encryption, but it doesn't leave plain text either. */
export const safeStorage = {
  available: true,
  backend: "gnome_libsecret",
  isEncryptionAvailable: () => safeStorage.available,
  getSelectedStorageBackend: () => safeStorage.backend,
  encryptString: (text: string) => Buffer.from(text).map((byte) => byte ^ 0x5a),
  decryptString: (data: Buffer) => {
    const text = data.map((byte) => byte ^ 0x5a).toString();
    if (!/^[\x20-\x7e]*$/.test(text)) throw new Error("Wrong key.");
    return text;
  },
};
