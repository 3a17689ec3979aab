import { beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));
vi.mock("../overlay/index.ts", () => ({ showMessageBox: vi.fn() }));
vi.mock("../hotkey/index.ts", () => ({ registerStoredHotkey: vi.fn() }));

const { app, BrowserWindow } = (await import("electron")) as unknown as typeof import("../testing/electron.ts");
const { showMessageBox } = await import("../overlay/index.ts");
const { state } = await import("../state.ts");
const { completeSaves, watchUnsavedEdits } = await import("./unsaved-edits.ts");

type Window = Parameters<typeof watchUnsavedEdits>[0];

/** Counts how often the window was told to close */
const closes = vi.fn();

/** Returns a window whose page doesn't let it close until it `isSaved`. */
function openWindow() {
  const window = new BrowserWindow({});
  const page = { isSaved: false };
  window.close = () => {
    closes();
    const event = { defaultPrevented: false };
    window.emit("close", event);
    if (page.isSaved) return;
    let leaves = false;
    window.webContents.emit("will-prevent-unload", { preventDefault: () => (leaves = true) });
    if (leaves) page.isSaved = true;
  };
  watchUnsavedEdits(window as unknown as Window);
  return { page, window, completeSaves: () => completeSaves(window as unknown as Window) };
}

beforeEach(() => {
  vi.useFakeTimers();
  closes.mockClear();
  vi.mocked(showMessageBox).mockReset();
});

it("closes a window as soon as its page has saved, without asking", async () => {
  const { completeSaves, page, window } = openWindow();
  window.close();
  await vi.advanceTimersByTimeAsync(1000);
  expect(closes).toHaveBeenCalledOnce();
  page.isSaved = true;
  completeSaves();
  await vi.advanceTimersByTimeAsync(1000);
  expect(closes).toHaveBeenCalledTimes(2);
  expect(showMessageBox).not.toHaveBeenCalled();
});

it.each([
  ["the page can't save", (window: ReturnType<typeof openWindow>) => window.completeSaves()],
  ["the page doesn't respond", () => {}],
  ["the user tries to close it again", ({ window }: ReturnType<typeof openWindow>) => window.close()],
])("asks once if %s, and then closes the page with its unsaved changes", async (_case, happen) => {
  vi.mocked(showMessageBox).mockResolvedValue({ response: 1, checkboxChecked: false });
  const opened = openWindow();
  opened.window.close();
  happen(opened);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(showMessageBox).toHaveBeenCalledOnce();
  expect(opened.page.isSaved).toBe(true);
});

it("continues to run if the user stays, even if they have quit again in the meantime", async () => {
  const windows = [openWindow(), openWindow()];
  const quit = () => {
    state.isQuitting = true;
    for (const { window } of windows) window.close();
  };
  app.quit.mockReset().mockImplementation(quit);
  let answer = (_answer: Awaited<ReturnType<typeof showMessageBox>>) => {};
  vi.mocked(showMessageBox).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  quit();
  // The page of the second window doesn't respond.
  windows[0]!.completeSaves();
  await vi.advanceTimersByTimeAsync(1000);
  quit();
  windows[0]!.completeSaves();
  await vi.advanceTimersByTimeAsync(1000);
  expect(state.isQuitting).toBe(false);
  answer({ response: 0, checkboxChecked: false });
  app.quit.mockClear();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([showMessageBox, app.quit].map((called) => vi.mocked(called).mock.calls.length)).toEqual([1, 0]);
  expect(state.isQuitting).toBe(false);
});
