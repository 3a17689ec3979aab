/** Tests who owns hidden players, and when they are closed. */
import { beforeEach, expect, it, vi } from "vitest";
import { ask, BrowserWindow } from "../../testing/electron.ts";

// Vitest hoists this above the imports, so shared-widgets.ts builds its hidden windows from the
// same fake BrowserWindow class that this test imports. That is why BrowserWindow.all also lists
// the players.
vi.mock("electron", () => import("../../testing/electron.ts"));

const { state } = await import("../../state.ts");
const { mediaOwner } = await import("../services.ts");
const { registerSharedWidgets } = await import("./shared-widgets.ts");

const FILM = { scope: "a", stackId: "7", provider: "youtube", id: "harbour_001" };

let manager: BrowserWindow;
let other: BrowserWindow;

async function openManager(): Promise<BrowserWindow> {
  const window = new BrowserWindow({});
  await window.loadURL("dovenix-desktop://app/");
  mediaOwner.attach(window.webContents as never);
  return window;
}

/** Makes a page open a player. Returns the player's token and window. */
async function open(window = manager): Promise<{ token: number; player: BrowserWindow }> {
  const { token } = (await ask("dovenix:createSharedWidget", window, [FILM, true])) as { token: number };
  // The player's window is built while the request is handled, so it is the newest one here. Its
  // load command is sent only on did-finish-load, which the next line therefore triggers by hand.
  const player = BrowserWindow.all.at(-1)!;
  player.webContents.emit("did-finish-load");
  return { token, player };
}

const commands = ({ webContents }: BrowserWindow) => webContents.send.mock.calls.map(([, command]) => command);
/**
 * A report is sent as channel name, token, report, hence index 2. Only what reaches the manager
 * counts, not the other window.
 */
const reports = () =>
  manager.webContents.send.mock.calls.filter(([name]) => name === "dovenix:onSharedWidgetState").map((call) => call[2]);

// The module's map of players outlives a test, but fresh managers own none of the earlier players.
beforeEach(async () => {
  registerSharedWidgets({});
  state.windowedWindow = manager = (await openManager()) as never;
  state.mainWindow = other = (await openManager()) as never;
});

it("opens players for managers, which can only control their own", async () => {
  await expect(ask("dovenix:createSharedWidget", manager, [{ ...FILM, provider: "figma" }, true])).rejects.toThrow(
    "Invalid shared widget request.",
  );
  const { player, token } = await open();
  // Dropped without an error, because widgetOf compares the player's owner with the asking page.
  await ask("dovenix:controlSharedWidget", other, [token, "play"]);
  await ask("dovenix:controlSharedWidget", manager, [token, "seek", 4]);
  // Another window is playing.
  mediaOwner.claim(other.webContents as never, "a");
  // Blocked by the claim above, so only the pause on the next line gets through.
  await ask("dovenix:controlSharedWidget", manager, [token, "play"]);
  await ask("dovenix:controlSharedWidget", manager, [token, "pause"]);
  const { id, provider } = FILM;
  expect(commands(player)).toEqual([
    { load: { provider, id, autoplay: true } },
    { action: "seek", value: 4 },
    { action: "pause" },
  ]);
  // Autoplay is requested here too, but it is decided when the page has loaded, and the other
  // window still holds the claim.
  expect(commands((await open()).player)).toEqual([{ load: { provider, id, autoplay: false } }]);
  // The media owner is shared by all tests; a claim left behind would block the system action in
  // the next one.
  mediaOwner.release(other.webContents as never);
});

it("accepts reports from the player's own page, and the system's media controls once it has them", async () => {
  const { player, token } = await open();
  await ask("dovenix:sharedWidgetStatus", player, [{ playing: true, secret: 1 }]);
  await ask("dovenix:sharedWidgetStatus", player, [{ playing: false }], { senderFrame: { parent: {}, url: "" } });
  await ask("dovenix:sharedWidgetStatus", other, [{ playing: false }]);
  // Dropped, since the player isn't retained yet; the same message passes after "retain".
  await ask("dovenix:sharedWidgetStatus", player, [{ systemAction: "next" }]);
  await ask("dovenix:controlSharedWidget", manager, [token, "retain"]);
  await ask("dovenix:sharedWidgetStatus", player, [{ systemAction: "next" }]);
  expect(reports()).toEqual([{ playing: true }, { systemAction: "next" }]);
});

it("closes a player when its page releases it or is reloaded, and when its own process has ended", async () => {
  const released = await open();
  await ask("dovenix:releaseSharedWidget", manager, [released.token]);
  // Releasing removes the token before the window is destroyed, so a "closed" event finds no
  // player and reports no failure.
  expect([released.player.isDestroyed(), reports()]).toEqual([true, []]);

  const crashed = await open();
  crashed.player.webContents.emit("render-process-gone");
  expect([crashed.player.isDestroyed(), reports()]).toEqual([
    true,
    [{ failed: true, failureReason: "provider-error" }],
  ]);

  const left = await open();
  const others = await open(other);
  // Ends each player owned by this page and leaves those of the other manager open.
  manager.webContents.emit("did-navigate");
  expect([left.player.isDestroyed(), others.player.isDestroyed()]).toEqual([true, false]);
});
