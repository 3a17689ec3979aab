/*
 * Drives a real `SettingsScreen` in a browser with invented features, and checks what a user would
 * notice: focus, listed entries, classes of the body, positions and the scrollbar. The helpers
 * `page` and `row` create parts that fit together by default, and `open` builds and opens a screen
 * from them. It keeps the instance in the shared variable `screen`, which the tests then operate
 * and `afterEach` takes down. The built-in pages are replaced by nothing, so only the parts a test
 * passes in can appear.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installBookmarks } from "../../bookmarks/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { addButtonRow, type SettingsPage, type SettingsPageName, type SettingsRow } from "../../core/ui/index.ts";
import type { Feature } from "../../server/state/index.ts";
import { SettingsScreen } from "./settings-screen.ts";

// The screen's own pages have separate tests.
vi.mock("../pages/index.ts", () => ({ builtInParts: {} }));

let screen: SettingsScreen;
const { body } = document;
const focused = () => document.activeElement?.id;
const press = (keys: string) => userEvent.keyboard(keys);
const button = (id: string) => document.getElementById(id)!;
const entries = () =>
  [...document.querySelectorAll<HTMLElement>("#setttingsIcons > :not([hidden])")].map(({ id }) => id);

/**
 * Without `mount`, such a page counts as empty until a shown row names it, so its entry stays
 * hidden. Its only group has the name that `row` uses by default.
 */
function page(name: SettingsPageName, place: number, more: Partial<SettingsPage> = {}): SettingsPage {
  return { name, place, label: name, icon: "M5 12h14", isShown: () => true, groups: [{ name: "all" }], ...more };
}

/**
 * The row appears only if a page of that name exists, whichever feature brings it. Its label is
 * also the text by which tests recognize it.
 */
function row(page: SettingsPageName, place: number, label: string, more: Partial<SettingsRow> = {}): SettingsRow {
  const mount = (holder: HTMLElement) => void addButtonRow(holder, { name: label }, { label });
  return { page, group: "all", place, isShown: () => true, mount, ...more };
}

/**
 * Loading has to finish first, because opening does nothing while there is no panel.
 */
async function open(...features: Pick<Feature, "settings">[]): Promise<void> {
  screen = new SettingsScreen(features.map((feature, index) => ({ name: `feature ${index}`, ...feature })));
  await screen.load();
  screen.open(false);
}

beforeEach(() => {
  installPagePlugins();
  installBookmarks();
  // This is the button that gets the focus back when the panel closes.
  body.innerHTML = '<button id="settings">Settings</button>';
});
afterEach(() => {
  // Closing comes first, because it still looks up elements in the panel, which unloading removes.
  // Both calls do no harm if a test has already made them.
  screen.close();
  screen.unload();
});

it("can be used with the keyboard alone, and remembers where the focus was", async () => {
  await open({
    settings: async () => ({
      pages: [page("account", 20), page("publicOptions", 43)],
      rows: [row("publicOptions", 1, "a")],
    }),
  });
  // The other page has no content.
  expect([entries(), focused()]).toEqual([["settingsPublicOptions"], "settingClose"]);
  button("settingsPublicOptions").focus();
  await press("{Enter}");
  // The id of the entry keeps the inner capital of "publicOptions", but the class of the body and
  // the id of the page have only the first letter in upper case: "settingsPublicoptions".
  expect([focused(), body.className]).toEqual(["settingsBack", "settings settingsOpen settingsPublicoptions"]);
  expect(document.querySelector(".page.active")!.id).toBe("settingsPublicoptionsPage");
  // The focus is on the back button now, so the same key leads back to the entry.
  await press("{Enter}");
  expect([focused(), body.className]).toEqual(["settingsPublicOptions", "settings"]);
  button("settingClose").focus();
  await press("{Enter}");
  expect([focused(), body.className, screen.boolIsOpen]).toEqual(["settings", "", false]);
});

it("combines the parts of all features, and continues without those that fail", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const visited = vi.fn();
  // The listener is added while the page is being mounted, and the event follows after mounting,
  // so the first visit counts too. As the page is mounted once, each visit calls `visited` once.
  const mount = vi.fn((holder: HTMLElement) => holder.addEventListener("activated", visited));
  const fails = () => Promise.reject(new Error("Not today."));
  await open(
    { settings: async () => ({ rows: [row("config", 20, "second"), row("config", 15, "broken", { mount: fails })] }) },
    { settings: fails },
    { settings: async () => ({ pages: [page("config", 30, { mount })], rows: [row("config", 10, "first")] }) },
    {
      // The first page is listed without any rows because it has a `mount` of its own. The second
      // one is never shown.
      settings: async () => ({
        pages: [page("account", 20, { mount() {} }), page("ways", 51, { isShown: () => false })],
      }),
    },
    {},
  );
  expect(entries()).toEqual(["settingsAccount", "settingsConfigure"]);
  for (let visit = 0; visit < 2; visit++) {
    await userEvent.click(button("settingsConfigure"));
    // The event comes after all parts have been mounted or have failed, so the broken row is ready
    // for another try before the page is left.
    await vi.waitFor(() => expect(visited).toHaveBeenCalledTimes(visit + 1));
    await userEvent.click(button("settingsBack"));
  }
  const names = [...button("settingsConfigPage").querySelectorAll(".settingsName")].map(
    ({ textContent }) => textContent,
  );
  // Broken parts are tried again at each visit.
  expect([names, mount.mock.calls.length, error.mock.calls.length]).toEqual([["first", "second"], 1, 3]);
  error.mockRestore();
});

it("adds missing parts the next time it opens", async () => {
  const error = vi.spyOn(console, "error").mockReturnValue();
  const settings = vi.fn(async () => ({ pages: [page("config", 30)], rows: [row("config", 1, "a")] }));
  // Only the first call fails. Later ones use the implementation above.
  await open({ settings: settings.mockRejectedValueOnce(new Error("No network")) });
  error.mockRestore();
  const { container } = screen;
  // The open screen isn't replaced.
  expect(await screen.load()).toBe(container);
  screen.close();
  // Closed and incomplete, the panel is built anew. The load after that finds it whole and returns
  // the same element.
  const whole = await screen.load();
  expect([entries(), whole === container, await screen.load()]).toEqual([["settingsConfigure"], false, whole]);
});

it("stays on a page that has to finish something", async () => {
  let isDone = false;
  const mayLeave = async () => isDone;
  await open({
    settings: async () => ({
      pages: [page("import", 22), page("config", 30)],
      rows: [row("import", 1, "a", { mayLeave }), row("config", 1, "b")],
    }),
  });
  // The row is marked as mounted before this resolves, so its `mayLeave` already counts in the
  // loop below.
  await screen.openPage("import");
  for (const leave of [() => button("settingsBack").click(), () => screen.leave(), () => screen.openPage("config")]) {
    await leave();
    expect(body.className).toBe("settings settingsOpen settingsImport");
  }
  isDone = true;
  await screen.openPage("config");
  expect(body.className).toBe("settings settingsOpen settingsConfig");
});

it("shows the list whenever it opens, however quickly, and leaves nothing behind", async () => {
  await open({ settings: async () => ({ pages: [page("config", 30)], rows: [row("config", 1, "a")] }) });
  // While a page is open, entries ignore clicks, so a double click opens the page just once.
  await userEvent.dblClick(button("settingsConfigure"));
  expect(body.className).toBe("settings settingsOpen settingsConfig");
  screen.close();
  screen.open();
  // Distances from the right edge of the window: -400 means that the list starts 400 pixels inside
  // it, and 0 that the page lies just outside. Waiting is necessary because reopening finishes the
  // transitions inside the panel, but not that of the panel itself.
  const places = () =>
    ["settingsContent", "settingsConfigPage"].map((id) =>
      Math.round(button(id).getBoundingClientRect().left - innerWidth),
    );
  await vi.waitFor(() => expect(places()).toEqual([-400, 0]));
  screen.close();
  screen.unload();
  expect([body.className, document.querySelector("#settingsSlider")]).toEqual(["", null]);
  // Another account was opened while it was being built.
  expect(await screen.load({ isCurrent: () => false })).toBeNull();
  expect(document.querySelector("#settingsSlider")).toBeNull();
});

it("has a single scrollbar, which follows the element that scrolls", async () => {
  const mount = (holder: HTMLElement) => void Object.assign(holder.style, { display: "block", height: "9000px" });
  await open({ settings: async () => ({ pages: [page("log", 60, { mount })] }) });
  const track = document.querySelector<HTMLElement>(".settings-scrollbar")!;
  const thumb = track.firstElementChild!;
  const isAtEnd = () => Math.abs(thumb.getBoundingClientRect().bottom - track.getBoundingClientRect().bottom) < 2;
  await vi.waitFor(() => expect(track.classList).toContain("is-hidden"));
  await screen.openPage("log");
  await vi.waitFor(() => expect([track.classList.contains("is-hidden"), isAtEnd()]).toEqual([false, false]));
  // This is more than the page can scroll, so the browser stops at the end.
  button("settingsLogPage").scrollTop = 9000;
  await vi.waitFor(() => expect(isAtEnd()).toBe(true));
});
