/** Days with a schedule, in ordinary browsers: the look changes by itself, and the user's own choices are kept. */
import { type BrowserContext, chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { browserOptions } from "../../../tests/browser.ts";
import { newDevice, openApplication } from "../../../tests/open-account.ts";

const page = { theme_system_enabled: 1 } as const;

/**
 * Opens an account with this schedule. Returns functions that read its look from the server and set its brightness
 * there.
 */
async function startAccount(name: string, rules: object[]) {
  const { application } = await openApplication();
  const device = newDevice(application);
  const hash = await device.register(name);
  for (const proc of ["onboarded", "starting_choices_dismiss"] as const) await device.post(proc, { value: 1 }, hash);
  await device.post("theme_first_run_complete", { ...page, theme_id: "", status: "skipped" }, hash);
  await device.post("theme_schedule_save", { ...page, schedule: JSON.stringify({ enabled: true, rules }) }, hash);
  const stored = async () => {
    const { settings } = (await device.post("load", {}, hash)) as { settings: Record<string, Record<string, unknown>> };
    return [settings["display"]!["brightness"] ?? "", settings["themes"]!["selectedThemeId"] ?? ""];
  };
  const choose = (value: "" | "dim") => device.post("brightness", { value }, hash);
  return { address: application.serverAddress, choose, hash, stored };
}

async function signIn(address: string, name: string, timezoneId?: string): Promise<BrowserContext> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ ...(timezoneId && { timezoneId }) });
  const entrance = await context.newPage();
  await entrance.goto(`${address}/accounts`);
  await entrance.evaluate(
    async ([email, pass]) => {
      const body = new URLSearchParams({ proc: "login", email: email!, pass: pass! });
      await fetch("/accounts", { method: "POST", body });
    },
    [`${name}@example.org`, `${name}'s password`],
  );
  await entrance.close();
  // The looks that a window has had since it was opened
  await context.addInitScript(() => {
    const looks: string[] = [];
    Object.assign(window, { looks });
    const note = () => {
      const { classList } = document.documentElement;
      const look = ["dim", "light"].find((each) => classList.contains(each)) ?? "dark";
      if (looks.at(-1) !== look) looks.push(look);
    };
    new MutationObserver(note).observe(document, { subtree: true, attributeFilter: ["class"] });
  });
  return context;
}

const looksOf = (window: Page) => window.evaluate(() => (globalThis as unknown as { looks: string[] }).looks);
const look = (window: Page) => expect.poll(async () => (await looksOf(window)).at(-1));

it("changes the look with the time of day, and keeps what the user chooses", async () => {
  const { address, choose, hash, stored } = await startAccount("clock", [
    { id: "day", time: "07:00", themeSource: "none", brightness: "light" },
    { id: "night", time: "21:00", themeSource: "curated", themeId: "space-suit", brightness: "dark" },
  ]);
  const context = await signIn(address, "clock");
  const open = async (time: string) => {
    const window = await context.newPage();
    await window.clock.setSystemTime(`2026-12-30T${time}`);
    await window.goto(`${address}/${hash}`);
    await window.locator("#menuStack input.new").waitFor();
    return window;
  };

  const first = await open("12:00");
  await look(first).toBe("light");
  await expect.poll(stored).toEqual(["light", ""]);

  // Chosen by the user. These windows have a wrong clock, so the choice can't be recognized as one of another device.
  await choose("dim");
  const second = await open("12:05");
  await look(second).toBe("dim");
  await second.waitForTimeout(1000);
  expect([(await looksOf(second)).at(-1), await stored()]).toEqual(["dim", ["dim", ""]]);

  // All windows are closed and reopened while the same rule applies.
  await first.close();
  await second.close();
  const third = await open("13:00");
  await expect.poll(stored).toEqual(["light", ""]);
  await look(third).toBe("light");
  await third.close();

  const night = await open("22:00");
  await expect.poll(stored).toEqual(["", "space-suit"]);
  expect((await looksOf(night)).filter((each) => each !== "dark")).toEqual([]);
});

it("keeps the choice made on one device when others open the account, in any time zone", async () => {
  const { address, choose, hash, stored } = await startAccount("clocks", [
    { id: "always", time: "00:00", themeSource: "none", brightness: "light" },
  ]);
  const open = async (context: BrowserContext) => {
    const window = await context.newPage();
    await window.goto(`${address}/${hash}`);
    await window.locator("#menuStack input.new").waitFor();
    return window;
  };
  const home = await signIn(address, "clocks");
  const atHome = await open(home);
  await look(atHome).toBe("light");
  await expect.poll(stored).toEqual(["light", ""]);
  await atHome.close();

  await choose("dim");
  for (const context of [home, await signIn(address, "clocks", "Asia/Tokyo")]) {
    const asked = context.waitForEvent("response", (answer) => /public_theme/.test(answer.request().postData() ?? ""));
    const window = await open(context);
    await asked;
    await look(window).toBe("dim");
    await window.waitForTimeout(1000);
    expect([(await looksOf(window)).at(-1), await stored()]).toEqual(["dim", ["dim", ""]]);
  }
});
