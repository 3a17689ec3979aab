/**
 * Runs the whole application for a test: the account server, the main process with its windows in a real Chromium, and
 * access to everything that a browser doesn't show. Each test has its own user-data folder, which is removed
 * afterwards.
 */
import { type ChildProcess, fork, spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import type * as Electron from "electron";
import { type Browser, type ConnectOverCDPTransport, chromium, type Page } from "playwright";
import type { WindowState } from "../desktop/runtime/browser-window.ts";
import type { ControlAnswer, ControlRequest, RemoteControl } from "../desktop/runtime/control.ts";
import type { DesktopSettings } from "../shared/desktop/records.ts";

const ROOT = fileURLToPath(new URL("..", import.meta.url));
const MAIN_PROCESS = join(ROOT, "build/desktop/main-chromium.js");
const ACCOUNT_SERVER = join(ROOT, "build/local-server/main.js");
const WAIT = 15_000;
/**
 * Browsers refuse connections to this port, so a test without a server never reaches one that happens to be running.
 */
const NO_SERVER = "http://127.0.0.1:9";
/**
 * Makes a program end together with the process that started it, as the application itself does, but without keeping it
 * running.
 */
const END_WITH_PARENT =
  'data:text/javascript,process.once("disconnect",()=>process.kill(process.pid,"SIGTERM"));process.channel.unref()';

/** The measurements in `bench/` also use this file, but without the test runner. */
const runner = process.env.VITEST ? await import("vitest") : undefined;

export interface ApplicationOptions {
  /** The system that the application believes to run on */
  platform?: "darwin" | "win32" | "linux";
  /**
   * The start arguments. By default, the application opens the windowed manager, which is never hidden automatically.
   */
  args?: string[];
  /** True to start with the onboarding, as after the installation */
  firstRun?: boolean;
  env?: Record<string, string>;
  /** Another main process instead of the built one */
  script?: string;
  /** False to run without an account server */
  server?: boolean;
  /** True to show real windows if there is a display */
  headed?: boolean;
  /** False if the caller ends the application, for example because several tests use it */
  stopAfterTest?: boolean;
}

/** Starts the application. It ends with the test, whatever the result. */
export async function startApplication(options: ApplicationOptions = {}): Promise<Application> {
  const place = runner?.inject("scratchFolder") ?? tmpdir();
  const application = new Application(options, await mkdtemp(join(place, "dovenix-test-")));
  if (options.stopAfterTest !== false) runner?.onTestFinished(() => application.remove());
  try {
    if (!options.firstRun) await application.writeSettings({ onboardingComplete: true });
    if (options.server !== false && existsSync(ACCOUNT_SERVER)) await application.startServer();
    await application.start();
  } catch (error) {
    await application.remove();
    throw error;
  }
  return application;
}

export class Application {
  /** Commands for everything that a browser doesn't show, and for the system around the application */
  readonly control: RemoteControl;
  /** Contains the data of the application and the account server */
  readonly folder: string;
  /** The output of the main process */
  output = "";
  serverAddress = NO_SERVER;
  readonly #options: ApplicationOptions;
  readonly #calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  #lastCall = 0;
  #process: ChildProcess | undefined;
  #server: ChildProcess | undefined;
  #browser: Browser | undefined;
  #transport: ConnectOverCDPTransport | undefined;
  #hasCrashedPage = false;

  constructor(options: ApplicationOptions, folder: string) {
    this.#options = options;
    this.folder = folder;
    this.control = new Proxy({} as RemoteControl, {
      get: (_target, name) => (name === "then" ? undefined : this.#command(name as keyof RemoteControl)),
    });
  }

  get #environment(): NodeJS.ProcessEnv {
    const { platform, env, headed } = this.#options;
    return {
      ...process.env,
      DOVENIX_DESKTOP_CHANNEL: "development",
      DOVENIX_SERVER_ADDRESS: this.serverAddress,
      ...(platform && { DOVENIX_PLATFORM: platform }),
      ...(!headed && { DOVENIX_HEADLESS: "1" }),
      XDG_CONFIG_HOME: this.folder,
      // On Windows, this is the folder for user data.
      APPDATA: this.folder,
      // Tests look for English texts, whatever the language of the system
      LANGUAGE: "en_US",
      LC_ALL: "en_US.UTF-8",
      ...env,
    };
  }

  get #settingsFile(): string {
    return join(this.folder, "Dovenix Dev", "desktop-settings.json");
  }

  /** Writes settings that the next start reads. */
  async writeSettings(settings: Partial<DesktopSettings>): Promise<void> {
    await mkdir(dirname(this.#settingsFile), { recursive: true });
    await writeFile(this.#settingsFile, JSON.stringify(settings));
  }

  /** Reads the settings that the application has stored. */
  async readSettings(): Promise<DesktopSettings> {
    return JSON.parse(await readFile(this.#settingsFile, "utf8"));
  }

  /** Starts the account server with the data of this test, also after it was ended. */
  async startServer(): Promise<void> {
    const server = spawn(process.execPath, ["--import", END_WITH_PARENT, ACCOUNT_SERVER], {
      env: { ...process.env, DOVENIX_PORT: "0", DOVENIX_DATA: join(this.folder, "server"), DOVENIX_TEST: "1" },
      stdio: ["ignore", "pipe", "inherit", "ipc"],
    });
    this.#server = server;
    this.serverAddress = await new Promise<string>((resolve, reject) => {
      let text = "";
      server.stdout?.setEncoding("utf8").on("data", (part: string) => {
        text += part;
        const [address] = /http:\/\/127\.0\.0\.1:\d+/.exec(text) ?? [];
        if (address) resolve(address);
      });
      server.once("exit", (code) => reject(new Error(`The account server ended with ${code}.`)));
    });
  }

  /** Ends the account server like a power failure. */
  async killServer(): Promise<void> {
    await end(this.#server, "SIGKILL");
  }

  /** Starts the main process and waits until it is ready. After an end, it uses the same data again. */
  async start(): Promise<void> {
    const script = this.#options.script ?? MAIN_PROCESS;
    if (!existsSync(script)) throw new Error(`${script} is missing: run "npm run build" first.`);
    const child = fork(script, this.#options.args ?? ["--windowed"], {
      env: this.#environment,
      execArgv: [],
      stdio: ["ignore", "pipe", "pipe", "ipc"],
      // Supports dates, undefined and binary data in answers from the main process
      serialization: "advanced",
    });
    this.#process = child;
    for (const stream of [child.stdout, child.stderr]) {
      stream?.setEncoding("utf8").on("data", (text: string) => {
        this.output += text;
      });
    }
    child.on("message", (answer: ControlAnswer) => this.#receive(answer));
    child.on("exit", () => {
      for (const { reject } of this.#calls.values()) reject(new Error(`The application has ended. ${this.output}`));
      this.#calls.clear();
      this.#transport?.onclose?.();
    });
    await this.#connect();
  }

  /** Connects Playwright to the application's Chromium, through the main process and its pipe. */
  async #connect(): Promise<void> {
    await this.#request((id) => ({ kind: "debug", id }));
    const transport: ConnectOverCDPTransport = {
      send: (message) => this.#send({ kind: "debugger", message }),
      close: () => {},
    };
    this.#transport = transport;
    this.#browser = await chromium.connectOverCDP(transport, { noDefaults: true });
    // Less than the time limit of tests, so that the failing step is reported.
    for (const context of this.#browser.contexts()) context.setDefaultTimeout(WAIT);
  }

  #send(request: ControlRequest): void {
    if (this.#process?.connected) this.#process.send(request);
  }

  #request(request: (id: number) => ControlRequest): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastCall;
      this.#calls.set(id, { resolve, reject });
      if (this.#process?.connected) this.#process.send(request(id));
      else reject(new Error("The application is not running."));
    });
  }

  #command(name: keyof RemoteControl): (...args: unknown[]) => Promise<unknown> {
    return (...args) => this.#request((id) => ({ kind: "call", id, name, args }));
  }

  /** Runs a function in the main process. It is sent as source text and can only use its two arguments. */
  evaluate<Result, Argument = undefined>(
    operation: (electron: typeof Electron, argument: Argument) => Result,
    argument?: Argument,
  ): Promise<Awaited<Result>> {
    const source = String(operation);
    return this.#request((id) => ({ kind: "evaluate", id, source, argument })) as Promise<Awaited<Result>>;
  }

  #receive(answer: ControlAnswer): void {
    if (answer.kind === "debugger") {
      // One message at a time, because Playwright has to process each one before it receives the next.
      setImmediate(() => this.#transport?.onmessage?.(answer.message));
      return;
    }
    const call = this.#calls.get(answer.id);
    this.#calls.delete(answer.id);
    if (answer.error === undefined) call?.resolve(answer.value);
    else call?.reject(new Error(answer.error));
  }

  /** Waits for the first matching window, and returns its state. */
  async window(fits: (window: WindowState) => boolean = (window) => window.visible): Promise<WindowState> {
    let windows: WindowState[] = [];
    for (const deadline = Date.now() + WAIT; Date.now() < deadline; ) {
      windows = await this.control.windows();
      const window = windows.find(fits);
      if (window) return window;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    throw new Error(`No matching window has appeared. There are: ${JSON.stringify(windows, null, 2)}\n${this.output}`);
  }

  /**
   * Returns the page of a window for Playwright. Call this again after a crash, because Playwright doesn't use crashed
   * pages again.
   */
  async page(fits?: (window: WindowState) => boolean): Promise<Page> {
    const { id } = await this.window((window) => (fits?.(window) ?? window.visible) && window.target !== "");
    const { target } = await this.window((window) => window.id === id);
    if (this.#hasCrashedPage) {
      this.#hasCrashedPage = false;
      await this.#connect();
    }
    for (const deadline = Date.now() + WAIT; Date.now() < deadline; ) {
      for (const page of this.#browser?.contexts()[0]?.pages() ?? []) {
        const session = await page.context().newCDPSession(page);
        const { targetInfo } = await session.send("Target.getTargetInfo");
        await session.detach();
        if (targetInfo.targetId !== target) continue;
        page.once("crash", () => {
          this.#hasCrashedPage = true;
        });
        return page;
      }
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    throw new Error(`The page of window ${id} can't be found.`);
  }

  /** Starts the program again with the same data, as a user or a link would. Resolves with its exit code. */
  async startAgain(...args: string[]): Promise<number | null> {
    const second = spawn(process.execPath, [this.#options.script ?? MAIN_PROCESS, ...args], {
      env: this.#environment,
      stdio: "ignore",
    });
    return new Promise((resolve) => second.once("exit", resolve));
  }

  /**
   * Waits until the application ends by itself, for example after its menu item for quitting was clicked. Resolves with
   * the exit code.
   */
  async ended(): Promise<number | null> {
    const child = this.#process;
    if (!child || child.exitCode !== null || child.signalCode !== null) return child?.exitCode ?? null;
    return new Promise((resolve) => child.once("exit", resolve));
  }

  /** Quits the application like a user. */
  async stop(): Promise<void> {
    await end(this.#process, "SIGTERM");
  }

  /** Ends the main process like a crash. */
  async kill(): Promise<void> {
    await end(this.#process, "SIGKILL");
  }

  /** Quits the application and starts it again with the same data. */
  async restart(): Promise<void> {
    await this.stop();
    await this.start();
  }

  /** Ends everything and removes the data. */
  async remove(): Promise<void> {
    await Promise.all([this.stop(), end(this.#server, "SIGTERM")]);
    // A Chromium whose main process was killed may still be writing files.
    await rm(this.folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  }
}

async function end(child: ChildProcess | undefined, signal: NodeJS.Signals): Promise<void> {
  if (!child || child.exitCode !== null || child.signalCode !== null) return;
  const ended = new Promise((resolve) => child.once("exit", resolve));
  child.kill(signal);
  const timer = setTimeout(() => child.kill("SIGKILL"), WAIT);
  await ended;
  clearTimeout(timer);
}
