/** Players in hidden windows, in an application that was started with them. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { type Application, startApplication } from "../../../tests/application.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";
import { standInForServices } from "../../../tests/providers/index.ts";

const LINKS = {
  harbour: "https://www.youtube.com/watch?v=harbour_001",
  rude: "https://vimeo.com/76979871",
  notes: "https://notes.example/",
};

const isHidden = ({ url }: { url: string }) => url.endsWith("/shared-widget.html");
const countHidden = async ({ control }: Application) => (await control.windows()).filter(isHidden).length;

/** How far the stand-in player says it is, in seconds */
async function position(application: Application): Promise<number> {
  const page = await application.page(isHidden);
  const text = await page.frames()[1]!.locator("output").textContent();
  return Number(text?.split(": ")[1]);
}

const open = (page: Page, title: string) => page.locator("#menuStack .menuItemTitle", { hasText: title }).click();

it("plays in windows that nobody sees, for as long as their page wants them", async () => {
  const t0 = Date.now();
  const application = await startApplication({ args: ["--windowed", "--hidden-players"] });
  const { hash, name, page } = await openAccount(application);
  await standInForServices(page.context(), { vimeo: "rude" });
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const [nickname, address] of Object.entries(LINKS)) {
    const value = encodeURIComponent(encodeURIComponent(address));
    await device.post("new", { parent_id: 0, is_url: "true", nickname, value }, hash);
  }
  await page.reload();
  console.log("r", Date.now() - t0);
  const canvas = page.locator("canvas[data-shared-widget]");

  // A link in a player leads out of the application, and its player ends with its row.
  await open(page, "rude");
  await page.getByRole("button", { name: "Enable this widget" }).click();
  // It can't be driven, so it waits for that.
  await page.getByRole("button", { name: "Play in the player" }).click();
  const opened = async () => (await application.control.calls()).filter(({ name }) => name === "shell.openExternal");
  await expect
    .poll(async () => {
      await canvas.click({ position: { x: 30, y: 16 } });
      return (await opened())[0]?.args;
    })
    .toEqual(["https://example.org/from-a-player"]);
  await page.screenshot({ path: "/tmp/ep-hidden-0.png" });
  console.log("a", Date.now() - t0);
  await open(page, "harbour");
  await page.screenshot({ path: "/tmp/ep-hidden-0b.png" });
  await expect.poll(() => countHidden(application)).toBe(0);

  // It opens silent, and a click on its picture has it play.
  await page.getByRole("button", { name: "Enable this widget" }).click();
  await expect.poll(() => position(application)).toBe(0);
  await canvas.click({ position: { x: 154, y: 50 } });
  await expect.poll(() => position(application)).toBeGreaterThan(0);
  await page.getByRole("button", { name: "Pause" }).first().waitFor();
  expect(await canvas.evaluate(({ clientWidth, width }: HTMLCanvasElement) => width - clientWidth)).toBe(0);

  // It goes on when its row closes.
  await open(page, "notes");
  const before = await position(application);
  await expect.poll(() => position(application)).toBeGreaterThan(before);
  await canvas.waitFor();

  const t = Date.now();
  await device.post("mediaEmbed", { value: 0 }, hash);
  await expect.poll(() => countHidden(application), { timeout: 20_000 }).toBe(0);
  console.log(Date.now() - t, application.output);
  expect(await canvas.count()).toBe(0);
});
