/*
 * Starts the whole application as on a first run, goes through the onboarding with key presses,
 * and checks the window and the settings that remain. The waits for a text between the key presses
 * hold the next keys back until the page has reached the state they are meant for.
 */
import { expect, it } from "vitest";
import { startApplication } from "../../tests/application.ts";

it("leads from the first start to the overlay by keyboard alone, in the language that was chosen", async () => {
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
  // The focus is still on the Next button, so going back twice passes the Back button and reaches
  // the one that records.
  await press("Shift+Tab", "Shift+Tab", "Enter");
  await page.locator("#hotkeyButton.recording").waitFor();
  await press("Control+Shift+K");
  await page.getByText("Tastenkombination gespeichert.").waitFor();
  await press("Tab", "Tab", "Enter");
  await page.getByText("Dovenix aktuell halten").waitFor();
  await press("Enter");

  await application.window(({ visible, url }) => visible && url.endsWith("//app/"));
  await expect.poll(() => application.control.windows()).toHaveLength(1);
  expect(await application.readSettings()).toMatchObject({
    hotkey: "Control+Shift+K",
    language: "de",
    onboardingComplete: true,
  });
}, 40_000);
