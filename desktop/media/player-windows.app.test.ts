/** The player's windows around a film that plays: the small player, its manager beside it, the stage, the empty player. */
import type { Page } from "playwright";
import { expect, it } from "vitest";
import { type Application, type ApplicationOptions, startApplication } from "../../tests/application.ts";
import { recordFilm, serveFilms } from "../../tests/films.ts";
import { newDevice, openAccount } from "../../tests/open-account.ts";
import type { WindowState } from "../runtime/browser-window.ts";

/** An account with two films, in the overlay. */
async function openFilms(platform?: ApplicationOptions["platform"]): Promise<{ application: Application; page: Page }> {
  const application = await startApplication({ args: [], platform });
  const { hash, name, page } = await openAccount(application);
  const film = await recordFilm(page, { seconds: 2, sound: true });
  const { address } = await serveFilms({ "/first.webm": film, "/third.webm": film });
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
  // Films of some seconds last long enough for everything that happens to them. Slowed down, Chromium lets some stand still.
  await page.evaluate(() => {
    const repeat = ({ target }: Event) => Object.assign(target as HTMLVideoElement, { loop: true });
    document.addEventListener("playing", repeat, true);
  });
  await page.locator("#menuStack .menuItemTitle", { hasText: "first" }).click();
  await page.getByRole("button", { name: "Enable this widget" }).click();
  // Nobody waits for the film before they go on with their work.
  await page.locator(".media-controls [data-control=play]").first().click();
}

const time = (page: Page) => page.evaluate(() => document.querySelector("video")?.currentTime ?? -1);
const isPlayer = ({ alwaysOnTop, bounds, opacity, visible }: WindowState) =>
  visible && alwaysOnTop && opacity === 1 && bounds.width < 860;

const bar = (page: Page, control: string) => page.locator(`.media-controls.pinned [data-control=${control}]`);
const windowButton = (page: Page, control: string) => page.locator(`.media-window-actions [data-control=${control}]`);
const title = (page: Page) => page.locator(".media-controls.pinned").textContent();

it("goes on playing above everything while people work, and ends where they want it", async () => {
  const { application, page } = await openFilms();
  const { control } = application;
  const press = () => control.pressShortcut("Control+Shift+Space");
  const trayLabels = async () => (await control.tray()).menu.map(({ label }) => label);
  await play(page);

  // The same page, so the sound has no gap.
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

  // Back into its manager, whose place the new one has taken.
  await windowButton(page, "detach").last().click();
  await application.window(({ bounds, id, opacity }) => id === player.id && bounds.width > 860 && opacity === 1);
  await expect.poll(async () => (await control.windows()).length).toBe(1);

  // The system's way to close a window stops the film, and only hides the overlay.
  await press();
  await application.window(isPlayer);
  await control.pressShortcut("MediaPlayPause");
  await expect.poll(trayLabels).toContain("Play");
  // Also the film before it, which left the page while it played, sounds no more.
  const isHeard = () =>
    application.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows().some(({ webContents }) => webContents.isCurrentlyAudible()),
    );
  await expect.poll(isHeard).toBe(false);
  await control.closeWindow(player.id);
  await application.window(({ bounds, id, visible }) => id === player.id && !visible && bounds.width > 860);
  await expect.poll(control.shortcuts).toEqual(["control+shift+space"]);

  // Nothing plays: the tray opens an empty player, whose place the real one takes.
  await control.chooseTrayEntry("Open Detached Player");
  const empty = await application.page(({ url, visible }) => visible && url.endsWith("empty-player.html"));
  await empty.locator("[data-control=next]:enabled").click();
  await application.window((window) => window.id === player.id && isPlayer(window));
  await expect.poll(async () => (await control.windows()).length).toBe(1);
  await expect.poll(trayLabels).toContain("Pause");
}, 120_000);

it.each(["win32", "darwin"] as const)(
  "gives the keyboard back to the program below, on %s",
  async (platform) => {
    const { application, page } = await openFilms(platform);
    const { control } = application;
    const [shortcut] = await control.shortcuts();
    const press = () => control.pressShortcut(shortcut!);
    const focused = async () => (await control.windows()).filter((window) => window.focused).map(({ id }) => id);
    const managerCame = () =>
      application.window(({ bounds, focused, opacity }) => focused && opacity === 1 && bounds.width > 860);
    const went = (id: number) => application.window((window) => window.id === id && !window.visible);

    const { id } = await application.window();
    await press();
    await went(id);
    expect(await focused()).toEqual([]);
    await press();
    await managerCame();

    await play(page);
    await press();
    await application.window(isPlayer);
    expect(await focused()).toEqual([]);

    // A manager beside the player
    await press();
    const manager = await managerCame();
    expect(manager.id).not.toBe(id);
    await press();
    await went(manager.id);
    expect(await focused()).toEqual([]);

    // Whoever turns from the manager to the player stays there.
    await press();
    await managerCame();
    await control.focusWindow(id);
    await went(manager.id);
    expect(await focused()).toEqual([id]);

    // The film fills the screen, from the manager: the keys are for it.
    await windowButton(page, "detach").last().click();
    await managerCame();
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
