/** Chooses themes in the settings of the whole application, whose pages and server have different origins. */
import { expect, it } from "vitest";
import { openAccount } from "../../../tests/open-account.ts";

it("wears a theme after a restart, keeps it under another name with its picture, and wears it again", async () => {
  const { page } = await openAccount();
  const picture = () => page.locator("#background").evaluate(({ style }) => style.backgroundImage);
  const name = page.locator(".themeCurrent .settingsName");
  const open = async () => {
    await page.click("#settings");
    await page.click("#settingsThemes");
  };
  const choose = async (theme: string, tab = "Dovenix Themes") => {
    await page.click("#themeLibraryToggle");
    await page.getByRole("tab", { name: tab }).click();
    await page.locator(".theme-card", { hasText: theme }).click();
    await page.getByRole("button", { name: "Use this theme" }).click();
    await expect.poll(() => name.textContent()).toBe(theme);
    await page.locator("dovenix-theme-picker").waitFor({ state: "detached" });
  };
  await open();
  await choose("Space Suit");
  const space = await picture();
  expect(space).toContain(".webp");

  await page.reload();
  await expect.poll(picture).toBe(space);
  await open();
  await expect.poll(() => name.textContent()).toBe("Space Suit");
  await page.getByRole("button", { name: "Save …" }).click();
  await page.getByRole("textbox").last().fill("Grün");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.locator(".themeStatus").textContent()).toContain("Grün");

  await choose("Default Theme");
  expect(await picture()).toBe("");
  await choose("Grün", "My Themes");
  expect(await picture()).toBe(space);
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.poll(() => name.textContent()).toBe("Default Theme");
});
