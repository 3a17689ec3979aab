/**
 * One running application for all tests of a worker, and an account for each of them: starting the programs anew takes
 * longer than most tests. What outlives an account, such as settings, a restart or a second window, is for
 * `startApplication`.
 */
import type { Page } from "playwright";
import { onTestFinished } from "vitest";
import { TestDevice } from "../local-server/server/test-device.ts";
import { type Application, startApplication } from "./application.ts";

/** Where pages keep their sign-in. */
const SESSION = "dovenix_native_session";

export interface OpenApplication {
  application: Application;
  /** The only window. */
  page: Page;
}

export interface OpenAccount extends OpenApplication {
  hash: string;
  name: string;
  email: string;
}

let running: Promise<Application> | undefined;
let accounts = 0;

/** The application with nobody signed in, as after its first start. */
export async function openApplication(): Promise<OpenApplication> {
  const application = await take();
  return { application, page: await startOver(application, "/", "") };
}

/** The application with an empty account that has its first steps behind it in its window: the one that tests share, or one that a test has started. */
export async function openAccount(started?: Application): Promise<OpenAccount> {
  const application = started ?? (await take());
  const device = newDevice(application);
  const name = `user${++accounts}`;
  const hash = await device.register(name);
  // What new people are asked would stand before the lists.
  for (const proc of ["onboarded", "starting_choices_dismiss"] as const) await device.post(proc, { value: 1 }, hash);
  await device.post("theme_first_run_complete", { theme_system_enabled: 1, theme_id: "", status: "skipped" }, hash);
  const page = await startOver(application, `/${hash}`, device.token);
  await page.locator("#menuStack input.new").waitFor();
  return { application, page, hash, name, email: `${name}@example.org` };
}

/** Another device that talks to the application's account server. */
export function newDevice({ serverAddress }: Application): TestDevice {
  return new TestDevice({
    fetch: async (request: Request) =>
      fetch(serverAddress + new URL(request.url).pathname, {
        method: "POST",
        headers: request.headers,
        body: await request.text(),
      }),
  });
}

/** The running application, for one test. The next one gets another when this one has failed or changed it. */
async function take(): Promise<Application> {
  running ??= startApplication({ stopAfterTest: false });
  const application = await running.catch((error: unknown) => {
    running = undefined;
    throw error;
  });
  const before = await lastingState(application);
  onTestFinished(async ({ task }) => {
    const now = await lastingState(application).catch(() => undefined);
    if (task.result?.state === "pass" && now === before) return;
    running = undefined;
    await application.remove();
  });
  return application;
}

/** What the next test would meet: windows, dialogs and settings. The language is that of the account. */
async function lastingState(application: Application): Promise<string> {
  const { control } = application;
  const [windows, dialogs] = await Promise.all([control.windows(), control.dialogs()]);
  const settings = await (await application.page()).evaluate(() => window.dovenixDesktop?.getSettings());
  return JSON.stringify([windows.length, dialogs, { ...settings, language: "", languageModified: 0 }]);
}

/** Loads that path into a window that remembers nothing but this sign-in. */
async function startOver(application: Application, path: string, session: string): Promise<Page> {
  const page = await application.page();
  await page.context().clearCookies();
  await page.evaluate(
    async ([name, session]) => {
      await window.dovenixDesktop?.setProtectedValue(name, session);
      const forget = () => {
        localStorage.clear();
        sessionStorage.clear();
      };
      // After everybody who keeps something while the page goes.
      for (const end of ["pagehide", "visibilitychange"]) addEventListener(end, forget);
    },
    [SESSION, session] as const,
  );
  await page.goto(new URL(path, page.url()).href);
  await application.control.focusWindow((await application.window()).id);
  await application.control.forgetCalls();
  return page;
}
