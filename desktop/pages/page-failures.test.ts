import { afterEach, beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { BrowserWindow } = await import("../testing/electron.ts");
const { watchPageFailures } = await import("./page-failures.ts");

let log: ReturnType<typeof vi.spyOn>;
let window: InstanceType<typeof BrowserWindow>;
let page: typeof window.webContents;

beforeEach(async () => {
  vi.useFakeTimers();
  log = vi.spyOn(console, "error").mockImplementation(() => {});
  window = new BrowserWindow({});
  await window.loadURL("dovenix-desktop://app/accounts?token=secret");
  watchPageFailures(window as never);
  page = window.webContents;
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it("reloads a crashed page, unless it crashes again soon", () => {
  const reloads = [0, 5_000, 60_000].map((after) => {
    vi.advanceTimersByTime(after);
    page.emit("render-process-gone", {}, { reason: "crashed", exitCode: 1 });
    vi.advanceTimersByTime(1);
    return page.reload.mock.calls.length;
  });
  expect(reloads).toEqual([1, 1, 2]);
  page.emit("render-process-gone", {}, { reason: "clean-exit", exitCode: 0 });
  expect(log.mock.calls).toHaveLength(3);
  expect(log.mock.calls[0]).toEqual([expect.stringMatching(/^The process of \S+\/accounts is gone: crashed/)]);
});

it("reloads a page that has crashed twice when its window is shown again, but not a working one", () => {
  for (const _crash of [1, 2]) {
    page.emit("render-process-gone", {}, { reason: "crashed", exitCode: 1 });
    vi.advanceTimersByTime(1);
  }
  const reloads = [1, 2].map(() => {
    window.show();
    return page.reload.mock.calls.length;
  });
  expect(reloads).toEqual([2, 2]);
});

it("reports a page that can't be loaded, unless another load has replaced it", () => {
  const fail = (code: number, isMainFrame: boolean) =>
    page.emit("did-fail-load", {}, code, "ERR", "dovenix-desktop://app/a?b=1", isMainFrame);
  fail(-3, true);
  fail(-2, false);
  expect(log).not.toHaveBeenCalled();
  fail(-2, true);
  expect(log).toHaveBeenCalledExactlyOnceWith("Could not load dovenix-desktop://app/a: ERR.");
});
