import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "../../../core/styles/base.css";
import { installPagePlugins } from "../../../core/page-plugins/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { MediaControlsActions, MediaControlsState } from "../../types/index.ts";
import { createMediaControls, type MediaControls } from "./controls-bar.ts";
import { playingVideo } from "./controls-fixture.ts";

installPagePlugins();

const strip = makeElement("div", "media-controls media-window-actions");
let controls: MediaControls;
let state: MediaControlsState;
const actions = Object.fromEntries(
  [
    ...["previous", "play", "next", "closeControls", "closeWindow", "pin", "video", "location", "detach", "fullscreen"],
    ...["frameIcon", "brightness", "deleteTrack", "seek", "playbackMode", "providers", "loop", "searchOption"],
    ...["pinFolder", "chooseTag", "searchTag", "toggleTag", "openManager", "drag", "resetDrag", "error"],
  ].map((name) => [name, vi.fn()]),
) as unknown as { [Name in keyof MediaControlsActions]-?: ReturnType<typeof vi.fn> };

const show = (changes: Partial<MediaControlsState>) => {
  state = { ...state, ...changes };
  controls.update(state);
};
const control = (name: string) => document.querySelector<HTMLButtonElement>(`[data-control="${name}"]`)!;
const namesIn = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(`${selector} .media-control`)]
    .filter((button) => button.checkVisibility())
    .map((button) => button.dataset["control"]);
const focused = () => (document.activeElement as HTMLElement).dataset["control"];
const calls = (name: keyof MediaControlsActions) => (actions[name] as ReturnType<typeof vi.fn>).mock.calls;

beforeEach(async () => {
  await page.viewport(1000, 700);
  document.body.className = "reducedMotion";
  const choices = [{ value: "directVideo", label: "Video files" }];
  controls = createMediaControls(
    { ...actions, providerChoices: () => choices } as unknown as MediaControlsActions,
    strip,
  );
  document.body.replaceChildren(strip);
  state = playingVideo;
  show({});
  controls.attach(document.body, { animate: false });
});
afterEach(() => {
  controls.destroy();
  vi.clearAllMocks();
});

it("moves buttons that don't fit into a menu, and back", async () => {
  show({ frameIcon: true, brightness: 0, brightnessMode: "window" });
  expect(control("more").checkVisibility()).toBe(false);
  await page.viewport(440, 700);
  await expect.poll(() => control("more").checkVisibility()).toBe(true);
  control("more").click();
  expect(namesIn(".media-overflow-menu")).toEqual(["deleteTrack", "frameIcon"]);
  expect(focused()).toBe("deleteTrack");

  // A button that is being pressed isn't moved, even if the player reports its state again.
  const pressed = control("frameIcon");
  const moved = new MutationObserver(() => {});
  moved.observe(pressed.parentElement!, { childList: true });
  show({ playing: false });
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect(moved.takeRecords()).toEqual([]);
  await userEvent.keyboard("{Escape}");
  expect(focused()).toBe("more");

  await page.viewport(1000, 700);
  show({ frameIcon: false });
  await expect.poll(() => control("more").checkVisibility()).toBe(false);
  expect(namesIn(".media-controls.pinned").slice(3)).toContain("deleteTrack");
});

it("places the window's buttons where the system has them", () => {
  const places = () => [namesIn(".media-credit-actions"), namesIn(".media-window-actions")];
  const movable = ["detach", "video", "fullscreen"];
  expect(places()).toEqual([["closeWindow", ...movable], []]);
  show({ floating: true, brightness: 0, brightnessMode: "pip" });
  expect(places()).toEqual([
    ["closeWindow", ...movable],
    ["closePip", "brightness"],
  ]);
  show({ floating: false, compact: true, brightness: null, brightnessMode: null });
  expect(places()).toEqual([[], ["closeWindow", ...movable]]);
  control("closeWindow").click();
  expect([calls("closeWindow").length, calls("closeControls").length]).toEqual([1, 0]);

  for (const gone of ["closeWindow", "options"]) {
    show({ compact: false, pinned: true });
    control(gone).focus();
    show({ pinned: false });
    expect(places()).toEqual([[], []]);
    // The button is gone, so the focus moves to another one.
    expect([focused(), control("video").parentElement]).toEqual(["video", controls.element]);
  }
  // The button keeps the focus when it returns to its place at the end of the pinned bar.
  show({ pinned: true });
  expect([focused(), places()[0]]).toEqual(["video", ["closeWindow", ...movable]]);
});

it("starts the track with a double click, instead of stopping it again", async () => {
  await userEvent.dblClick(control("play"));
  expect(calls("play")).toHaveLength(1);
});

it("says that the user has to press play in the player itself, and shows its status", async () => {
  show({ playing: false, blocked: true });
  const note = () => document.querySelector('[role="note"]:not(.media-menu-closing)')?.textContent;
  expect(note()).toContain("press play in the player itself");
  await userEvent.keyboard("{Escape}");
  expect(note()).toBeUndefined();
  control("play").click();
  expect([note() !== undefined, calls("play").length]).toEqual([true, 0]);
  show({ playing: true });
  expect([note(), control("play").ariaLabel]).toEqual([undefined, "Pause"]);

  actions.next.mockRejectedValueOnce("No network");
  control("next").click();
  await expect.poll(() => calls("error")).toEqual([["No network"]]);
  show({ changing: "next" });
  expect(["previous", "play", "next"].map((name) => control(name).ariaBusy)).toEqual(["false", "false", "true"]);
});

it("deletes only the track that its question names", async () => {
  const question = () => document.querySelector("dialog");
  control("deleteTrack").click();
  show({ deletableTrack: { id: "13", url: "https://films.example.org/ferry", title: "" } });
  expect(question()).toBeNull();
  control("deleteTrack").click();
  expect(question()!.textContent).toContain("https://films.example.org/ferry");
  await userEvent.keyboard("{Escape}");
  expect([question(), focused(), calls("deleteTrack").length]).toEqual([null, "deleteTrack", 0]);
  control("deleteTrack").click();
  question()!.querySelector<HTMLElement>(".danger")!.click();
  expect(calls("deleteTrack")).toEqual([[state.deletableTrack]]);
});

it("shows the author of the track, and only links to web pages", () => {
  const links = () =>
    [...document.querySelectorAll<HTMLAnchorElement>(".media-credit-link:not([hidden])")].map(({ href }) => href);
  const attribution = playingVideo.attribution!;
  expect(links()).toEqual([attribution.url, attribution.creatorUrl, attribution.url]);
  show({ attribution: { ...attribution, url: "javascript:alert(1)", creatorUrl: "https://anna:secret@example.org/" } });
  expect(links()).toEqual(["", "", ""]);
  // A file has no page, so its title opens its folder.
  show({ provider: "directVideo", attribution: null, compact: true });
  document.querySelector<HTMLElement>(".media-credit-title")!.click();
  expect([links(), calls("location").length]).toEqual([["", ""], 1]);
});

it("distinguishes clicking the link to the bookmarks from dragging the window", () => {
  show({ compact: true });
  const brand = document.querySelector<HTMLElement>(".media-brand")!;
  const row = brand.parentElement!;
  row.setPointerCapture = () => {};
  const send = (target: Element, type: string, screenX: number, pointerId = 1) =>
    target.dispatchEvent(new PointerEvent(type, { bubbles: true, button: 0, pointerId, screenX }));
  for (const way of [3, 4]) {
    send(brand, "pointerdown", 0);
    send(brand, "pointerdown", 0, 2);
    send(brand, "pointerup", 0, 2);
    send(brand, "pointerup", way);
  }
  expect(calls("drag").map(([phase]) => phase)).toEqual(["start", "end", "start", "end"]);
  expect(calls("openManager").length).toBe(1);
  send(document.querySelector(".media-credit-title")!, "pointerdown", 0);
  expect(calls("drag").length).toBe(4);
});

it("tags the track with a click, and offers other tags with a long press", async () => {
  const tag = control("tag");
  const menu = () => document.querySelector(".media-tag-menu:not([inert])");
  tag.click();
  expect(calls("toggleTag").length).toBe(1);
  tag.dispatchEvent(new PointerEvent("pointerdown", { button: 0 }));
  await expect.poll(menu).not.toBeNull();
  tag.dispatchEvent(new PointerEvent("pointerup"));
  tag.dispatchEvent(new MouseEvent("click", { detail: 1 }));
  expect([menu() !== null, calls("toggleTag").length]).toEqual([true, 1]);
  await userEvent.keyboard("{ArrowLeft}");
  expect(document.activeElement!.ariaLabel).toBe("Search bookmarks tagged ❤️");
  await userEvent.keyboard("{ArrowRight}{ArrowRight}{Enter}");
  expect([menu(), calls("chooseTag"), focused()]).toEqual([null, [["star"]], "tag"]);
});

it("selects the play order with the keyboard alone", async () => {
  const line = () => document.activeElement!.textContent;
  control("continuous").focus();
  await userEvent.keyboard("{Enter}");
  expect(line()).toBe("This folder");
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(calls("playbackMode")).toEqual([["folders"]]);
  show({ playbackMode: "recursive" });
  await userEvent.keyboard("{ArrowRight}{Enter}");
  expect([line(), calls("playbackMode").at(-1)]).toEqual(["Shuffle", ["shuffle"]]);

  await userEvent.keyboard("{End}{Enter}");
  expect(document.activeElement!.ariaLabel).toBe("Find player");
  await userEvent.keyboard("vid{ArrowDown}{Enter}");
  expect(calls("providers")).toEqual([[["none"]]]);
  // With a single track, there are no providers to choose from.
  show({ playbackMode: "off" });
  expect(document.querySelector(".media-provider-menu:not([inert])")).toBeNull();
  await userEvent.keyboard("{Escape}");
  expect([focused(), control("continuous").ariaExpanded]).toEqual(["continuous", "false"]);
});

it("explains once how to allow media keys on a Mac, after the player has been pinned", async () => {
  const openMediaKeySettings = vi.fn(async () => {});
  const takeMediaKeyTip = vi.fn(async () => "Dovenix").mockResolvedValueOnce("Dovenix & $1");
  Object.assign(window, { dovenixDesktop: { openMediaKeySettings, takeMediaKeyTip } });
  try {
    actions.pin.mockImplementationOnce(() => show({ pinned: false }));
    control("options").click();
    await expect.poll(() => state.pinned).toBe(false);
    show({ pinned: true });
    expect(takeMediaKeyTip).not.toHaveBeenCalled();

    control("options").click();
    const dialog = () => document.querySelector('[role="dialog"][aria-modal="true"]');
    await expect.poll(() => dialog()?.textContent).toContain("To let Dovenix & $1 respond to the media keys");
    [...dialog()!.querySelectorAll("button")].find(({ textContent }) => textContent === "Open settings")!.click();
    expect([dialog(), focused(), openMediaKeySettings.mock.calls.length]).toEqual([null, "next", 1]);
  } finally {
    delete globalThis.dovenixDesktop;
  }
});
