/** Sets a background photo in the settings. */
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

it("sets a background photo, which is still there after a restart", async () => {
  const { application, page } = await openAccount();
  const shown = () => page.locator("#background").evaluate(({ style }) => style.backgroundImage);
  const openDisplay = async () => {
    await page.click("#settings");
    await page.click("#settingsBackground");
  };
  await openDisplay();
  const thumb = page.locator(".backgroundThumb");
  expect(await thumb.isDisabled()).toBe(true);
  await page.getByRole("button", { name: "Search", exact: true }).click();
  const photos = page.locator(".pictureResult button");
  await expect.poll(() => photos.count()).toBe(6);
  await page.click("#unsplash-load-more");
  await expect.poll(() => photos.count()).toBe(12);
  await page.fill("#unsplash-search-input", "lake");
  await expect.poll(() => photos.count()).toBe(1);
  await photos.click();
  const address = `url("${application.serverAddress}/images/photos/evening-lake.svg")`;
  await expect.poll(shown).toBe(address);
  await page.keyboard.press("Escape");
  expect([await page.locator(".pictureChooser").isVisible(), await thumb.isVisible()]).toEqual([false, true]);

  await page.reload();
  await expect.poll(shown).toBe(address);
  await openDisplay();
  await page.getByRole("button", { name: "Remove", exact: true }).click();
  await expect.poll(shown).toBe("");
  await page.reload();
  await page.locator("#menuStack input.new").waitFor();
  expect([await shown(), await page.locator(".has-background-image").count()]).toEqual(["", 0]);
});
