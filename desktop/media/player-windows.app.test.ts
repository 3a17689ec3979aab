/**
 * Tests the windows of a player with a playing video: the small player, its manager next to it, the stage and the empty
 * player.
 */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { type Application, type ApplicationOptions, startApplication } from "../../tests/application.ts";
import { newDevice, openAccount } from "../../tests/open-account.ts";
import { recordVideo, serveVideos } from "../../tests/videos.ts";
import type { WindowState } from "../runtime/browser-window.ts";

/** Opens an account with two videos in the overlay. */
async function openFilms(platform?: ApplicationOptions["platform"]): Promise<{ application: Application; page: Page }> {
  const application = await startApplication({ args: [], platform });
  const { hash, name, page } = await openAccount(application);
  const film = await recordVideo(page, { seconds: 2, sound: true });
  const { address } = await serveVideos({ "/first.webm": film, "/third.webm": film });
  const device = newDevice(application);
  await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
  for (const title of ["first", "third"]) {
    const value = encodeURIComponent(encodeURIComponent(`${address}/${title}.webm`));
    await device.post("new", { parent_id: 0, is_url: "true", nickname: title, value }, hash);
  }
  await page.reload();
  await page.locator("#menuStack .menuItemTitle", { hasText: "first" }).waitFor();
  return { application, page };
}

async function play(page: Page): Promise<void> {
  // The videos are only a few seconds long, so repeat them. Playing them slowly isn't an alternative, because Chromium
  // then stops some of them.
  await page.evaluate(() => {
    const repeat = ({ target }: Event) => Object.assign(target as HTMLVideoElement, { loop: true });
    document.addEventListener("playing", repeat, true);
  });
  await page.locator("#menuStack .menuItemTitle", { hasText: "first" }).click();
  await page.getByRole("button", { name: "Enable this widget" }).click();
  // Users may continue before the video has started.
  await page.locator(".media-controls [data-control=play]").first().click();
}

const time = (page: Page) => page.evaluate(() => document.querySelector("video")?.currentTime ?? -1);
const isPlayer = ({ alwaysOnTop, bounds, opacity, visible }: WindowState) =>
  visible && alwaysOnTop && opacity === 1 && bounds.width < 860;

const bar = (page: Page, control: string) => page.locator(`.media-controls.pinned [data-control=${control}]`);
const windowButton = (page: Page, control: string) => page.locator(`.media-window-actions [data-control=${control}]`);
const title = (page: Page) => page.locator(".media-controls.pinned").textContent();

it("keeps playing above other windows while the user works, and stops where the user wants", async () => {
  const { application, page } = await openFilms();
  const { control } = application;
  const press = () => control.pressShortcut("Control+Shift+Space");
  const trayLabels = async () => (await control.tray()).menu.map(({ label }) => label);
  await play(page);

  // The page stays the same, so the sound isn't interrupted.
  await press();
  const player = await application.window(isPlayer);
  expect(player.bounds).toMatchObject({ width: 400, height: 161 });
  const before = await time(page);
  await expect.poll(() => time(page)).not.toBe(before);

  await press();
  const manager = await application.page(({ id, visible }) => visible && id !== player.id);
  await manager.locator("#menuStack .menuItemTitle", { hasText: "third" }).waitFor();
  await manager.getByPlaceholder("Search").fill("third");
  await bar(page, "continuous").and(page.locator("[data-icon=search]")).waitFor();
  await bar(page, "next").click();
  await expect.poll(() => title(page)).toContain("third");

  // Back to the manager, replacing the new one.
  await windowButton(page, "detach").last().click();
  await application.window(({ bounds, id, opacity }) => id === player.id && bounds.width > 860 && opacity === 1);
  await expect.poll(async () => (await control.windows()).length).toBe(1);

  // Closing the window with the system's controls stops the video, but only hides the overlay.
  await press();
  await application.window(isPlayer);
  await control.pressShortcut("MediaPlayPause");
  await expect.poll(trayLabels).toContain("Play");
  // The previous video, which was removed from the page while it was playing, must be silent too.
  const isHeard = () =>
    application.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows().some(({ webContents }) => webContents.isCurrentlyAudible()),
    );
  await expect.poll(isHeard).toBe(false);
  await control.closeWindow(player.id);
  await application.window(({ bounds, id, visible }) => id === player.id && !visible && bounds.width > 860);
  await expect.poll(control.shortcuts).toEqual(["control+shift+space"]);

  // Nothing is playing, so the tray opens an empty player, which the real one replaces.
  await control.chooseTrayEntry("Open Detached Player");
  const empty = await application.page(({ url, visible }) => visible && url.endsWith("empty-player.html"));
  await empty.locator("[data-control=next]:enabled").click();
  await application.window((window) => window.id === player.id && isPlayer(window));
  await expect.poll(async () => (await control.windows()).length).toBe(1);
  await expect.poll(trayLabels).toContain("Pause");
}, 120_000);

it.each(["win32", "darwin"] as const)(
  "returns the keyboard focus to the program below on %s",
  async (platform) => {
    const { application, page } = await openFilms(platform);
    const { control } = application;
    const [shortcut] = await control.shortcuts();
    const press = () => control.pressShortcut(shortcut!);
    const focused = async () => (await control.windows()).filter((window) => window.focused).map(({ id }) => id);
    const managerOpened = () =>
      application.window(({ bounds, focused, opacity }) => focused && opacity === 1 && bounds.width > 860);
    const went = (id: number) => application.window((window) => window.id === id && !window.visible);

    const { id } = await application.window();
    await press();
    await went(id);
    expect(await focused()).toEqual([]);
    await press();
    await managerOpened();

    await play(page);
    await press();
    await application.window(isPlayer);
    expect(await focused()).toEqual([]);

    // A manager next to the player
    await press();
    const manager = await managerOpened();
    expect(manager.id).not.toBe(id);
    await press();
    await went(manager.id);
    expect(await focused()).toEqual([]);

    // If the user changes from the manager to the player, the focus stays there.
    await press();
    await managerOpened();
    await control.focusWindow(id);
    await went(manager.id);
    expect(await focused()).toEqual([id]);

    // Showing the video full screen from the manager gives it the keyboard focus.
    await windowButton(page, "detach").last().click();
    await managerOpened();
    await page.locator("[data-control=fullscreen]:visible").first().click();
    await page.locator("body.media-desktop-stage").waitFor();
    expect(await focused()).toEqual([id]);
    for (const isPaused of [true, false]) {
      await page.keyboard.press("Space");
      await expect.poll(() => page.evaluate(() => document.querySelector("video")?.paused)).toBe(isPaused);
    }
    await page.keyboard.press("Escape");
    await application.window((window) => !window.fullScreen && isPlayer(window));

    await control.closeWindow(id);
    await went(id);
    expect(await focused()).toEqual([]);
  },
  120_000,
);
