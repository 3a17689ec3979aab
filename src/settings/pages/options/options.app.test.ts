/** Changes the account's options in the application. */
import { expect, it } from "vitest";
import { openAccount } from "../../../../tests/open-account.ts";

it("switches to another language immediately and after a restart, and keeps what was typed and chosen just before", async () => {
  const { page } = await openAccount();
  const input = page.locator("#menuStack input.new");
  await input.fill("https://tea.example");
  await input.press("Enter");
  const row = page.locator("#menuStack .menuItem.url");
  const notes = page.locator(".linkDetails [name=notes]");
  await row.click();
  await notes.waitFor();

  await page.click("#settings");
  await page.click("#settingsConfigure");
  const safeguard = page.locator("#notEmptyFolderSafeguard");
  const isOn = () => safeguard.locator("[role=switch]").getAttribute("aria-checked");
  await safeguard.click();
  await notes.fill("Two spoons");
  await page.click("#settingsLanguageDropdown button");
  const reload = page.waitForEvent("load");
  await page.click("#settingsLanguageDropdown [data-value=de]");
  await reload;

  await row.click();
  await notes.waitFor();
  expect([await notes.inputValue(), await page.locator("html").getAttribute("lang")]).toEqual(["Two spoons", "de"]);
  await page.click("#settings");
  await page.click("#settingsConfigure");
  await expect.poll(isOn).toBe("true");
});
