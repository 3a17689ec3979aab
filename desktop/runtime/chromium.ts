/** Starts the Chromium that shows the windows, opens pages in it and ends it. The application object owns the one instance. */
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

/** The address of a window that has no page yet; its ending tells which one it is. */
const EMPTY_PAGE = "data:text/html,#window-";

/** The screen of a machine without one: a full-HD display with a task bar. */
const HEADLESS_SCREEN = "{1920x1080 workAreaBottom=40}";

/** What only a browser with an address bar has; each window would start two more processes for it. */
const UNUSED_FEATURES =
  "WebUIOmniboxPopup,WebUIOmniboxAimPopup,Translate,AutofillServerCommunication,OptimizationHints,MediaRouter";

export interface ChromiumOptions {
  /** The folder in which cookies and page storage outlast the process. */
  profile: string;
  /** Further command-line switches. */
  switches: string[];
}

/** The started program, before anybody speaks to it. */
interface ChromiumProcess {
  program: string;
  /** What a second start needs as well, to reach this one. */
  commonSwitches: string[];
  headless: boolean;
  child: ChildProcess;
  pipe: DebuggingPipe;
  /** Settles when the process has ended, for whatever reason, with the last line that it wrote. */
  ended: Promise<string>;
}

export class Chromium {
  readonly pipe: DebuggingPipe;
  readonly context: BrowserContext;
  /** The session for everything that concerns no single page. */
  readonly session: CDPSession;
  readonly headless: boolean;
  /** Settles when the process has ended, for whatever reason. */
  readonly ended: Promise<unknown>;
  readonly #process: ChromiumProcess;
  /** The window that comes with the start: the first page doesn't wait for another one. */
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

  /** Starts Chromium and connects to it; fails with one sentence that names the cause and the way out. */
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
    // Loading Playwright takes about as long as Chromium's own start, so the two go side by side. An import would take
    // a quarter longer: it first searches the whole package for the names that it exports.
    const playwright: typeof import("playwright") = createRequire(import.meta.url)("playwright");
    const browser = await playwright.chromium.connectOverCDP(await running.pipe.connect(), { noDefaults: true });
    const context = browser.contexts()[0]!;
    const firstPage = context.pages()[0] ?? (await context.waitForEvent("page"));
    return new Chromium(running, await browser.newBrowserCDPSession(), firstPage);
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

  #openWindow(address: string): Promise<unknown> {
    if (this.headless) return this.session.send("Target.createTarget", { url: address, newWindow: true });
    // A second start with the same profile hands its window to the running Chromium. No command of the debugging
    // protocol opens one without tabs and address bar.
    const { program, commonSwitches } = this.#process;
    const opener = spawn(program, [...commonSwitches, `--app=${address}`], { stdio: "ignore" });
    return new Promise((resolve, reject) => opener.once("exit", resolve).once("error", reject));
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
    const timer = setTimeout(() => this.#process.child.kill("SIGKILL"), CLOSE_TIMEOUT);
    this.session.send("Browser.close").catch(() => {});
    await this.ended;
    clearTimeout(timer);
  }
}

function startProcess(program: string, { profile, switches }: ChromiumOptions): ChromiumProcess {
  // Without a display Chromium behaves alike.
  const headless = !hasDisplay();
  const commonSwitches = [`--user-data-dir=${profile}`, "--no-first-run", "--no-default-browser-check"];
  if (process.getuid?.() === 0) commonSwitches.push("--no-sandbox", "--test-type");
  const child = spawn(
    program,
    [
      ...commonSwitches,
      "--remote-debugging-pipe",
      // The application lives on without a window; Chromium does only with this switch, and with extensions allowed.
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
      // A page that may hear itself isn't asked which tab it means.
      "--auto-accept-this-tab-capture",
      // Its notice of that would take height from the page.
      "--disable-infobars",
      // On a display each window waits out of sight, or as small as can be, until it has its page and place.
      ...(headless
        ? ["--headless", `--screen-info=${HEADLESS_SCREEN}`]
        : ["--window-position=-32000,0", "--window-size=1,1"]),
      ...switches,
      `--app=${EMPTY_PAGE}`,
    ],
    // A process group of its own: Ctrl+C in the terminal reaches the application alone, which then ends Chromium.
    { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"], detached: process.platform !== "win32" },
  );
  let output = "";
  child.stderr?.setEncoding("utf8").on("data", (text: string) => {
    output = (output + text).slice(-2000);
  });
  const ended = new Promise<string>((resolve) => {
    child.once("close", () => resolve(output.trim().split("\n").at(-1) ?? ""));
    child.once("error", (error) => resolve(error.message));
  });
  const [input, answers] = [child.stdio[3], child.stdio[4]] as [Duplex, Duplex];
  return { program, commonSwitches, headless, child, ended, pipe: new DebuggingPipe(input, answers) };
}

/** A browser offers to keep the passwords that are typed into it. An application doesn't, so Chromium must not either. */
function preparePreferences(profile: string): void {
  const file = join(profile, "Default", "Preferences");
  if (existsSync(file)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(
    file,
    JSON.stringify({ credentials_enable_service: false, profile: { password_manager_enabled: false } }),
  );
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
