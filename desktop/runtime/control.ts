/**
 * What tests can read and control although a plain browser doesn't show it: menus, shortcuts, dialogs and the system.
 * If the process was started with an IPC channel, it answers these commands there.
 */
import type { ConnectOverCDPTransport } from "playwright";
import { app } from "./application.ts";
import { BrowserWindow, focusOtherProgram, type WindowState } from "./browser-window.ts";
import { answerDialog, type DialogAnswer, type DialogState, listDialogs } from "./dialogs.ts";
import { createEvent } from "./events.ts";
import { getOpenMenu, Menu, type MenuState } from "./menu.ts";
import { nativeTheme } from "./native-theme.ts";
import { clickNotification, listNotifications, type NotificationState } from "./notification.ts";
import { setProtectedStorage } from "./protected-storage.ts";
import { type RecordedCall, recordedCalls } from "./records.ts";
import { type Rectangle, screen } from "./screen.ts";
import { session } from "./session.ts";
import { refuseExternalAddresses } from "./shell.ts";
import { listShortcuts, pressShortcut, setShortcutTaken } from "./shortcuts.ts";
import { systemPreferences } from "./system.ts";
import { getTray, type Tray, type TrayState } from "./tray.ts";

function findWindow(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id);
  if (!window) throw new Error(`There is no window ${id}.`);
  return window;
}

function findTray(): Tray {
  const tray = getTray();
  if (!tray) throw new Error("The application has no tray icon.");
  return tray;
}

export const control = {
  windows: (): WindowState[] => BrowserWindow.getAllWindows().map((window) => window.read()),
  /** Closes a window like a user. The application may prevent this. */
  closeWindow: (id: number): void => findWindow(id).close(),
  minimizeWindow: (id: number): void => findWindow(id).minimize(),
  focusWindow: (id: number): void => findWindow(id).focus(),
  /** Moves the focus to another program. */
  blurWindows: focusOtherProgram,
  crashPage: (id: number): void => findWindow(id).webContents.forcefullyCrashRenderer(),
  askPermission: (id: number, permission: string): Promise<boolean> => {
    const { webContents } = findWindow(id);
    return session.defaultSession.askPermission(webContents, permission, webContents.mainFrame.origin);
  },

  tray: (): TrayState => findTray().read(),
  clickTray: (button?: "left" | "right"): void => findTray().click(button),
  /** Chooses an item in the tray's menu by the labels that lead to it. */
  chooseTrayEntry(...labels: string[]): void {
    const { menu } = findTray();
    if (!menu) throw new Error("The tray icon has no menu.");
    menu.choose(labels);
  },
  applicationMenu: (): MenuState[] | null => Menu.getApplicationMenu()?.read() ?? null,
  chooseApplicationEntry(...labels: string[]): void {
    Menu.getApplicationMenu()?.choose(labels, BrowserWindow.getFocusedWindow() ?? undefined);
  },
  openMenu: (): MenuState[] | null => getOpenMenu()?.read() ?? null,

  notifications: (): NotificationState[] => listNotifications(),
  clickNotification: (): void => clickNotification(),

  shortcuts: listShortcuts,
  pressShortcut,
  setShortcutTaken,

  dialogs: (): DialogState[] => listDialogs(),
  answerDialog: (answer: DialogAnswer): void => answerDialog(answer),

  /** Returns the calls that had no visible effect, oldest first. */
  calls: (): RecordedCall[] => recordedCalls,
  forgetCalls: (): void => void recordedCalls.splice(0),

  /** On Windows, applications can be dark while the task bar is light, and vice versa. */
  setDark: (dark: boolean, taskBarDark = dark): void => nativeTheme.setSystemDark(dark, taskBarDark),
  setDisplays: (displays: { bounds: Rectangle; workArea: Rectangle; scaleFactor?: number }[]): void =>
    screen.setDisplays(displays),
  moveMouse: (x: number, y: number): void => screen.setCursor({ x, y }),
  sendWorkspaceNotification: (name: string, info: Record<string, unknown>): void =>
    systemPreferences.sendWorkspaceNotification(name, info),
  setProtectedStorage,
  refuseExternalAddresses,
  setPackaged(isPackaged: boolean): void {
    app.isPackaged = isPackaged;
  },
  isDockVisible: (): boolean => app.dock?.isVisible() ?? false,

  /** Simulates a click on the dock icon of macOS. */
  activate: (): void =>
    void app.emit(
      "activate",
      createEvent(),
      BrowserWindow.getAllWindows().some((window) => window.isVisible()),
    ),
  /** Simulates a deep link that macOS passes to the running application. */
  openLink: (address: string): void => void app.emit("open-url", createEvent(), address),
  quit: (): void => app.quit(),
};

/** The commands as a test in another process calls them */
export type RemoteControl = {
  [Name in keyof typeof control]: (
    ...args: Parameters<(typeof control)[Name]>
  ) => Promise<Awaited<ReturnType<(typeof control)[Name]>>>;
};

export type ControlRequest =
  | { kind: "call"; id: number; name: keyof typeof control; args: unknown[] }
  /** Runs a function, given as source text, in the main process */
  | { kind: "evaluate"; id: number; source: string; argument: unknown }
  /** Connects to Chromium's debugger. Afterwards, its messages are sent in both directions. */
  | { kind: "debug"; id: number }
  | { kind: "debugger"; message: object };

export type ControlAnswer =
  { kind: "answer"; id: number; value?: unknown; error?: string } | { kind: "debugger"; message: object };

/** Answers commands on the IPC channel of this process, if it has one. `electron` is passed to evaluated functions. */
export function answerCommands(electron: object): void {
  if (!process.send) return;
  const answer = (message: ControlAnswer) => {
    if (process.connected) process.send?.(message);
  };
  let transport: ConnectOverCDPTransport | undefined;
  process.on("message", async (request: ControlRequest) => {
    if (request.kind === "debugger") {
      transport?.send(request.message);
      return;
    }
    if (request.kind !== "call" && request.kind !== "debug" && request.kind !== "evaluate") return;
    const { id } = request;
    try {
      if (request.kind === "debug") {
        await app.whenReady();
        transport?.close();
        transport = await app.chromium.pipe.connect();
        transport.onmessage = (message) => answer({ kind: "debugger", message });
        answer({ kind: "answer", id });
      } else if (request.kind === "evaluate") {
        const operation = new Function(`return (${request.source})`)();
        answer({ kind: "answer", id, value: await operation(electron, request.argument) });
      } else {
        const command = control[request.name] as (...args: unknown[]) => unknown;
        answer({ kind: "answer", id, value: await command(...request.args) });
      }
    } catch (error) {
      answer({ kind: "answer", id, error: error instanceof Error ? error.message : String(error) });
    }
  });
}
