/** Starts the Chromium that shows the windows, opens pages in it and ends it. The application object owns the one instance. */
import { type ChildProcess, spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { mkdirSync, readlinkSync } from "node:fs";
import { join } from "node:path";
import type { Duplex } from "node:stream";
import type { Browser, BrowserContext, CDPSession, Page } from "playwright";
import { findChromium } from "../../scripts/chromium.ts";
import { DebuggingPipe } from "./debugging-pipe.ts";

const START_TIMEOUT = 30_000;
const CLOSE_TIMEOUT = 5_000;

/** The address of a window that has no page yet; its ending tells which one it is. */
const EMPTY_PAGE = "data:text/html,#window-";

/** The screen of a machine without one: a full-HD display with a task bar. */
const HEADLESS_SCREEN = "{1920x1080 workAreaBottom=40}";

export interface ChromiumOptions {
  /** The folder in which cookies and page storage outlast the process. */
  profile: string;
  /** Further command-line switches. */
  switches: string[];
}

/** Whether windows can be shown; without a display Chromium runs headless and behaves alike. */
export function hasDisplay(): boolean {
  if (process.env.DOVENIX_HEADLESS) return false;
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

export class Chromium {
  readonly pipe: DebuggingPipe;
  readonly browser: Browser;
  readonly context: BrowserContext;
  /** The session for everything that concerns no single page. */
  readonly session: CDPSession;
  readonly headless: boolean;
  /** Settles when the process has ended, for whatever reason. */
  readonly ended: Promise<void>;
  readonly #process: ChildProcess;
  readonly #openWindow: (address: string) => Promise<unknown>;
  /** The window that comes with the start: the first page doesn't wait for another one. */
  #firstPage: Page | undefined;

  private constructor(parts: {
    child: ChildProcess;
    ended: Promise<void>;
    pipe: DebuggingPipe;
    browser: Browser;
    session: CDPSession;
    firstPage: Page;
    headless: boolean;
    openWindow: (address: string) => Promise<unknown>;
  }) {
    this.#process = parts.child;
    this.ended = parts.ended;
    this.pipe = parts.pipe;
    this.browser = parts.browser;
    this.context = parts.firstPage.context();
    this.session = parts.session;
    this.headless = parts.headless;
    this.#firstPage = parts.firstPage;
    this.#openWindow = parts.openWindow;
  }

  /** Starts Chromium and connects to it; fails with one sentence that names the cause and the way out. */
  static async start(options: ChromiumOptions): Promise<Chromium> {
    const program = findChromium();
    if (!program) {
      throw new Error(
        "No Chromium was found: install Chromium or Chrome, or name its program in the environment variable DOVENIX_CHROMIUM.",
      );
    }
    mkdirSync(options.profile, { recursive: true, mode: 0o700 });
    await profileIsFree(options.profile);
    const headless = !hasDisplay();
    const common = [`--user-data-dir=${options.profile}`, "--no-first-run", "--no-default-browser-check"];
    if (process.getuid?.() === 0) common.push("--no-sandbox", "--test-type");
    const child = spawn(
      program,
      [
        ...common,
        "--remote-debugging-pipe",
        "--keep-alive-for-test",
        "--password-store=basic",
        "--disable-background-networking",
        "--disable-component-update",
        "--disable-extensions",
        "--disable-features=Translate,AutofillServerCommunication,OptimizationHints,MediaRouter",
        "--disable-search-engine-choice-screen",
        "--disable-sync",
        "--hide-crash-restore-bubble",
        "--autoplay-policy=no-user-gesture-required",
        ...(headless ? ["--headless", "--hide-scrollbars", `--screen-info=${HEADLESS_SCREEN}`] : []),
        ...options.switches,
        `--app=${EMPTY_PAGE}`,
      ],
      // A process group of its own: Ctrl+C in the terminal reaches the application alone, which then ends Chromium.
      { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"], detached: process.platform !== "win32" },
    );
    let lastWords = "";
    child.stderr?.setEncoding("utf8").on("data", (text: string) => {
      lastWords = (lastWords + text).slice(-2000);
    });
    const ended = new Promise<void>((resolve) => {
      child.once("exit", () => resolve());
      child.once("error", (error) => {
        lastWords = error.message;
        resolve();
      });
    });
    const [input, output] = [child.stdio[3], child.stdio[4]] as [Duplex, Duplex];
    const pipe = new DebuggingPipe(input, output);
    const failure = new Promise<never>((_resolve, reject) => {
      const refuse = (what: string) =>
        reject(
          new Error(
            `Chromium (${program}) ${what}. ${reason(lastWords)}Another one can be named in the environment variable DOVENIX_CHROMIUM.`,
          ),
        );
      ended.then(() => refuse("ended while it started"));
      setTimeout(() => refuse("did not answer"), START_TIMEOUT).unref();
    });
    try {
      // Loading Playwright takes about as long as Chromium's own start, so the two go side by side.
      const connected = Promise.all([import("playwright"), pipe.connect()]).then(async ([playwright, transport]) => {
        const browser = await playwright.chromium.connectOverCDP(transport, { noDefaults: true });
        const context = browser.contexts()[0]!;
        const firstPage = context.pages()[0] ?? (await context.waitForEvent("page"));
        return { browser, firstPage, session: await browser.newBrowserCDPSession() };
      });
      const { browser, firstPage, session } = await Promise.race([connected, failure]);
      const openWindow = (address: string): Promise<unknown> => {
        if (headless) return session.send("Target.createTarget", { url: address, newWindow: true });
        // A second start with the same profile hands its window to the running Chromium. No command of the debugging
        // protocol opens one without tabs and address bar.
        const opener = spawn(program, [...common, `--app=${address}`], { stdio: "ignore" });
        return new Promise((resolve, reject) => opener.once("exit", resolve).once("error", reject));
      };
      return new Chromium({ child, ended, pipe, browser, session, firstPage, headless, openWindow });
    } catch (error) {
      child.kill("SIGKILL");
      throw error;
    }
  }

  /** Opens an empty window and answers its page. */
  async openPage(): Promise<Page> {
    const first = this.#firstPage;
    this.#firstPage = undefined;
    if (first && !first.isClosed()) return first;
    const address = EMPTY_PAGE + randomUUID();
    const opened = this.context.waitForEvent("page", (page) => page.url() === address);
    await this.#openWindow(address);
    return await opened;
  }

  /** Closes at once what pages open by themselves. The main process has refused it, or never heard of it. */
  async refuseWindowsOfPages(): Promise<void> {
    this.session.on("Target.targetCreated", ({ targetInfo: { targetId, type, openerId } }) => {
      if (type === "page" && openerId) this.session.send("Target.closeTarget", { targetId }).catch(() => {});
    });
    await this.session.send("Target.setDiscoverTargets", { discover: true });
  }

  /** Ends Chromium and waits until its storage is written. */
  async close(): Promise<void> {
    const timer = setTimeout(() => this.#process.kill("SIGKILL"), CLOSE_TIMEOUT);
    this.session.send("Browser.close").catch(() => {});
    await this.ended;
    clearTimeout(timer);
  }
}

/** The last line that a failed program wrote, as a sentence. */
function reason(output: string): string {
  const line = output.trim().split("\n").at(-1)?.trim();
  return line ? `It said: ${line.replace(/\.?$/, ".")} ` : "";
}

/** Waits for a Chromium that outlived a killed process: it needs a moment to write its storage and end. */
async function profileIsFree(profile: string): Promise<void> {
  const deadline = Date.now() + CLOSE_TIMEOUT;
  while (Date.now() < deadline) {
    try {
      // The lock is a link to "<host>-<process id>".
      const owner = Number(readlinkSync(join(profile, "SingletonLock")).split("-").at(-1));
      process.kill(owner, 0);
    } catch {
      return;
    }
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}
