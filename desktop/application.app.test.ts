/** Tests the built main process with a real Chromium, from the user's point of view. */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { startApplication } from "../tests/application.ts";

/** The bridge in a page. The functions passed to `evaluate` run there. */
declare const dovenixDesktop: import("../shared/desktop/bridge.ts").DovenixDesktop;

it("opens its window, remains the only instance and only shows its own pages", async () => {
  const application = await startApplication();
  const page = await application.page();
  await page.waitForSelector("input:visible");

  const account = "Ab3".repeat(10);
  // No account is signed in, so the page is left again.
  const arrival = page.waitForURL(`**/${account.toLowerCase()}`, { waitUntil: "commit" });
  // The second process must end with 0 after handing its link to the first one. The awaited
  // address ends with the account in lower case, so it matches only if the query is gone. The wait
  // begins before this start, as the address may be there only briefly.
  expect(await application.startAgain(`dovenix-dev://open/${account}?a=1`)).toBe(0);
  await arrival;
  const { id } = await application.window();
  // The window is minimized first, so that finding the same id focused proves that a start without
  // a link brings it back.
  await application.control.minimizeWindow(id);
  expect(await application.startAgain()).toBe(0);
  expect((await application.window((window) => window.focused)).id).toBe(id);

  const host = await page.evaluate(() => location.host);
  // The page tries two ways out, a new window for its own path and a click on an external link,
  // before it requests files from its own host.
  const answers = await page.evaluate(async () => {
    const fetched = async (path: string) => (await fetch(path)).status;
    window.open("/accounts");
    Object.assign(document.createElement("a"), { href: "https://example.com/?a=1" }).click();
    // Apps load this file by its name.
    return [await fetched("/index.html"), await fetched("/apps-sdk.js"), await fetched("/..%2fdesktop%2fmain.js")];
  });
  // The encoded slashes make the last path a single segment. The URL parser therefore doesn't
  // resolve the two dots, and the request arrives as it was written.
  expect(answers).toEqual([200, 200, 404]);
  const opened = async () => (await application.control.calls()).filter(({ name }) => name === "shell.openExternal");
  // The call arrives some time after the click, so it is polled for. Comparing the whole list also
  // shows that "/accounts" wasn't passed to the system's browser.
  await expect.poll(opened).toEqual([{ name: "shell.openExternal", args: ["https://example.com/?a=1"] }]);
  expect(await application.control.windows()).toHaveLength(1);
  expect(await page.evaluate(() => location.host)).toBe(host);

  await application.control.closeWindow(id);
  expect(await application.ended()).toBe(0);
});

it("opens the overlay when the shortcut is pressed, and hides it when it is pressed again, without changing its page", async () => {
  const application = await startApplication({ args: [], server: false });
  const { control } = application;
  const page = await application.page();
  await page.waitForSelector("input:visible");
  const { id } = await application.window();
  // The opacity has to be 1 in both states, so this also waits for the end of a fade. It returns
  // the window, whose other properties can then be checked.
  const isFullyShown = (shown: boolean) =>
    application.window((window) => window.id === id && window.visible === shown && window.opacity === 1);
  await isFullyShown(true);
  const icon = (await control.tray()).image;
  // A reload would lose both the title and the class. If they are still there after the overlay
  // returns, the page has survived and its callback has run.
  await page.evaluate(() => {
    document.title = "the same page";
    dovenixDesktop.onOverlayHiding(() => document.documentElement.classList.add("went"));
  });

  const [shortcut] = await control.shortcuts();
  await control.pressShortcut(shortcut!);
  await isFullyShown(false);
  // The icon may change later than the window, so it is polled. It has to differ while the overlay
  // is hidden and be the first one again afterwards.
  await expect.poll(async () => (await control.tray()).image).not.toBe(icon);
  await control.pressShortcut(shortcut!);
  expect(await isFullyShown(true)).toMatchObject({ focused: true, alwaysOnTop: true });
  expect((await control.tray()).image).toBe(icon);
  expect(await page.evaluate(() => [document.title, document.documentElement.className])).toEqual([
    "the same page",
    expect.stringContaining("went"),
  ]);

  const status = await page.evaluate(async () => {
    await dovenixDesktop.setSettings({ desktopOverlaySize: "left-sidebar" });
    return (await dovenixDesktop.registerHotkey("Control+Shift+K")).hotkeyStatus;
  });
  expect(status).toEqual({ success: true, accelerator: "Control+Shift+K", message: "" });
  expect((await application.window()).bounds).toEqual({ x: 0, y: 0, width: 730, height: 1040 });
  // Registering the new combination has replaced the old one, so pressing the old one reaches
  // nothing and returns false.
  expect(await control.pressShortcut(shortcut!)).toBe(false);

  // Another program receives the focus.
  await control.blurWindows();
  await isFullyShown(false);
  await control.chooseTrayEntry("Quit Dovenix Dev");
  expect(await application.ended()).toBe(0);
});

it("lets a new user complete the onboarding with the keyboard, in the chosen language, and then toggles the overlay with the recorded shortcut", async () => {
  const application = await startApplication({ args: [], firstRun: true });
  const { control } = application;
  const page = await application.page();
  // The keys go to whatever has the focus, one after the other. That is why the steps below wait
  // for a text of the next screen before they press anything.
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await page.getByText("Welcome to Dovenix").waitFor();
  // Skip the close button, then open the languages
  await press("Tab", "Tab", "Enter", "ArrowDown", "ArrowDown", "Enter");
  await page.getByText("Willkommen bei Dovenix").waitFor();
  await press("Tab", "Enter", "Enter");
  await page.getByText("Dovenix sofort öffnen").waitFor();
  await press("Shift+Tab", "Shift+Tab", "Enter");
  await page.locator("#hotkeyButton.recording").waitFor();
  // While a combination is being recorded, no global shortcut may be registered, as it could catch
  // the keys before the page sees them.
  expect(await control.shortcuts()).toEqual([]);
  await press("Control+Shift+K");
  await page.getByText("Tastenkombination gespeichert.").waitFor();
  await press("Tab", "Tab", "Enter");
  await page.getByText("Dovenix aktuell halten").waitFor();
  // The window may close before the key is released.
  await press("Enter").catch(() => {});

  // The address and the full opacity tell the overlay apart from the onboarding window, which may
  // still exist at this moment. The poll below waits until only one window is left.
  const overlay = await application.window(
    (window) => window.url.startsWith("dovenix-desktop:") && window.opacity === 1,
  );
  await expect.poll(() => control.windows()).toHaveLength(1);
  expect(await application.readSettings()).toMatchObject({
    hotkey: "Control+Shift+K",
    language: "de",
    onboardingComplete: true,
  });
  // The overlay is already visible after the onboarding, so the first press has to hide it.
  await control.pressShortcut("Control+Shift+K");
  await application.window((window) => window.id === overlay.id && !window.visible);
});

it("keeps the overlay open while the system asks where to save a download", async () => {
  const application = await startApplication({ args: [], server: false });
  const { control } = application;
  const page = await application.page();
  await page.waitForSelector("input:visible");
  await page.evaluate(() => {
    const href = URL.createObjectURL(new Blob(["words"]));
    Object.assign(document.createElement("a"), { href, download: "words.txt" }).click();
  });
  // The dialog must be open before the focus is lost. Otherwise the blur would hide the overlay,
  // as it does in the test of the shortcut.
  await expect.poll(() => control.dialogs()).toHaveLength(1);
  await control.blurWindows();
  // Longer than the overlay needs to hide
  await new Promise((resolve) => setTimeout(resolve, 800));
  expect((await control.windows()).map(({ visible }) => visible)).toEqual([true]);
  const file = join(application.folder, "words.txt");
  await control.answerDialog(file);
  // Reading a file that doesn't exist yet would throw, so its existence is checked first. Until
  // then the value is false, and the poll tries again.
  await expect.poll(() => existsSync(file) && readFileSync(file, "utf8")).toBe("words");
});

it("asks before quitting if a page contains unsaved text", async () => {
  const application = await startApplication({ args: [], server: false });
  const { control } = application;
  const page = await application.page();
  const field = page.locator('input:not([type="radio"]):visible').first();
  await field.fill("half a sent");
  // The main process handles this. Without a listener, Playwright would confirm the dialog.
  page.on("dialog", () => {});
  // Cancelling this event makes the browser ask before the page is left, which is what holds up
  // the quitting.
  await page.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
  const quit = async (answer: string) => {
    await control.chooseTrayEntry("Quit Dovenix Dev");
    await expect.poll(() => control.dialogs()).toHaveLength(1);
    await control.answerDialog(answer);
  };
  // Quitting may release the shortcuts before the answer is known. After "Stay", the same ones
  // have to be registered again, and the text has to be untouched.
  const shortcuts = await control.shortcuts();
  await quit("Stay");
  await expect.poll(() => control.shortcuts()).toEqual(shortcuts);
  expect(await field.inputValue()).toBe("half a sent");
  await quit("Discard Changes");
  expect(await application.ended()).toBe(0);
});
