/** Opens windows of accounts for the tests of the sync engine, each in a page of its own, beside a real account server. */
import { chromium, type Page } from "playwright";
import { build } from "vite";
import type { Fault } from "../../local-server/server/index.ts";
import { browserOptions } from "../browser.ts";
import { startScratchServer } from "../scratch-server.ts";
import type {} from "./client.ts";

/** A client module as one script. */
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
  /** The server's data. */
  folder: string;
  /** A window of an own device. `note` hears what its pages tell of themselves. */
  open(note?: Window["note"]): Promise<Page>;
  /** Loads a window's page anew, whatever it was doing. */
  reload(page: Page): Promise<void>;
  /** Switches the server's faults on, in place of earlier ones. */
  setFaults(...faults: Fault[]): Promise<void>;
  /** Ends the server in the middle of its work, and starts it again. */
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
    // Any small page of the server's own origin.
    await page.goto(`${address}/reports`).catch(async (error: unknown) => {
      // The browser's own page comes in its place, and would interrupt the next try.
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
      // Also in a page that loads itself anew.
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
