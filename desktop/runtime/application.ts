/**
 * The application object: starting and quitting, names and folders, and the Chromium process that all windows share.
 */
import { spawn } from "node:child_process";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { Chromium } from "./chromium.ts";
import { watchDownloads } from "./downloads.ts";
import { createEvent, RuntimeEmitter } from "./events.ts";
import { interceptRequests } from "./interception.ts";
import { nativeTheme } from "./native-theme.ts";
import { windows } from "./open-pages.ts";
import { platform } from "./platform.ts";
import { record } from "./records.ts";
import { screen } from "./screen.ts";
import { session } from "./session.ts";
import { type SecondInstance, SingleInstanceLock } from "./single-instance.ts";

/** After a signal, in milliseconds. The sender won't wait much longer. */
const TIME_TO_SAVE = 3000;

interface PackageDescription {
  name?: string;
  productName?: string;
  version?: string;
}

/** Returns the closest folder above the started script that contains a package.json. */
function findAppPath(): string {
  const start = dirname(resolve(process.argv[1] ?? "."));
  for (let folder = start; ; folder = dirname(folder)) {
    if (existsSync(join(folder, "package.json"))) return folder;
    if (folder === dirname(folder)) return start;
  }
}

function readDescription(folder: string): PackageDescription {
  const file = join(folder, "package.json");
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : {};
}

function appDataFolder(): string {
  if (process.platform === "win32") return process.env.APPDATA ?? join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
}

/** Ends the process with a short message. The whole error is shown if DEBUG is set. */
function fail(error: unknown): never {
  console.error(process.env.DEBUG || !(error instanceof Error) ? error : error.message);
  process.exit(1);
}

/** The dock icon of macOS, as far as tests need it */
class Dock {
  #visible = true;

  show(): Promise<void> {
    record("app.dock.show");
    this.#visible = true;
    return Promise.resolve();
  }

  hide(): void {
    this.#visible = false;
    for (const window of windows.values()) window.staysWhenHidden = true;
  }

  isVisible(): boolean {
    return this.#visible;
  }
}

class Application extends RuntimeEmitter {
  /** Tests can make the application believe that it was installed */
  isPackaged = process.env.DOVENIX_PACKAGED === "1";
  readonly dock = platform === "darwin" ? new Dock() : undefined;
  readonly #folder = findAppPath();
  readonly #description = readDescription(this.#folder);
  readonly #paths = new Map<string, string>();
  readonly #switches = new Map<string, string>();
  readonly #protocols = new Set<string>();
  readonly #lock = new SingleInstanceLock();
  readonly #whenReady: Promise<void>;
  #becomeReady!: () => void;
  #name = this.#description.productName ?? this.#description.name ?? "Electron";
  #chromium: Chromium | undefined;
  #ready = false;
  #quitting = false;
  #signalled = false;
  #ended = false;

  readonly commandLine = {
    appendSwitch: (name: string, value = ""): void => void this.#switches.set(name, value),
    removeSwitch: (name: string): void => void this.#switches.delete(name),
    hasSwitch: (name: string): boolean =>
      this.#switches.has(name) || process.argv.some((arg) => arg.startsWith(`--${name}`)),
    getSwitchValue: (name: string): string => this.#switches.get(name) ?? "",
  };

  constructor() {
    super("the application", [
      "activate",
      "before-quit",
      "browser-window-blur",
      "browser-window-created",
      "browser-window-focus",
      "open-url",
      "quit",
      "ready",
      "second-instance",
      "web-contents-created",
      "will-finish-launching",
      "will-quit",
      "window-all-closed",
    ]);
    this.#whenReady = new Promise((resolve) => {
      this.#becomeReady = resolve;
    });
    // The main process sets its name and folders and requests its lock first, all synchronously.
    setImmediate(() => void this.#start());
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => this.#endBySignal());
    // If the test that started this process is gone, nothing else would end it.
    process.once("disconnect", () => this.exit(1));
  }

  /** The Chromium process, which exists as soon as the application is ready */
  get chromium(): Chromium {
    if (!this.#chromium) throw new Error("Chromium can't be used before the application is ready.");
    return this.#chromium;
  }

  async #start(): Promise<void> {
    if (this.#quitting || this.#ended) return;
    try {
      const chromium = await Chromium.start({
        profile: join(this.getPath("sessionData"), "Chromium"),
        switches: [
          `--lang=${this.getLocale()}`,
          // For pages: on Linux, the texts of Chromium itself may only be installed in English.
          `--accept-lang=${this.getLocale()}`,
          ...[...this.#switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
        ],
      });
      this.#chromium = chromium;
      chromium.ended.then(() => {
        if (this.#ended) return;
        fail(new Error("Chromium ended unexpectedly, so the application was closed. Start it again to continue."));
      });
      session.defaultSession.connect(chromium);
      await Promise.all([
        interceptRequests(chromium),
        watchDownloads(chromium),
        chromium.refuseWindowsOfPages(),
        screen.read(chromium),
        nativeTheme.read(chromium),
        // Pages connect to servers on this machine, which Chromium otherwise refuses.
        chromium.context.grantPermissions(["local-network-access"]),
      ]);
    } catch (error) {
      if (!this.#ended) fail(error);
    }
    if (this.#quitting || this.#ended) return;
    this.#ready = true;
    this.emit("will-finish-launching");
    this.emit("ready", createEvent(), {});
    this.#becomeReady();
  }

  isReady(): boolean {
    return this.#ready;
  }

  whenReady(): Promise<void> {
    return this.#whenReady;
  }

  requestSingleInstanceLock(additionalData: unknown = {}): boolean {
    const folder = this.getPath("userData");
    try {
      mkdirSync(folder, { recursive: true });
      const handover = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
      return this.#lock.request(folder, handover, (other) => this.#meetSecondInstance(other));
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      fail(new Error(`The folder ${folder} can't be used (${code}): make it writable for this user.`));
    }
  }

  #meetSecondInstance({ argv, workingDirectory, additionalData }: SecondInstance): void {
    void this.#whenReady.then(() => {
      this.emit("second-instance", createEvent(), argv, workingDirectory, additionalData);
    });
  }

  quit(): void {
    if (this.#quitting || this.#ended) return;
    const event = createEvent();
    this.emit("before-quit", event);
    if (event.defaultPrevented) return;
    this.#quitting = true;
    if (windows.size === 0) setImmediate(() => void this.#end(0));
    for (const window of [...windows.values()]) {
      window.close();
      if (!window.isClosing && !window.isDestroyed()) this.#quitting = false;
    }
  }

  /** If a page doesn't let its window close, the application continues to run. */
  handleRefusedClose(): void {
    this.#quitting = false;
    if (this.#signalled) setTimeout(() => this.exit(0), TIME_TO_SAVE).unref();
  }

  handleAllWindowsClosed(): void {
    if (this.#quitting) void this.#end(0);
    else if (!this.emit("window-all-closed")) this.quit();
  }

  /** Quits without asking. */
  exit(code = 0): void {
    void this.#end(code, true);
  }

  /** A signal can't be refused: pages get a moment to save, and are then closed. */
  #endBySignal(): void {
    // Ctrl+C sends the signal twice: from the terminal, and from the command that has started this process.
    if (this.#signalled) return;
    this.#signalled = true;
    this.quit();
    if (!this.#quitting) this.exit(0);
  }

  async #end(code: number, forced = false): Promise<void> {
    if (this.#ended) return;
    const event = createEvent();
    if (!forced) this.emit("will-quit", event);
    if (event.defaultPrevented) {
      this.#quitting = false;
      return;
    }
    this.#ended = true;
    this.emit("quit", createEvent(), code);
    await this.#chromium?.close();
    this.#lock.release();
    process.exit(code);
  }

  relaunch(options: { args?: string[]; execPath?: string } = {}): void {
    record("app.relaunch", options);
    if (process.send) return;
    const { args = process.argv.slice(1), execPath = process.execPath } = options;
    process.once("exit", () => spawn(execPath, args, { detached: true, stdio: "ignore" }).unref());
  }

  getName(): string {
    return this.#name;
  }

  setName(name: string): void {
    this.#name = name;
  }

  get name(): string {
    return this.#name;
  }

  set name(name: string) {
    this.#name = name;
  }

  getVersion(): string {
    return this.#description.version ?? "0.0.0";
  }

  getAppPath(): string {
    return this.#folder;
  }

  getPath(name: string): string {
    const set = this.#paths.get(name);
    if (set) return set;
    switch (name) {
      case "home":
        return homedir();
      case "appData":
        return appDataFolder();
      case "userData":
        return join(appDataFolder(), this.#name);
      case "sessionData":
        return this.getPath("userData");
      case "logs":
        return join(this.getPath("userData"), "logs");
      case "temp":
        return tmpdir();
      case "exe":
        return process.execPath;
      case "desktop":
      case "documents":
      case "downloads":
      case "music":
      case "pictures":
      case "videos":
        return join(homedir(), name[0]?.toUpperCase() + name.slice(1));
      default:
        throw new Error(`Failed to get '${name}' path`);
    }
  }

  setPath(name: string, path: string): void {
    this.#paths.set(name, path);
  }

  getLocale(): string {
    return Intl.DateTimeFormat().resolvedOptions().locale;
  }

  setAppUserModelId(id: string): void {
    record("app.setAppUserModelId", id);
  }

  setAsDefaultProtocolClient(protocol: string, path?: string, args?: string[]): boolean {
    record("app.setAsDefaultProtocolClient", protocol, path, args);
    this.#protocols.add(protocol);
    return true;
  }

  /** Rejects as if no program opened this scheme, because addresses are opened through `shell` here. */
  getApplicationInfoForProtocol(_address: string): Promise<{ path: string }> {
    return Promise.reject(new Error("Unable to retrieve installation path to app"));
  }

  focus(options?: { steal: boolean }): void {
    record("app.focus", options);
  }

  hide(): void {
    record("app.hide");
    for (const window of windows.values()) window.hideWithApplication();
  }
}

export const app = new Application();

Object.assign(process, {
  /** Whether Electron was started with the script as its argument */
  defaultApp: !app.isPackaged,
  /** The folder in which the update engine looks for its configuration */
  resourcesPath: dirname(resolve(process.argv[1] ?? ".")),
});
