/** Chooses themes in the settings of the whole application, whose pages and server have different origins. */
import { expect, it } from "vitest";
import { startApplication } from "../../../tests/application.ts";
import { openAccount } from "../../../tests/open-account.ts";

// Goes through one story, in which each step builds on the look left by the one before.
it("keeps a theme after a restart, saves it under another name with its picture, and applies it again", async () => {
  const { page } = await openAccount();
  // Reads the picture from the element's own style in the page. It is an empty string when no
  // picture is set there.
  const picture = () => page.locator("#background").evaluate(({ style }) => style.backgroundImage);
  // A locator is looked up afresh at each use, so this one still works after the reload.
  const name = page.locator(".themeCurrent .settingsName");
  const open = async () => {
    await page.click("#settings");
    await page.click("#settingsThemes");
  };
  // Waits for the new name and then for the picker to be gone, so that the next call opens a fresh
  // picker instead of clicking into one that is closing.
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
  // The look comes back some time after the reload, so it is polled and not read once.
  await expect.poll(picture).toBe(space);
  await open();
  await expect.poll(() => name.textContent()).toBe("Space Suit");
  await page.getByRole("button", { name: "Save …" }).click();
  await page.getByRole("textbox").last().fill("Grün");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.locator(".themeStatus").textContent()).toContain("Grün");

  // The picture must be gone before the saved theme is applied. Otherwise finding it afterwards
  // would prove nothing about the saved copy.
  await choose("Default Theme");
  expect(await picture()).toBe("");
  await choose("Grün", "My Themes");
  expect(await picture()).toBe(space);
  // Undo goes back a single step, to the default theme and not to Space Suit, where the story
  // began.
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.poll(() => name.textContent()).toBe("Default Theme");
});

it("shows the desktop through both windows of the application, and through neither after going back", async () => {
  const application = await startApplication({ args: [] });
  const { page } = await openAccount(application);
  // The first window's id is noted before the second one opens, as it is what tells the two apart
  // below.
  const overlay = (await application.window()).id;
  await application.startAgain("--windowed");
  const other = await application.page((window) => window.visible && window.id !== overlay);
  await other.locator("#menuStack input.new").waitFor();
  // Reads both windows at once, taking the word after "desktop-appearance-" from the class of each
  // body. A page without such a class gives undefined, which matches neither expectation.
  const looks = () =>
    Promise.all(
      [page, other].map((each) => each.evaluate(() => /desktop-appearance-(\w+)/.exec(document.body.className)?.[1])),
    );
  expect(await looks()).toEqual(["solid", "solid"]);

  // The theme is chosen in the second window only. The first can change just by following it, so
  // the expected pairs test that both windows stay in step.
  await other.click("#settings");
  await other.click("#settingsThemes");
  await other.click("#themeLibraryToggle");
  await other.locator(".theme-card", { hasText: "Frosted" }).click();
  await other.getByRole("button", { name: "Use this theme" }).click();
  await expect.poll(looks).toEqual(["blur", "blur"]);
  await other.getByRole("button", { name: "Undo" }).click();
  await expect.poll(looks).toEqual(["solid", "solid"]);
});
