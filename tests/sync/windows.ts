/** Opens windows of accounts for the tests of the sync engine, each in a separate page, with a real account server. */
import { chromium, type Page } from "playwright";
import { build } from "vite";
import type { Fault } from "../../local-server/server/index.ts";
import { browserOptions } from "../browser.ts";
import { startScratchServer } from "../scratch-server.ts";
import type {} from "./client.ts";

/** Returns a client module as a single script. */
async function clientScript(entry: string): Promise<string> {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: "error",
    define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
    build: {
      write: false,
      target: "chrome140",
      minify: false,
      lib: { entry, formats: ["iife"], name: "unused" },
    },
  })) as unknown as [{ output: [{ code: string }] }];
  return output[0].code;
}

export interface TestWindows {
  address: string;
  /** The server's data */
  folder: string;
  /** Opens a window on its own device. `note` receives the messages from its pages. */
  open(note?: Window["note"]): Promise<Page>;
  /** Reloads the page of a window, whatever it is doing. */
  reload(page: Page): Promise<void>;
  /** Makes the server simulate these faults instead of the previous ones. */
  setFaults(...faults: Fault[]): Promise<void>;
  /** Ends the server while it is working, and starts it again. */
  cutPower(): Promise<void>;
  close(): Promise<void>;
}

export async function startWindows(
  env: Record<string, string> = {},
  client = "tests/sync/client.ts",
): Promise<TestWindows> {
  const [server, browser, script] = await Promise.all([
    startScratchServer({ DOVENIX_TEST: "1", ...env }),
    chromium.launch(browserOptions()),
    clientScript(client),
  ]);
  const { address, folder } = server;
  const load = async (page: Page) => {
    // A small page with the server's own origin
    await page.goto(`${address}/reports`).catch(async (error: unknown) => {
      // The browser then shows its own error page, which would interrupt the next attempt.
      await page.waitForTimeout(500);
      throw error;
    });
  };
  return {
    address,
    folder,
    cutPower: server.cutPower,
    reload: load,
    async open(note) {
      const context = await browser.newContext({ bypassCSP: true });
      // Also added if the page reloads itself.
      const content = `if (location.href.startsWith("${address}/reports")) addEventListener("DOMContentLoaded", () => {${script}\n});`;
      await context.addInitScript({ content });
      if (note) await context.exposeFunction("note", note);
      const page = await context.newPage();
      await load(page);
      return page;
    },
    async setFaults(...faults) {
      await fetch(`${address}/test/faults`, { method: "POST", body: JSON.stringify(faults) });
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
