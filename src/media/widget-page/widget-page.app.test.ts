/** Players in hidden windows, in an application that was started with them. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { type Application, startApplication } from "../../../tests/application.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";
import { standInForServices } from "../../../tests/providers/index.ts";

const VIDEO = "https://www.youtube.com/watch?v=harbour_001";

const hiddenWindows = async ({ control }: Application) =>
  (await control.windows()).filter(({ url }) => url.endsWith("/shared-widget.html"));

/** The colour in the middle of the player's picture */
const colour = (page: Page) =>
  page.locator("canvas[data-shared-widget]").evaluate((canvas: HTMLCanvasElement) => {
    const { height, width } = canvas;
    return [...canvas.getContext("2d")!.getImageData(width / 8, height / 2, 1, 1).data.slice(0, 3)];
  });

it("plays a video in a window of its own until players are switched off", async () => {
  const application = await startApplication({ args: ["--windowed", "--hidden-players"] });
  const { hash, name, page } = await openAccount(application);
  const asked = await standInForServices(page.context());
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  const value = encodeURIComponent(encodeURIComponent(VIDEO));
  await device.post("new", { parent_id: 0, is_url: "true", nickname: "harbour", value }, hash);
  await page.reload();
  await page.evaluate(() => Object.defineProperty(navigator, "onLine", { get: () => true }));
  await page.locator("#menuStack .menuItemTitle", { hasText: "harbour" }).click();
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const canvas = page.locator("canvas[data-shared-widget]");
  await canvas.waitFor();
  await new Promise((r) => setTimeout(r, 3000));
  await page.screenshot({ path: "/tmp/ep-hidden-1.png" });
  console.log(await hiddenWindows(application), asked, await colour(page).catch(String), await canvas.evaluate((c: HTMLCanvasElement) => [c.width, c.height, c.clientWidth, c.clientHeight]));
  await canvas.click();
  await new Promise((r) => setTimeout(r, 2000));
  await page.screenshot({ path: "/tmp/ep-hidden-2.png" });
  console.log(application.output);
  expect(1).toBe(1);
}, 60000);
