/** The built main process on a real Chromium, as its users meet it. */
import type { Page } from "playwright";
import { expect, it, vi } from "vitest";
import { startApplication } from "../tests/application.ts";

/** The bridge as a page has it; the functions below run there. */
declare const dovenixDesktop: import("../src/desktop/bridge.ts").DovenixDesktop;

/**
 * The path excludes the query, so a link that ends in "?a=1" is compared without it.
 */
const pathOf = (page: Page) => page.evaluate(() => location.pathname);

it("opens its window, stays the only instance and keeps to its own pages", async () => {
  const application = await startApplication();
  const page = await application.page();
  await page.waitForSelector("input:visible");

  const account = "Ab3".repeat(10);
  expect(await application.startAgain(`dovenix-dev://open/${account}?a=1`)).toBe(0);
  // The assertion is repeated until it no longer throws, for at most five seconds, because the
  // second process may end before the first one has changed its page.
  await vi.waitFor(async () => expect(await pathOf(page)).toBe(`/${account.toLowerCase()}`), 5000);
  const { id } = await application.window();
  await application.control.minimizeWindow(id);
  expect(await application.startAgain()).toBe(0);
  expect((await application.window((window) => window.focused)).id).toBe(id);

  const host = await page.evaluate(() => location.host);
  const answers = await page.evaluate(async () => {
    const fetched = async (path: string) => (await fetch(path)).status;
    window.open("/accounts");
    Object.assign(document.createElement("a"), { href: "https://example.com/?a=1" }).click();
    return [await fetched("/index.html"), await fetched("/..%2fdesktop%2fmain.js")];
  });
  expect(answers).toEqual([200, 404]);
  // Only the first argument of each call is compared. The list must contain the external link
  // alone, so the attempt to open "/accounts" may not show up here.
  await vi.waitFor(async () => {
    const opened = (await application.control.calls()).filter(({ name }) => name === "shell.openExternal");
    expect(opened.map(({ args }) => args[0])).toEqual(["https://example.com/?a=1"]);
  }, 5000);
  expect(await application.control.windows()).toHaveLength(1);
  expect(await page.evaluate(() => location.host)).toBe(host);

  await application.control.closeWindow(id);
  expect(await application.ended()).toBe(0);
});

it("keeps settings and secrets when it is killed in the middle of changing them", async () => {
  const application = await startApplication();
  const page = await application.page();
  // Both calls are awaited, so the main process has answered them before the kill. The answer
  // doesn't contain what was sent: 55 comes back as 40, and the path as an empty string.
  const before = await page.evaluate(async () => {
    await dovenixDesktop.setProtectedValue("session", "token");
    const { settings } = await dovenixDesktop.setSettings({ desktopBackdropBlurAmount: 55, browserPath: "/bin/sh" });
    return [settings.desktopBackdropBlurAmount, settings.browserPath, dovenixDesktop.getWindowKind()];
  });
  expect(before).toEqual([40, "", "windowed"]);

  // The changes outlast this call; the kill comes between two of them or in the middle of one.
  await page.evaluate(() => {
    // None of the thousand promises is awaited, so the call returns while changes are still on
    // their way.
    for (let change = 1; change <= 1000; change++) void dovenixDesktop.setSettings({ change });
  });
  await application.kill();
  // The file must still be readable after the kill and contain the 40 from the answered change. A
  // file that was only half written would fail here.
  expect((await application.readSettings()).desktopBackdropBlurAmount).toBe(40);

  await application.start();
  const again = await application.page();
  // The new process has no memory of the old one, so the value can only come from what was stored
  // before the kill.
  expect(await again.evaluate(() => dovenixDesktop.getProtectedValue("session"))).toBe("token");
});

it("brings a crashed page back and goes on", async () => {
  const application = await startApplication({ server: false });
  await (await application.page()).waitForLoadState();
  const { id } = await application.window();
  await application.control.crashPage(id);
  // Getting the page or running code in it can throw while the crashed one is being replaced, so
  // both are repeated for up to ten seconds. Finding the bridge object shows that its script has
  // run again in the new page.
  await vi.waitFor(async () => {
    const page = await application.page();
    expect(await page.evaluate(() => typeof dovenixDesktop)).toBe("object");
  }, 10_000);
  expect(application.output).toContain("crashed");
});

it("lies over everything at one press of the shortcut, and is gone at the next, with its page as it was", async () => {
  const application = await startApplication({ args: [], server: false });
  const { control } = application;
  const page = await application.page();
  await page.waitForSelector("input:visible");
  const { id } = await application.window();
  const isFullyShown = (shown: boolean) =>
    application.window((window) => window.id === id && window.visible === shown && window.opacity === 1);
  // The icon is read only after the overlay is fully shown, so that it belongs to that state and
  // can be compared below.
  await isFullyShown(true);
  const icon = (await control.tray()).image;
  await page.evaluate(() => {
    document.title = "the same page";
    dovenixDesktop.onOverlayHiding(() => document.documentElement.classList.add("went"));
  });

  const [shortcut] = await control.shortcuts();
  await control.pressShortcut(shortcut!);
  await isFullyShown(false);
  await expect.poll(async () => (await control.tray()).image).not.toBe(icon);
  await control.pressShortcut(shortcut!);
  // The same id is required again, so a newly created window wouldn't pass.
  expect(await isFullyShown(true)).toMatchObject({ focused: true, alwaysOnTop: true });
  expect((await control.tray()).image).toBe(icon);
  expect(await page.evaluate(() => [document.title, document.documentElement.className])).toEqual([
    "the same page",
    expect.stringContaining("went"),
  ]);

  // Both calls run in the visible overlay: the size must change its bounds at once, and the hotkey
  // must take effect without a restart.
  const status = await page.evaluate(async () => {
    await dovenixDesktop.setSettings({ desktopOverlaySize: "left-sidebar" });
    return (await dovenixDesktop.registerHotkey("Control+Shift+K")).hotkeyStatus;
  });
  expect(status).toEqual({ success: true, accelerator: "Control+Shift+K", message: "" });
  expect((await application.window()).bounds).toEqual({ x: 0, y: 0, width: 730, height: 1040 });
  expect(await control.pressShortcut(shortcut!)).toBe(false);

  // Another program takes the focus.
  await control.blurWindows();
  // Losing the focus has to hide the overlay just as the shortcut does.
  await isFullyShown(false);
  await control.chooseTrayEntry("Quit Dovenix Dev");
  expect(await application.ended()).toBe(0);
});

it("leads a new user through the first choices to the overlay, which the recorded shortcut then shows", async () => {
  const application = await startApplication({ args: [], firstRun: true, server: false });
  const page = await application.page();
  // A locator looks up its element again for each click, so this one also works after the page has
  // moved on to the next step.
  const next = page.locator("#nextButton");
  await next.click();
  await next.click();
  await page.locator("#hotkeyButton").click();
  await page.getByText("Press a new shortcut").waitFor();
  // The old shortcut has to be released before the new keys are pressed, so that they reach the
  // page.
  expect(await application.control.shortcuts()).toEqual([]);
  await page.keyboard.press("Control+Shift+K");
  await page.getByText("Shortcut saved.").waitFor();
  await next.click();
  await next.click();

  const overlay = await application.window((window) => window.url.endsWith("//app/") && window.opacity === 1);
  // This isn't polled: once the overlay is fully opaque, the window of the first choices must
  // already be gone.
  expect(await application.control.windows()).toHaveLength(1);
  expect(await application.readSettings()).toMatchObject({ onboardingComplete: true, hotkey: "Control+Shift+K" });
  await application.control.pressShortcut("Control+Shift+K");
  await application.window((window) => window.id === overlay.id && !window.visible);
});
