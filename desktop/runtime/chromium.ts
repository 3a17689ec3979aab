/**
 * Starts the Chromium process that shows the windows, opens pages in it and ends it. The application object owns the
 * only instance.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { existsSync, mkdirSync, readlinkSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Duplex } from "node:stream";
import type { BrowserContext, CDPSession, Page } from "playwright";
import { findChromium, hasDisplay } from "../../scripts/chromium.ts";
import { DebuggingPipe } from "./debugging-pipe.ts";

const START_TIMEOUT = 30_000;
const CLOSE_TIMEOUT = 5_000;

/** The address of a window that has no page yet. Its end identifies the window. */
const EMPTY_PAGE = "data:text/html,#window-";

/** The screen on machines without one: a full-HD display with a task bar */
const HEADLESS_SCREEN = "{1920x1080 workAreaBottom=40}";

/** Features that only browsers with an address bar need, and for which each window would start two more processes */
const UNUSED_FEATURES =
  "WebUIOmniboxPopup,WebUIOmniboxAimPopup,Translate,AutofillServerCommunication,OptimizationHints,MediaRouter";

export interface ChromiumOptions {
  /** The folder in which cookies and the storage of pages are kept */
  profile: string;
  /** Additional command-line switches */
  switches: string[];
}

/** The started process, before Playwright connects to it */
interface ChromiumProcess {
  program: string;
  /** Switches that a second start also needs to reach this process */
  commonSwitches: string[];
  headless: boolean;
  child: ChildProcess;
  pipe: DebuggingPipe;
  /** Resolves with the last line of output when the process has ended, whatever the reason */
  ended: Promise<string>;
}

export class Chromium {
  readonly pipe: DebuggingPipe;
  readonly context: BrowserContext;
  /** The session for everything that doesn't belong to a single page */
  readonly session: CDPSession;
  readonly headless: boolean;
  /** Settles when the process has ended, whatever the reason */
  readonly ended: Promise<unknown>;
  readonly #process: ChromiumProcess;
  /** The window that Chromium opens when it starts, so that the first page doesn't have to wait for another one */
  #firstPage: Page | undefined;

  private constructor(running: ChromiumProcess, session: CDPSession, firstPage: Page) {
    this.pipe = running.pipe;
    this.headless = running.headless;
    this.ended = running.ended;
    this.context = firstPage.context();
    this.session = session;
    this.#process = running;
    this.#firstPage = firstPage;
  }

  /** Starts Chromium and connects to it. Errors state the cause and the solution. */
  static async start(options: ChromiumOptions): Promise<Chromium> {
    const program = findChromium();
    if (!program) {
      throw new Error(
        "No Chromium was found: install Chromium or Chrome, or name its program in the environment variable DOVENIX_CHROMIUM.",
      );
    }
    await profileIsFree(options.profile);
    preparePreferences(options.profile);
    const running = startProcess(program, options);
    const failure = new Promise<never>((_resolve, reject) => {
      const refuse = (cause: string) =>
        reject(
          new Error(
            `Chromium can't be used (${cause}): name another one in the environment variable DOVENIX_CHROMIUM.`,
          ),
        );
      running.ended.then((lastLine) => refuse(lastLine || `${program} ended at once`));
      setTimeout(() => refuse(`${program} doesn't answer`), START_TIMEOUT).unref();
    });
    try {
      return await Promise.race([Chromium.#connect(running), failure]);
    } catch (error) {
      running.child.kill("SIGKILL");
      throw error;
    }
  }

  static async #connect(running: ChromiumProcess): Promise<Chromium> {
    // Loading Playwright takes about as long as starting Chromium, so this happens at the same time. An import would
    // take 25% longer, because it first searches the whole package for exported names.
    const playwright: typeof import("playwright") = createRequire(import.meta.url)("playwright");
    const browser = await playwright.chromium.connectOverCDP(await running.pipe.connect(), { noDefaults: true });
    const context = browser.contexts()[0]!;
    const firstPage = context.pages()[0] ?? (await context.waitForEvent("page"));
    return new Chromium(running, await browser.newBrowserCDPSession(), firstPage);
  }

  /** Opens an empty window and returns its page. */
  async openPage(): Promise<Page> {
    const first = this.#firstPage;
    this.#firstPage = undefined;
    if (first && !first.isClosed()) return first;
    const address = EMPTY_PAGE + randomUUID();
    const opened = this.context.waitForEvent("page", (page) => page.url() === address);
    await this.#openWindow(address);
    return await opened;
  }

  #openWindow(address: string): Promise<unknown> {
    if (this.headless) return this.session.send("Target.createTarget", { url: address, newWindow: true });
    // A second start with the same profile passes its window to the running Chromium process. The debugging protocol
    // has no command that opens a window without tabs and address bar.
    const { program, commonSwitches } = this.#process;
    const opener = spawn(program, [...commonSwitches, `--app=${address}`], { stdio: "ignore" });
    return new Promise((resolve, reject) => opener.once("exit", resolve).once("error", reject));
  }

  /** Immediately closes windows that pages open themselves. The main process has refused them or was never asked. */
  async refuseWindowsOfPages(): Promise<void> {
    this.session.on("Target.targetCreated", ({ targetInfo: { targetId, type, openerId } }) => {
      if (type === "page" && openerId) this.session.send("Target.closeTarget", { targetId }).catch(() => {});
    });
    await this.session.send("Target.setDiscoverTargets", { discover: true });
  }

  /** Ends Chromium and waits until its storage is written. */
  async close(): Promise<void> {
    const timer = setTimeout(() => this.#process.child.kill("SIGKILL"), CLOSE_TIMEOUT);
    this.session.send("Browser.close").catch(() => {});
    await this.ended;
    clearTimeout(timer);
  }
}

function startProcess(program: string, { profile, switches }: ChromiumOptions): ChromiumProcess {
  // Without a display, Chromium behaves the same.
  const headless = !hasDisplay();
  const commonSwitches = [`--user-data-dir=${profile}`, "--no-first-run", "--no-default-browser-check"];
  if (process.getuid?.() === 0) commonSwitches.push("--no-sandbox", "--test-type");
  const child = spawn(
    program,
    [
      ...commonSwitches,
      "--remote-debugging-pipe",
      // The application can run without windows. Chromium only does with this switch, and if extensions are enabled.
      "--keep-alive-for-test",
      "--password-store=basic",
      "--disable-background-networking",
      "--disable-component-update",
      "--disable-component-extensions-with-background-pages",
      `--disable-features=${UNUSED_FEATURES}`,
      "--disable-search-engine-choice-screen",
      "--disable-sync",
      "--hide-crash-restore-bubble",
      "--autoplay-policy=no-user-gesture-required",
      // Pages that may capture their own sound don't have to choose a tab
      "--auto-accept-this-tab-capture",
      // The notice about this would make the page smaller
      "--disable-infobars",
      // On a display, each window is placed off-screen or as small as possible until it has its page and position.
      ...(headless
        ? ["--headless", `--screen-info=${HEADLESS_SCREEN}`]
        : ["--window-position=-32000,0", "--window-size=1,1"]),
      ...switches,
      `--app=${EMPTY_PAGE}`,
    ],
    // A separate process group, so that Ctrl+C in the terminal only reaches the application, which then ends Chromium
    { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"], detached: process.platform !== "win32" },
  );
  let output = "";
  child.stderr?.setEncoding("utf8").on("data", (text: string) => {
    output = (output + text).slice(-2000);
  });
  const ended = new Promise<string>((resolve) => {
    child.once("close", () => {
      const lastLine = output.trim().split("\n").at(-1) ?? "";
      // Chromium writes the process id, the time and its source file before each message.
      resolve(lastLine.replace(/^\[\S+\] /, ""));
    });
    child.once("error", (error) => resolve(error.message));
  });
  const [input, answers] = [child.stdio[3], child.stdio[4]] as [Duplex, Duplex];
  return { program, commonSwitches, headless, child, ended, pipe: new DebuggingPipe(input, answers) };
}

/** Browsers offer to save typed passwords and to translate pages. An application doesn't, so this is turned off. */
function preparePreferences(profile: string): void {
  const file = join(profile, "Default", "Preferences");
  if (existsSync(file)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(
    file,
    JSON.stringify({
      credentials_enable_service: false,
      profile: { password_manager_enabled: false },
      translate: { enabled: false },
    }),
  );
}

/**
 * Waits for a Chromium process that is still running after the application was killed. It needs a moment to write its
 * storage and to end.
 */
async function profileIsFree(profile: string): Promise<void> {
  const deadline = Date.now() + CLOSE_TIMEOUT;
  while (Date.now() < deadline) {
    try {
      // The lock is a symbolic link to "<host>-<process id>".
      const owner = Number(readlinkSync(join(profile, "SingletonLock")).split("-").at(-1));
      process.kill(owner, 0);
    } catch {
      return;
    }
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
