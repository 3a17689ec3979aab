/** Players in hidden windows, in an application started with that option */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { type Application, startApplication } from "../../../tests/application.ts";
import { newDevice, openAccount } from "../../../tests/open-account.ts";
import { mockServices } from "../../../tests/providers/index.ts";

/** At its end, the video continues with another one. */
const LINKS = { harbour: "https://www.youtube.com/watch?v=list_of_001", notes: "https://notes.example/" };

const isHidden = ({ url }: { url: string }) => url.endsWith("/shared-widget.html");
const countHidden = async ({ control }: Application) => (await control.windows()).filter(isHidden).length;

/** The position that the stand-in player reports, in seconds */
async function position(application: Application): Promise<number> {
  const page = await application.page(isHidden);
  // Frame 0 is the page's own main frame, so index 1 is the frame of the player. Without the text
  // ": " the result is NaN, not 0, so a poll for 0 goes on waiting.
  const text = await page.frames()[1]?.locator("output").textContent();
  return Number(text?.split(": ")[1]);
}

const open = (page: Page, title: string) => page.locator("#menuStack .menuItemTitle", { hasText: title }).click();

it("plays in a hidden window as long as its page needs it", async () => {
  const application = await startApplication({ args: ["--windowed", "--hidden-players"] });
  const { hash, name, page } = await openAccount(application);
  await mockServices(page.context());
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const [nickname, address] of Object.entries(LINKS)) {
    // The second pass encodes the percent signs of the first: "://" becomes "%3A%2F%2F" and then
    // "%253A%252F%252F", so the address survives being decoded twice.
    const value = encodeURIComponent(encodeURIComponent(address));
    await device.post("new", { parent_id: 0, is_url: "true", nickname, value }, hash);
  }
  // Another device created the links, so the open page is reloaded before the test looks for them
  // in the menu.
  await page.reload();

  await open(page, "harbour");
  await page.getByRole("button", { name: "Enable this widget" }).click();
  const canvas = page.locator("canvas[data-shared-widget]");
  await expect.poll(() => position(application)).toBe(0);

  await canvas.click({ position: { x: 154, y: 50 } });
  await page.getByRole("button", { name: "Pause" }).first().waitFor();
  await open(page, "notes");
  await canvas.waitFor();
  // Comparing two readings shows that the video goes on playing after another widget was opened,
  // without relying on how fast the position advances.
  const before = await position(application);
  await expect.poll(() => position(application)).not.toBe(before);

  // The second device turns embedded players off, so the page has to learn of it from the server.
  await device.post("mediaEmbed", { value: 0 }, hash);
  // When the page gets the focus, it asks the server for changes.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  // Closing takes effect some time after the focus event, so the number of hidden windows is
  // polled. The canvas that showed the player must be gone by then too.
  await expect.poll(() => countHidden(application)).toBe(0);
  expect(await canvas.count()).toBe(0);
});
