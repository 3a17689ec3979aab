/** Changes the settings of the desktop application. */
import { expect, it } from "vitest";
import { startApplication } from "../../../../tests/application.ts";
import { openAccount } from "../../../../tests/open-account.ts";

it("sizes the window, and accepts shortcuts that no other program uses", async () => {
  const application = await startApplication({ args: [] });
  const { control } = application;
  const { page } = await openAccount(application);
  // A large screen, because on a small one the usual size takes a larger part of it
  const workArea = { x: 0, y: 0, width: 2560, height: 1400 };
  await control.setDisplays([{ bounds: { ...workArea, height: 1440 }, workArea }]);
  await page.click("#settings");
  await page.click("#settingsDesktop");

  const large = page.locator("[data-overlay-size=large]");
  const width = async () => (await application.window()).bounds.width;
  const before = await width();
  await large.click();
  await expect.poll(() => large.getAttribute("class")).toContain("pending");
  expect(await width()).toBe(before);
  await large.click();
  await expect.poll(width).toBeGreaterThan(before);
  await expect.poll(() => large.getAttribute("aria-pressed")).toBe("true");

  const recorder = page.locator("#desktopHotkeyRecorder");
  const status = page.locator("#desktopHotkeyStatus");
  const record = async (keys: string) => {
    await recorder.click();
    await expect.poll(() => recorder.getAttribute("class")).toContain("recording");
    // The old shortcut is inactive, because it would hide the window.
    expect(await control.shortcuts()).toEqual([]);
    await page.keyboard.press(keys);
    await expect.poll(() => recorder.getAttribute("class")).not.toContain("recording");
  };
  await control.setShortcutTaken("Control+Shift+K", true);
  await record("Control+Shift+K");
  await expect.poll(() => status.textContent()).toContain("already being used");
  await record("Control+Shift+J");
  await expect.poll(() => status.textContent()).toBe("Works in every program.");
  await record("Shift+Tab");
  expect(await recorder.innerText()).toMatch(/Ctrl\s*Shift\s*J/);
  await expect.poll(() => control.pressShortcut("Control+Shift+J")).toBe(true);
  await application.window((window) => !window.visible);
  await control.pressShortcut("Control+Shift+J");
  await application.window();

  const formRecorder = page.locator("#addHelperShortcutRecorder");
  await formRecorder.click();
  await page.keyboard.press("Alt+q");
  await page.getByText("already used for Dovenix navigation").waitFor();
  await page.keyboard.press("Alt+n");
  await expect.poll(() => formRecorder.innerText()).toMatch(/Alt\s*N/);
  await page.click("#settingClose");
  await page.keyboard.press("Alt+n");
  await page.locator("#add-helper").waitFor();
});
