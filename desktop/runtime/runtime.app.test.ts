/** Tests the runtime from the main process's point of view, with a small main process and a real Chromium. */
import { execFileSync, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { copyFileSync, existsSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Page } from "playwright";
import { build, type InlineConfig } from "vite";
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished } from "vitest";
import { type Application, type ApplicationOptions, startApplication } from "../../tests/application.ts";

/**
 * Exists for the type checker alone. The functions given to `page.evaluate` run in the page, where
 * the bridge script provides this global.
 */
declare const bridge: typeof import("./fixture/preload.ts").bridge;
declare global {
  /** What the test's main process has received */
  var log: string[];
}

const FIXTURE = join(import.meta.dirname, "fixture");
/** Inside the project, so that the built script can import installed packages */
const OUT = join(import.meta.dirname, "../../build/runtime-test");

/**
 * Bundles one script of the fixture. The extension of `fileName` selects the module format, so
 * `preload.cjs` becomes CommonJS. The output folder isn't emptied, because the second build would
 * otherwise delete the result of the first. `more` is spread before `build`, so it can't change
 * these build settings.
 */
async function buildScript(input: string, fileName: string, more: InlineConfig): Promise<void> {
  await build({
    configFile: false,
    logLevel: "warn",
    publicDir: false,
    ...more,
    build: {
      ssr: join(FIXTURE, input),
      outDir: OUT,
      emptyOutDir: false,
      target: "node20",
      minify: false,
      rollupOptions: {
        output: { entryFileNames: fileName, format: fileName.endsWith(".cjs") ? "cjs" : "es", codeSplitting: false },
      },
    },
  });
}

/** Simulates the same system on every machine, because the behavior of windows depends on it. */
function start(options: ApplicationOptions = {}): Promise<Application> {
  // The given options come last, so that a test can override these defaults.
  return startApplication({ script: join(OUT, "main.js"), server: false, platform: "linux", ...options });
}

beforeAll(async () => {
  // The alias makes the fixture's imports of `electron` resolve to the runtime. The bridge script
  // is built without it.
  await buildScript("main.ts", "main.js", { resolve: { alias: { electron: join(import.meta.dirname, "index.ts") } } });
  await buildScript("preload.ts", "preload.cjs", {});
  for (const file of ["page.html", "page.js"]) copyFileSync(join(FIXTURE, file), join(OUT, file));
});

// Type-checks the real main process with `electron` mapped to the runtime. An error about an
// unknown property then means that the main process uses something that the runtime lacks.
it("contains everything that the main process calls", () => {
  const config = join(OUT, "tsconfig.json");
  const compilerOptions = { paths: { electron: [join(import.meta.dirname, "index.ts")] } };
  const include = [join(import.meta.dirname, "../main.ts")];
  // The configuration is written to the output folder, so its relative path to the project's own
  // configuration goes up two levels.
  writeFileSync(config, JSON.stringify({ extends: "../../tsconfig.json", compilerOptions, include }));
  const compiler = join(import.meta.dirname, "../../node_modules/typescript/bin/tsc");
  // The exit code isn't checked, because the compiler is expected to report errors of other kinds.
  const { stdout } = spawnSync(process.execPath, [compiler, "-p", config], { encoding: "utf8" });
  // Ignore other errors, because the runtime exports no types, and errors about Electron's own members of `process`,
  // which the runtime sets.
  const missing = stdout.split("\n").filter((line) => /error TS(2339|2551):.*(?<!'Process'\.)$/.test(line));
  expect(missing).toEqual([]);
  // Proves that the compiler has run and printed errors in the expected form. Without this, a
  // compiler that fails to start would produce an empty list and pass the test.
  expect(stdout).toContain("error TS");
});

describe("a running application", () => {
  let application: Application;
  let page: Page;
  // Returns the entries and empties the list in a single step inside the main process, so no entry
  // can get lost between reading and clearing.
  const takeLog = () => application.evaluate(() => log.splice(0));

  beforeAll(async () => {
    // The tests of this group share one application, so it must outlive the first of them.
    // `afterAll` removes it instead.
    application = await start({ stopAfterTest: false });
    // The list must exist before the first `takeLog`, which would otherwise fail in `beforeEach`.
    await application.evaluate(() => {
      globalThis.log = [];
    });
  });
  afterAll(() => application.remove());
  beforeEach(async () => {
    page = await application.page();
    await page.waitForLoadState();
    // Listeners that earlier tests have added stay registered in the shared application. Whatever
    // they logged since the last test is dropped here, after the page has loaded.
    await takeLog();
  });

  it("gives pages copies of what the bridge script provides, before their own scripts run", async () => {
    const seen = await page.evaluate(async () => {
      const given = { date: new Date(5), list: [new Map([["a", new Uint8Array([1])]])] };
      const echoed = bridge.echo(given) as typeof given;
      // Calling `fail` inside `then` turns an exception into a rejection, so `catch` receives the
      // error whether it is thrown or returned as a rejected promise.
      const refusal = await Promise.resolve().then(bridge.fail).catch(String);
      return {
        bridge: [bridge.startArgument, bridge.earlierScripts, document.documentElement.dataset["bridgeAtStart"]],
        copied: echoed !== given && echoed.date instanceof Date && echoed.list[0]?.get("a")?.[0],
        called: (bridge.echo((value: number) => value + 1) as (value: number) => number)(1),
        awaited: await (bridge.echo(Promise.resolve("later")) as Promise<string>),
        refusal,
        untouchable: Object.isFrozen(bridge) && !("leaked" in globalThis) && isSecureContext,
      };
    });
    // `copied` is the last value of an `&&` chain. The 1 is the byte inside the nested map, and it
    // appears only if the object is a different one and its date is still a `Date`.
    expect(seen).toEqual({
      bridge: ["--test-argument=1", 0, "object"],
      copied: 1,
      called: 2,
      awaited: "later",
      refusal: "RangeError: refused",
      untouchable: true,
    });
  });

  it("sends requests to the main process and notices to pages", async () => {
    await application.evaluate(({ ipcMain }) => {
      ipcMain.handle("question", (event, value: unknown) => {
        if (value === "fail") throw new TypeError("too hard");
        // The notice goes to the page that asks, before the answer is returned. The value "fail"
        // throws earlier, so it causes no notice.
        event.sender.send("notice", value);
        return [event.senderFrame?.url, event.senderFrame === event.sender.mainFrame];
      });
    });
    const answers = await page.evaluate(async () => {
      // Subscribes before asking, because the notice is sent while the question is being handled
      // and could otherwise be missed. The subscription ends with the first notice.
      const noticed = new Promise((resolve) => {
        const end = bridge.subscribe((value) => {
          end();
          resolve(value);
        });
      });
      const answer = await bridge.ask({ bytes: new Uint8Array([7]) });
      const failure = await bridge.ask("fail").catch((error: Error) => error.message);
      // Functions can't be cloned, so this question must be rejected with a readable message
      // instead of staying unanswered.
      const uncloneable = await bridge.ask(() => {}).catch((error: Error) => error.message);
      return [answer, ((await noticed) as { bytes: Uint8Array }).bytes[0], failure, uncloneable];
    });
    // The handler's error arrives with the channel's name and the error's type in its message.
    expect(answers).toEqual([
      ["dovenix-desktop://app/page.html", true],
      7,
      "Error invoking remote method 'question': TypeError: too hard",
      expect.stringContaining("could not be cloned"),
    ]);
  });

  it("asks the main process before a page navigates, and doesn't open windows for it", async () => {
    await application.evaluate(({ webContents }) => {
      const [contents] = webContents.getAllWebContents();
      // Logs each address before deciding, so the log also shows the navigations that are refused.
      // Addresses of the application's own scheme may proceed.
      contents?.on("will-navigate", (event, url) => {
        log.push(url);
        if (!url.startsWith("dovenix-desktop:")) event.preventDefault();
      });
      contents?.setWindowOpenHandler(({ url }) => {
        log.push(`window ${url}`);
        return { action: "deny" };
      });
    });
    // None of these links may change the page: "Outside" and "Mail" are refused by the
    // `will-navigate` listener, and "Window" by the window open handler.
    for (const name of ["Outside", "Window", "Mail"]) await page.getByRole("link", { name }).click();
    const chromium = await page.context().browser()?.newBrowserCDPSession();
    // Counts the pages of the whole browser through its own session, so a window that was opened
    // by mistake would be found even if the application doesn't know it.
    const pages = async () =>
      (await chromium?.send("Target.getTargets"))?.targetInfos.filter(({ type }) => type === "page").length;
    await expect.poll(pages).toBe(1);
    expect(page.url()).toMatch(/page\.html$/);
    // The counterpart to the refused links: a navigation that the listener doesn't prevent must
    // really take place.
    await page.getByRole("link", { name: "Inside" }).click();
    await page.waitForURL("**/page.html?inside");
    expect(await takeLog()).toEqual([
      "https://example.org/outside",
      "window https://example.org/window",
      "mailto:someone@example.org",
      "dovenix-desktop://app/page.html?inside",
    ]);
  });

  it("reports the results of loading pages in the same order as Electron", async () => {
    const results = await application.evaluate(async ({ BrowserWindow }) => {
      const contents = BrowserWindow.getAllWindows()[0]!.webContents;
      const names = ["did-start-navigation", "did-navigate", "did-navigate-in-page", "dom-ready", "did-finish-load"];
      const record = (name: string) => () => log.push(name);
      // The type assertion merely selects one overload of `on`, since the names are plain strings
      // here. The listeners record nothing but the name.
      for (const name of [...names, "did-fail-load"]) contents.on(name as "did-finish-load", record(name));
      const outcomes: string[] = [];
      // Three cases: a complete load, a change of the fragment within the same document, and an
      // address that can't be loaded.
      for (const address of [
        "dovenix-desktop://app/page.html",
        "dovenix-desktop://app/page.html#a",
        "http://127.0.0.1:9/",
      ]) {
        // The address is logged as a separator, so the expected list shows which events belong to
        // which load.
        log.push(address);
        await contents.loadURL(address).then(
          () => outcomes.push(contents.getURL()),
          (error: Error) => outcomes.push(error.message),
        );
      }
      // Leaves a working page for the following tests. Its address isn't logged, so its events
      // directly follow `did-fail-load` in the expected list.
      await contents.loadURL("dovenix-desktop://app/page.html");
      return outcomes;
    });
    expect(results).toEqual([
      "dovenix-desktop://app/page.html",
      "dovenix-desktop://app/page.html#a",
      expect.stringMatching(/^ERR_\w+ loading 'http:\/\/127.0.0.1:9\/'$/),
    ]);
    const events = await takeLog();
    const loaded = ["did-start-navigation", "did-navigate", "dom-ready", "did-finish-load"];
    // The change of the fragment creates no new document, so `dom-ready` and `did-finish-load` are
    // missing there. The failed load emits neither `did-navigate` nor `dom-ready`.
    expect(events).toEqual([
      "dovenix-desktop://app/page.html",
      ...loaded,
      "dovenix-desktop://app/page.html#a",
      "did-start-navigation",
      "did-navigate-in-page",
      "http://127.0.0.1:9/",
      "did-start-navigation",
      "did-fail-load",
      ...loaded,
    ]);
  });

  it("lets the main process watch and change the requests of pages", async () => {
    // The server answers with the two request headers that it has received, so the page can report
    // what really arrived after the main process's changes.
    const server = createServer((request, response) => {
      response.setHeader("access-control-allow-origin", "https://app.dovenix-desktop.localhost");
      response.setHeader("x-own", "server");
      response.end(JSON.stringify([request.headers.origin, request.headers["x-added"]]));
    });
    // Port 0 lets the system choose a free port, which is read from `server.address()` afterwards.
    await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
    onTestFinished(() => void server.close());
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    // The address is passed as an argument, because the function runs in another process and can't
    // use variables of this test.
    await application.evaluate(({ session }, address) => {
      const { webRequest } = session.defaultSession;
      // This listener sees all requests over HTTP. It must answer the permitted ones too, with
      // `cancel` set to false.
      webRequest.onBeforeRequest({ urls: ["http://*/*"] }, (details, answer) => {
        answer({ cancel: details.url.endsWith("/blocked") });
      });
      webRequest.onBeforeSendHeaders({ urls: [`${address}/*`] }, ({ requestHeaders }, answer) => {
        // Copies the origin that the listener sees into a header of its own. The server returns it
        // next to the origin that it receives, so the two can be compared.
        answer({ requestHeaders: { ...requestHeaders, "X-Added": String(requestHeaders["Origin"]) } });
      });
      webRequest.onHeadersReceived({ urls: [`${address}/*`] }, ({ responseHeaders }, answer) => {
        log.push(String(responseHeaders?.["access-control-allow-origin"]));
        // `access-control-expose-headers` is needed because the request is cross-origin: without
        // it, the page's script couldn't read `x-own`.
        answer({
          responseHeaders: { ...responseHeaders, "x-own": "changed", "access-control-expose-headers": "x-own" },
        });
      });
    }, address);
    const answers = await page.evaluate(async (address) => {
      const answer = await fetch(`${address}/open`);
      const blocked = await fetch(`${address}/blocked`).catch(() => "blocked");
      return [await answer.json(), answer.headers.get("x-own"), blocked];
    }, address);
    const standIn = "https://app.dovenix-desktop.localhost";
    // Both entries are the same, so the listener and the server see the same replacement for the
    // page's origin.
    expect(answers).toEqual([[standIn, standIn], "changed", "blocked"]);
    // The server allows the replacement origin, but the response listener sees the page's actual
    // one. So the header is translated before the main process gets it.
    expect(await takeLog()).toEqual(["dovenix-desktop://app"]);
  });

  it("doesn't pass keys to the page that the main process handles", async () => {
    await application.evaluate(({ BrowserWindow }) => {
      BrowserWindow.getAllWindows()[0]?.webContents.on("before-input-event", (event, { type, key, control }) => {
        // Only pressing a key is logged, whereas `preventDefault` below applies to every event of
        // "x", including its release.
        if (type === "keyDown") log.push(control ? `control ${key}` : key);
        if (key === "x") event.preventDefault();
      });
    });
    await page.locator("input").pressSequentially("axb");
    await page.keyboard.press("Control+k");
    expect(await page.locator("input").inputValue()).toBe("ab");
    // The "x" was reported although it didn't reach the field. Control+k consists of two presses,
    // and the modifier is already set in the event of the Control key itself.
    expect(await takeLog()).toEqual(["a", "x", "b", "control Control", "control k"]);
  });

  it("emits a window's events immediately, and applies the changes to its page", async () => {
    // The calls run in one synchronous function, without a pause in which events could arrive from
    // Chromium. What the log and the getters show must therefore come from the runtime at once.
    const result = await application.evaluate(({ BrowserWindow }) => {
      const window = BrowserWindow.getAllWindows()[0]!;
      const names = [
        "show",
        "hide",
        "focus",
        "blur",
        "minimize",
        "restore",
        "resize",
        "move",
        "maximize",
        "unmaximize",
      ];
      for (const name of [...names, "enter-full-screen", "leave-full-screen"]) {
        window.on(name as "show", () => log.push(name));
      }
      window.setMinimumSize(400, 300);
      // The width of 100 is below the minimum of 400 and must be raised to it. The height of 500
      // is kept.
      window.setBounds({ x: 10, y: 20, width: 100, height: 500 });
      window.hide();
      window.show();
      window.minimize();
      window.restore();
      window.maximize();
      const maximized = window.getBounds();
      window.unmaximize();
      window.setFullScreen(true);
      window.setFullScreen(false);
      window.hide();
      return [maximized, window.getBounds(), window.isVisible(), window.isFocused()];
    });
    const bounds = { x: 10, y: 20, width: 400, height: 500 };
    // After maximizing and full screen, the window has its previous bounds again. The final `hide`
    // also takes its focus.
    expect(result).toEqual([{ x: 0, y: 0, width: 1920, height: 1040 }, bounds, false, false]);
    // In the order of the calls: `setBounds` gives "resize move", `hide` gives "blur hide", `show`
    // gives "focus show" and `minimize` gives "blur minimize". A window thus loses its focus
    // before it disappears.
    expect((await takeLog()).join(" ")).toBe(
      "resize move blur hide focus show blur minimize focus restore maximize resize unmaximize resize " +
        "enter-full-screen resize leave-full-screen resize blur hide",
    );
    const look = () =>
      page.evaluate(() => [document.visibilityState, innerWidth, innerHeight, screenX, screenY].join());
    // The page follows later than the window's own state, so this has to be polled.
    await expect.poll(look).toMatch(/^hidden/);
    // Captures the page while its window is still hidden. The picture must have the window's size
    // nevertheless.
    const picture = await application.evaluate(async ({ BrowserWindow }) => {
      const window = BrowserWindow.getAllWindows()[0]!;
      const { width, height } = (await window.capturePage()).getSize();
      window.show();
      return [width, height];
    });
    expect(picture).toEqual([400, 500]);
    await expect.poll(look).toBe("visible,400,500,10,20");
  });

  it("updates the focus of pages when the focus moves between windows", async () => {
    await page.locator("input").focus();
    await page.evaluate(() => {
      // The title collects the events in the page, so their order can be read with one call at the
      // end.
      document.title = "";
      const tell = ({ type, target }: Event) => {
        document.title += `${target === window ? "window" : "field"} ${type},`;
      };
      // Focus events don't bubble, so the window and the field need listeners of their own.
      for (const type of ["focus", "blur"])
        for (const place of [window, document.querySelector("input")]) place?.addEventListener(type, tell);
    });
    const hasFocus = () => page.evaluate(() => document.hasFocus());
    expect(await hasFocus()).toBe(true);
    await application.control.blurWindows();
    await expect.poll(hasFocus).toBe(false);
    await application.control.focusWindow((await application.window()).id);
    await expect.poll(hasFocus).toBe(true);
    // The field loses the focus before the window and regains it after the window, as when a user
    // switches between windows.
    expect(await page.title()).toBe("field blur,window blur,window focus,field focus,");
  });

  it("restores a crashed page when the main process loads it again", async () => {
    const { id } = await application.window();
    await application.evaluate(({ webContents }) => {
      const [contents] = webContents.getAllWebContents();
      contents?.once("render-process-gone", (_event, { reason }) => {
        log.push(reason);
        // Reloading inside the listener is the case that matters here: the main process reacts
        // while the crash is still being reported.
        contents.reload();
      });
      contents?.once("did-finish-load", () => log.push("loaded"));
    });
    await application.control.crashPage(id);
    // Reads the log without emptying it. `takeLog` would remove "crashed" during an early attempt,
    // and the next line needs it.
    await expect.poll(() => application.evaluate(() => log)).toContain("loaded");
    expect(await takeLog()).toContain("crashed");
    const revived = await application.page();
    // The bridge script must also be installed in the page that replaces the crashed one.
    expect(await revived.evaluate(() => bridge.startArgument)).toBe("--test-argument=1");
  });

  it("opens a window again if the user closes it but the main process prevents this", async () => {
    await application.evaluate(({ BrowserWindow }) => {
      // `once` makes the refusal apply to a single attempt, so that the application can be closed
      // normally later.
      BrowserWindow.getAllWindows()[0]?.once("close", (event) => {
        event.preventDefault();
        log.push("close");
      });
    });
    // The target is remembered, because the window stays the same while its page is replaced. The
    // new page is recognized by a different target.
    const { target } = await application.window();
    await page.close();
    const again = await application.page((window) => window.visible && window.target !== target);
    await expect.poll(() => again.evaluate(() => typeof bridge)).toBe("object");
    expect(await takeLog()).toContain("close");
  });

  it("lets tests use menus, shortcuts and other features that a browser doesn't show", async () => {
    const { control } = application;
    await application.evaluate(({ app, dialog, globalShortcut, Menu, nativeImage, Tray }) => {
      globalShortcut.register("CommandOrControl+Shift+Space", () => log.push("shortcut"));
      const tray = new Tray(nativeImage.createEmpty());
      const click = () => log.push("quit chosen");
      tray.setContextMenu(
        Menu.buildFromTemplate([
          { label: "Quit", click },
          { label: "Play", enabled: false },
        ]),
      );
      // The second dialog opens after the first has been answered, and the log records both
      // answers.
      const ask = async () => {
        const answer = await dialog.showMessageBox({ message: "Sure?", buttons: ["Yes", "No"], cancelId: 1 });
        log.push(`answer ${answer.response}`);
        log.push(`files ${(await dialog.showOpenDialog({ title: "Choose" })).filePaths}`);
      };
      // Not awaited, because the dialogs are answered further below. Waiting here would keep
      // `evaluate` from returning, and the test would stop.
      void ask();
      app.setAsDefaultProtocolClient("dovenix-test");
    });
    // The shortcut was registered as "CommandOrControl+Shift+Space". Neither the order of the
    // modifiers nor the spelling of Control may matter.
    expect(await control.pressShortcut("Shift+Ctrl+Space")).toBe(true);
    await control.setShortcutTaken("Alt+K", true);
    await control.chooseTrayEntry("Quit");
    await expect(control.chooseTrayEntry("Play")).rejects.toThrow("disabled");
    expect((await control.dialogs()).map(({ options }) => options.message)).toEqual(["Sure?"]);
    // "No" is the button with index 1, hence "answer 1" in the log.
    await control.answerDialog("No");
    // The main process opens this dialog once it has received the first answer, so it may take a
    // moment to appear.
    await expect.poll(() => control.dialogs()).toMatchObject([{ kind: "open" }]);
    await control.answerDialog(["/a", "/b"]);
    await expect.poll(() => application.evaluate(() => log)).toHaveLength(4);
    expect(await takeLog()).toEqual(["shortcut", "quit chosen", "answer 1", "files /a,/b"]);
    expect(await control.calls()).toContainEqual(expect.objectContaining({ name: "app.setAsDefaultProtocolClient" }));
    const isSame = await application.evaluate((electron) => {
      // The function has no imports in the main process, so it gets `createRequire` from
      // `process`. Starting at the main script, `require` must return the very object that
      // `evaluate` passes in.
      const require = process.getBuiltinModule("node:module").createRequire(process.argv[1] ?? "");
      return require("electron") === electron;
    });
    expect(isSame, "packages get this module too").toBe(true);
    const results = await application.evaluate(({ globalShortcut }) => {
      const answers: unknown[] = ["Alt+K", "Command+K"].map((shortcut) => globalShortcut.register(shortcut, () => {}));
      try {
        return [...answers, globalShortcut.register("Ctrl+Ö", () => {})];
      } catch (error) {
        return [...answers, (error as Error).name];
      }
    });
    // "Alt+K" was marked as taken above, and "Command+K" is refused on the simulated Linux. Both
    // return false, whereas a key that can't be parsed throws.
    expect(results).toEqual([false, false, "TypeError"]);
  });
});

describe("starting and quitting", () => {
  /** Some tests need "ps" or shell scripts. */
  const hasShell = process.platform !== "win32";

  /** Returns the processes whose command line contains the test's folder. */
  const processes = (application: Application) =>
    execFileSync("ps", ["-eo", "args"], { encoding: "utf8" })
      .split("\n")
      .filter((line) => line.includes(application.folder));

  it("keeps storage and secrets however the process has ended, and never leaves Chromium running", {
    skip: !hasShell,
  }, async () => {
    const application = await start();
    const read = async () => (await application.page()).evaluate(() => [localStorage["kept"], document.cookie]);
    // Encrypted in the first process and decrypted in the third, which works only if the key
    // outlives both restarts.
    const encrypted = await application.evaluate(({ safeStorage }) => safeStorage.encryptString("secret"));
    expect(Buffer.from(encrypted).includes("secret")).toBe(false);
    await (await application.page()).evaluate(() => {
      localStorage["kept"] = "1";
      // biome-ignore lint/suspicious/noDocumentCookie: pages use this interface too
      document.cookie = "kept=1; max-age=1000";
    });
    await application.kill();
    // After `kill`, Chromium may need a moment to end, so this is polled. After a regular quit,
    // the check below expects it to be gone as soon as the application has ended.
    await expect.poll(() => processes(application)).toEqual([]);
    await application.start();
    expect(await read()).toEqual(["1", "kept=1"]);
    // A new value shows that data written shortly before a regular quit is kept too, not just what
    // survived the kill.
    await (await application.page()).evaluate(() => {
      localStorage["kept"] = "2";
    });
    await application.control.quit();
    expect(await application.ended()).toBe(0);
    expect(processes(application)).toEqual([]);
    await application.start();
    expect(await read()).toEqual(["2", "kept=1"]);
    const text = await application.evaluate(({ safeStorage }, value) => safeStorage.decryptString(value), encrypted);
    expect(text).toBe("secret");
  });

  it("passes the command line of a second start to the first instance", async () => {
    const application = await start();
    await application.evaluate(({ app }) => {
      globalThis.log = [];
      app.on("second-instance", (_event, commandLine) => log.push(String(commandLine.at(-1))));
    });
    // The second process must end by itself with code 0, after handing over its arguments.
    expect(await application.startAgain("dovenix-dev://open/a")).toBe(0);
    await expect.poll(() => application.evaluate(() => log)).toEqual(["dovenix-dev://open/a"]);
    expect(await application.control.windows()).toHaveLength(1);
  });

  it("asks each window before quitting, and continues to run if one refuses", async () => {
    const application = await start();
    await application.evaluate(({ app, BrowserWindow }) => {
      globalThis.log = [];
      for (const name of ["before-quit", "will-quit", "window-all-closed"] as const) {
        // Written to the output instead of `log`, because the main process can't be asked any more
        // once it has ended.
        app.on(name as "before-quit", () => process.stdout.write(`${name}\n`));
      }
      const window = BrowserWindow.getAllWindows()[0]!;
      // Refuses the first attempt only, so the second `quit` succeeds.
      window.once("close", (event) => event.preventDefault());
      window.on("closed", () => process.stdout.write("closed\n"));
    });
    await application.control.quit();
    expect(await application.control.windows()).toHaveLength(1);
    await application.control.quit();
    await application.ended();
    // The first attempt stops after `before-quit`, since the window refuses. The second one
    // continues through "closed" to `will-quit`. `window-all-closed` has a listener but must not
    // appear during a quit.
    expect(application.output.trim().split("\n")).toEqual(["before-quit", "before-quit", "closed", "will-quit"]);
  });

  it("ends with a clear message if Chromium has ended", async () => {
    const application = await start();
    const browser = (await application.page()).context().browser();
    // The process that would answer ends because of this command.
    (await browser?.newBrowserCDPSession())?.send("Browser.crash").catch(() => {});
    expect(await application.ended()).toBe(1);
    expect(application.output).toMatch(/^Chromium ended unexpectedly.*Start it again to continue\.$/m);
  });

  it("states the cause and the solution if Chromium is missing or broken", { skip: !hasShell }, async () => {
    const broken = join(OUT, "broken-chromium");
    writeFileSync(broken, "#!/bin/sh\necho 'a library is missing' >&2\nexit 127\n", { mode: 0o755 });
    // Starting is expected to fail, so the error's message becomes the result. If it succeeded,
    // the result would be an application and `toContain` would fail.
    const failure = (DOVENIX_CHROMIUM: string) =>
      start({ env: { DOVENIX_CHROMIUM } }).catch((error: Error) => error.message);
    const wayOut = ": name another one in the environment variable DOVENIX_CHROMIUM.\n";
    // What the program writes to its error output must appear in the message, because it names the
    // cause. For a path that doesn't exist, the system's error takes its place.
    expect(await failure(broken)).toContain(`Chromium can't be used (a library is missing)${wayOut}`);
    expect(await failure("/nowhere/chromium")).toContain(
      `Chromium can't be used (spawn /nowhere/chromium ENOENT)${wayOut}`,
    );
  });
});

describe.skipIf(!existsSync("/usr/bin/Xvfb"))("on a display", () => {
  it("opens real windows without tabs, and moves the focus between them", async () => {
    // With `-displayfd 1`, Xvfb chooses a free display and writes its number to the standard
    // output when it is ready. Waiting for this output therefore also waits for the display.
    const display = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", "1600x900x24"], {
      stdio: ["ignore", "pipe", "ignore"],
    });
    onTestFinished(() => void display.kill());
    const [number] = await once(display.stdout, "data");
    const application = await start({
      headed: true,
      env: { DISPLAY: `:${String(number).trim()}`, WAYLAND_DISPLAY: "" },
    });
    const first = await application.page();
    await application.evaluate(({ BrowserWindow }) => {
      globalThis.log = [];
      BrowserWindow.getAllWindows()[0]?.on("blur", () => log.push("blur"));
      const window = new BrowserWindow({ x: 50, y: 60, width: 500, height: 400, show: false });
      window.loadURL("dovenix-desktop://app/page.html?second");
      // The window is created hidden and shown when its page is ready. Showing it moves the focus
      // away from the first window.
      window.once("ready-to-show", () => window.show());
    });
    const second = await application.page((window) => window.visible && window.url.endsWith("second"));
    const look = (page: Page) =>
      page.evaluate(() => [document.visibilityState, document.hasFocus(), innerWidth, innerHeight, screenX, screenY]);
    await expect.poll(() => look(second)).toEqual(["visible", true, 500, 400, 50, 60]);
    // The first page is still visible, which it wouldn't be as a background tab of the same
    // window. Its position is left out of the comparison.
    expect((await look(first)).slice(0, 4)).toEqual(["visible", false, 900, 700]);
    // The user clicks the other window. Its page reports this to the main process.
    await first.bringToFront();
    await expect
      .poll(async () => (await application.control.windows()).map(({ focused }) => focused))
      .toEqual([true, false]);
    await application.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[1]?.hide());
    await expect.poll(async () => (await look(second))[0]).toBe("hidden");
    // The first window lost the focus once, when the second was shown. Hiding the second one,
    // which wasn't focused any more, must not cause another event.
    expect(await application.evaluate(() => log)).toEqual(["blur"]);
  });
});
