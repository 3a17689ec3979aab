/**
 * Shares one running application between all tests of a worker, with a new account for each, because starting the
 * programs takes longer than most tests. Use `startApplication` for everything that affects more than an account, such
 * as settings, restarts or a second window.
 */
import type { Page } from "playwright";
import { onTestFinished } from "vitest";
import { TestDevice } from "../local-server/server/test-device.ts";
import { type Application, startApplication } from "./application.ts";

/** The key under which pages store their session */
const SESSION = "dovenix_native_session";

export interface OpenApplication {
  application: Application;
  /** The only window */
  page: Page;
}

export interface OpenAccount extends OpenApplication {
  hash: string;
  name: string;
  email: string;
}

let running: Promise<Application> | undefined;
let accounts = 0;

/** Returns the application with no account signed in, as after its first start. */
export async function openApplication(): Promise<OpenApplication> {
  const application = await take();
  return { application, page: await startOver(application, "/", "") };
}

/**
 * Returns the application with an empty account whose onboarding is done. Uses the shared application, or one that the
 * test has started.
 */
export async function openAccount(started?: Application): Promise<OpenAccount> {
  const application = started ?? (await take());
  const device = newDevice(application);
  const name = `user${++accounts}`;
  const hash = await device.register(name);
  // Otherwise questions for new users would be shown instead of the lists.
  for (const proc of ["onboarded", "starting_choices_dismiss"] as const) await device.post(proc, { value: 1 }, hash);
  await device.post("theme_first_run_complete", { theme_system_enabled: 1, theme_id: "", status: "skipped" }, hash);
  const page = await startOver(application, `/${hash}`, device.token);
  await page.locator("#menuStack input.new").waitFor();
  return { application, page, hash, name, email: `${name}@example.org` };
}

/** Returns another device that is connected to the application's account server. */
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

/** Returns the running application for one test. If the test fails or changes it, the next one gets a new one. */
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

/**
 * Returns everything that would affect the next test: windows, dialogs and settings. The language is reset before each
 * test.
 */
async function lastingState(application: Application): Promise<string> {
  const { control } = application;
  const [windows, dialogs] = await Promise.all([control.windows(), control.dialogs()]);
  const settings = await (await application.page()).evaluate(() => window.dovenixDesktop?.getSettings());
  return JSON.stringify([windows.length, dialogs, { ...settings, language: "", languageModified: 0 }]);
}

/** Loads a path in the window, after removing all of its data except this session. */
async function startOver(application: Application, path: string, session: string): Promise<Page> {
  const page = await application.page();
  await page.context().clearCookies();
  await page.evaluate(
    async ([name, session]) => {
      await window.dovenixDesktop?.setProtectedValue(name, session);
      // New accounts start in the language that was chosen last on this device.
      await window.dovenixDesktop?.setSettings({ language: "", languageModified: 0 });
      const forget = () => {
        localStorage.clear();
        sessionStorage.clear();
      };
      // Added last, so that it runs after listeners that store something when the page is closed.
      for (const end of ["pagehide", "visibilitychange"]) addEventListener(end, forget);
    },
    [SESSION, session] as const,
  );
  await page.goto(new URL(path, page.url()).href);
  await application.control.focusWindow((await application.window()).id);
  await application.control.forgetCalls();
  return page;
}
