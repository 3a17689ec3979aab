import { expect, it } from "vitest";
import { startApplication } from "../../tests/application.ts";

it("leads from the first start to an overlay that the recorded shortcut shows and hides, by keyboard alone", async () => {
  const application = await startApplication({ firstRun: true, args: [] });
  const page = await application.page();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await page.getByText("Welcome to Dovenix").waitFor();
  // Past the button that closes the window, to the language
  await press("Tab", "Tab", "Enter", "ArrowDown", "ArrowDown", "Enter");
  await page.getByText("Willkommen bei Dovenix").waitFor();
  await press("Tab", "Enter", "Enter");
  await page.getByText("Dovenix sofort öffnen").waitFor();
  await press("Shift+Tab", "Shift+Tab", "Enter");
  await page.locator("#hotkeyButton.recording").waitFor();
  await press("Control+Shift+K");
  await page.getByText("Tastenkombination gespeichert.").waitFor();
  await press("Tab", "Tab", "Enter");
  await page.getByText("Dovenix aktuell halten").waitFor();
  await press("Enter");

  const overlay = await application.window(({ options, visible }) => visible && options.fullscreenable === false);
  await expect.poll(() => application.control.windows()).toHaveLength(1);
  expect(await application.readSettings()).toMatchObject({
    hotkey: "Control+Shift+K",
    language: "de",
    onboardingComplete: true,
  });
  await application.window(({ opacity }) => opacity === 1);
  await application.control.pressShortcut("Control+Shift+K");
  await application.window(({ visible }) => !visible);
  await application.control.pressShortcut("Control+Shift+K");
  expect((await application.window()).id).toBe(overlay.id);
}, 40_000);
