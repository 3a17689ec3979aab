/** A day with a schedule, in an ordinary browser: its look changes by itself, and what somebody chooses by hand stays until a restart. */
import { type BrowserContext, chromium, type Page } from "playwright";
import { expect, it, onTestFinished } from "vitest";
import { browserOptions } from "../../../tests/browser.ts";
import { newDevice, openApplication } from "../../../tests/open-account.ts";

const NAME = "clock";
const page = { theme_system_enabled: 1 } as const;

async function signIn(address: string): Promise<BrowserContext> {
  const browser = await chromium.launch(browserOptions());
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  const entrance = await context.newPage();
  await entrance.goto(`${address}/accounts`);
  await entrance.evaluate(
    async ([email, pass]) => {
      const body = new URLSearchParams({ proc: "login", email: email!, pass: pass! });
      await fetch("/accounts", { method: "POST", body });
    },
    [`${NAME}@example.org`, `${NAME}'s password`],
  );
  await entrance.close();
  // What a window has looked like since its first moment.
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

it("changes the look with the time of day, and leaves alone what somebody chooses", async () => {
  const { application } = await openApplication();
  const device = newDevice(application);
  const hash = await device.register(NAME);
  for (const proc of ["onboarded", "starting_choices_dismiss"] as const) await device.post(proc, { value: 1 }, hash);
  await device.post("theme_first_run_complete", { ...page, theme_id: "", status: "skipped" }, hash);
  const rules = [
    { id: "day", time: "07:00", themeSource: "none", brightness: "light" },
    { id: "night", time: "21:00", themeSource: "curated", themeId: "space-suit", brightness: "dark" },
  ];
  await device.post("theme_schedule_save", { ...page, schedule: JSON.stringify({ enabled: true, rules }) }, hash);
  const stored = async () => {
    const { settings } = (await device.post("load", {}, hash)) as { settings: Record<string, Record<string, unknown>> };
    return [settings["display"]!["brightness"] ?? "", settings["themes"]!["selectedThemeId"] ?? ""];
  };
  const choose = (value: "" | "dim") => device.post("brightness", { value }, hash);

  const context = await signIn(application.serverAddress);
  const open = async (time: string) => {
    const window = await context.newPage();
    await window.clock.setSystemTime(`2026-12-30T${time}`);
    await window.goto(`${application.serverAddress}/${hash}`);
    await window.locator("#menuStack input.new").waitFor();
    return window;
  };
  const look = (window: Page) => expect.poll(async () => (await looksOf(window)).at(-1));

  const first = await open("12:00");
  await look(first).toBe("light");
  await expect.poll(stored).toEqual(["light", ""]);

  // By hand, on another device.
  await choose("dim");
  const second = await open("12:05");
  await look(second).toBe("dim");
  await second.waitForTimeout(1000);
  expect([(await looksOf(second)).at(-1), await stored()]).toEqual(["dim", ["dim", ""]]);

  // Everything is closed, and opened again in the same part of the day.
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
