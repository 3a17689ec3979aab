/** Tests which page may play, what the tray and the media keys control, and the size of the small player. */
import { beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { BrowserWindow, globalShortcut } = await import("../testing/electron.ts");
const { compactBounds, readVideoShape, withMenuRoom } = await import("./compact-shape.ts");
const { createMediaOwner } = await import("./media-owner.ts");
const { createPinnedMediaKeys } = await import("./pinned-media-keys.ts");
const { createMediaTrayController } = await import("./tray-players.ts");

type Contents = import("electron").WebContents;
const openPage = () => {
  const { webContents } = new BrowserWindow({});
  return { page: webContents as unknown as Contents, fake: webContents };
};
type Opened = ReturnType<typeof openPage>;
/** Loads another document in the page. */
const reload = ({ fake }: Opened) => fake.emit("did-navigate");
const commands = ({ fake }: Opened) =>
  fake.send.mock.calls.filter(([name]) => name === "dovenix:onMediaToggle").map(([, command]) => command);

let first: Opened;
let second: Opened;
beforeEach(() => {
  first = openPage();
  second = openPage();
});

it("gives media to one page until it releases it or is reloaded", () => {
  const changed = vi.fn();
  const owner = createMediaOwner(changed);
  const source = { scope: "/a", stackId: "7" };
  for (const { page } of [first, second]) owner.attach(page);
  expect([owner.claim(first.page, "/a"), owner.claim(second.page, "/b")]).toEqual([true, false]);
  owner.setSource(second.page, { scope: "/b", stackId: "1" });
  owner.setSource(first.page, source);
  expect([owner.read(first.page), owner.read(second.page)]).toEqual([
    { blocked: false, source: null },
    { blocked: true, source },
  ]);
  expect(second.fake.send).toHaveBeenLastCalledWith("dovenix:onMediaPlayerBlocked", true, source);
  reload(first);
  expect(changed).toHaveBeenLastCalledWith(first.page);
  expect(owner.claim(second.page, "/b")).toBe(true);
});

it("shows a playing player in the tray before a paused one, and doesn't confuse the players of different pages", () => {
  const tray = createMediaTrayController(vi.fn(), () => true);
  for (const { page } of [first, second]) tray.attach(page);
  const record = (playing: boolean) => ({ sessionId: 1, playing, canToggle: true });
  tray.report(first.page, record(true));
  tray.report(second.page, record(false));
  const shown = tray.snapshot()!;
  tray.toggle(shown);
  expect([commands(first), commands(second)]).toEqual([[{ sessionId: 1, action: "pause" }], []]);
  tray.report(first.page, record(false));
  tray.toggle(shown);
  expect(commands(first)).toHaveLength(1);
  tray.report(second.page, { sessionId: "1", playing: true });
  reload(first);
  expect(tray.snapshot()).toBeUndefined();
});

it("registers the media keys while a player is pinned, and missing ones when they become free", () => {
  const keys = createPinnedMediaKeys(globalShortcut as never);
  keys.attach(first.page);
  globalShortcut.taken.add("MediaNextTrack");
  keys.set(first.page, 3, true, false);
  expect([...globalShortcut.registered.keys()]).toEqual(["MediaPreviousTrack"]);
  globalShortcut.taken.clear();
  keys.set(second.page, 3, true, true);
  keys.retryUnavailable();
  globalShortcut.registered.get("MediaPlayPause")?.();
  expect([commands(first), commands(second)]).toEqual([[], [{ sessionId: 3, action: "toggle", hardware: true }]]);
  keys.set(second.page, 3, false, true);
  expect([...globalShortcut.registered.keys()].sort()).toEqual(["MediaNextTrack", "MediaPreviousTrack"]);
  reload(first);
  expect(globalShortcut.registered.size).toBe(0);
});

const AREA = { x: 0, y: 0, width: 1920, height: 1040 };
const LEFT_AT = { x: 1500, y: 800, width: 400, height: 161 };

it.each([
  ["only the bar", LEFT_AT, undefined, { x: 1500, y: 800, width: 400, height: 161 }],
  ["a video with a ratio", LEFT_AT, { ratio: "16/9" }, { x: 1500, y: 588, width: 400, height: 373 }],
  [
    "a video that needs more room",
    LEFT_AT,
    { height: 200, minWidth: 476 },
    { x: 1420, y: 600, width: 500, height: 361 },
  ],
  ["a video with limits", LEFT_AT, { ratio: "1/1", maxHeight: 99.5, minHeight: 80 }, { y: 700, height: 261 }],
  ["a position outside of the screen", { ...LEFT_AT, x: 3000, y: -500 }, undefined, { x: 1520, y: 0 }],
])("calculates the size of the small player: %s", (_case, placement, layout, bounds) => {
  expect(compactBounds(placement, layout && readVideoShape(layout), AREA)).toMatchObject(bounds);
});

it("adds space for a menu above the bar, and ignores invalid numbers", () => {
  expect(withMenuRoom(LEFT_AT, 300, AREA)).toEqual({ bounds: { ...LEFT_AT, y: 569, height: 392 }, room: 231 });
  expect(withMenuRoom(LEFT_AT, 0, AREA)).toEqual({ bounds: LEFT_AT, room: 0 });
  for (const layout of [{ height: Number.NaN }, { maxWidth: 5000 }, { minHeight: "9" }, { ratio: "16/0" }, null]) {
    expect(readVideoShape(layout)).toBeUndefined();
  }
});
