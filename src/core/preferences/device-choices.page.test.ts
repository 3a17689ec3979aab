/*
 * Runs in a real page and checks how choices kept in the browser's storage behave, with working
 * storage and with storage that throws. Each test begins with empty storage, and mocks and stubbed
 * globals are undone afterwards. Variables inside the tested modules are not reset, however: the
 * chosen motion and the media query stay in memory from one test to the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { stickyStacks } from "../../lists/sticky-stacks.ts";
import { createStorageArea, localStorageArea, syncStorageArea } from "../storage/storage-areas.ts";
import * as display from "./display-preferences.ts";

beforeEach(() => localStorage.clear());
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Makes every access to a storage throw. */
function breakStorage(error: unknown): void {
  // The expected warnings stay out of the test output, and the mock lets a test count them.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  for (const operation of ["getItem", "setItem", "removeItem"] as const) {
    // The methods are inherited from the prototype, so replacing them there breaks the storage for
    // all callers. The given value is thrown as it is, which lets a test find it again as `cause`.
    vi.spyOn(Storage.prototype, operation).mockImplementation(() => {
      throw error;
    });
  }
}

describe("storage areas", () => {
  it("keep each text in one place, and have written it when the call returns", async () => {
    // Not awaited on purpose: the text must be in the storage before the promise settles.
    void localStorageArea.set("a", "1");
    expect(localStorage.getItem("a")).toBe("1");
    expect(await syncStorageArea.get("a")).toBe("1");
    await syncStorageArea.remove("a");
    expect(await localStorageArea.get("a")).toBeNull();
  });

  // Only the first two exceptions are passed on by name. Others, even a thrown text, count as
  // "unexpected" and "unknown", and only `cause` tells what they were.
  it.each([
    [new DOMException("", "QuotaExceededError"), { reason: "quota", exception: "QuotaExceededError" }],
    [new DOMException("", "SecurityError"), { reason: "denied", exception: "SecurityError" }],
    [new DOMException("", "DataError"), { reason: "unexpected", exception: "unknown" }],
    ["a text", { reason: "unexpected", exception: "unknown" }],
  ])("give the reason of a failure: %s", async (cause, failure) => {
    breakStorage(cause);
    await expect(localStorageArea.set("a", "1")).rejects.toMatchObject({
      name: "StorageAreaError",
      cause,
      storageFailure: { backend: "localStorage", operation: "set", ...failure },
    });
  });

  it("report a failed write that isn't awaited, even without any storage", async () => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    const reportError = vi.fn();
    const getStorage = () => {
      // Browsers can refuse the storage object itself, before any method is called. This too must
      // arrive as a rejection, since a synchronous throw would bypass the `catch` below.
      throw new DOMException("", "SecurityError");
    };
    const area = createStorageArea({ backend: "localStorage", getStorage, reportError });
    await area.remove("a").catch(area.handleError);
    const error = expect.objectContaining({ storageFailure: expect.objectContaining({ operation: "remove" }) });
    expect(reportError.mock.calls).toEqual([[{ kind: "storage_error", error }]]);
    expect(log).toHaveBeenCalledWith("Storage operation failed.", error);
  });
});

describe("sticky lists", () => {
  const PREFIX = "dovenix_public_sticky_stacks_";
  // The collection's own setting is 0, yet the lists are expected to be sticky at first: for the
  // public layout, only the visitor's choice counts.
  const collection = { layout: "public", settings: { ui: { sticky_toggle: 0 } } } as never;
  const account = (sticky_toggle?: unknown) => ({ layout: "user", settings: { ui: { sticky_toggle } } }) as never;

  it("are an account setting", () => {
    expect([1, "1", 0, "0", undefined].map((value) => stickyStacks.enabled(account(value)))).toEqual([
      true,
      true,
      false,
      false,
      false,
    ]);
  });

  it("are chosen per public collection", () => {
    const address = location.href;
    // The key ignores capital letters and slashes at the end, so "/W/Abc//" becomes "/w/abc".
    history.replaceState({}, "", "/W/Abc//");
    expect(stickyStacks.enabled(collection)).toBe(true);
    stickyStacks.setPublic(0);
    expect(stickyStacks.enabled(collection)).toBe(false);
    expect(localStorage.getItem(`${PREFIX}/w/abc`)).toBe("0");

    // A different path has no choice yet, so the default applies again, although "/w/abc" is
    // turned off.
    history.replaceState({}, "", "/");
    breakStorage(new Error("closed"));
    expect(stickyStacks.enabled(collection)).toBe(true);
    stickyStacks.setPublic(false);
    expect(stickyStacks.enabled(collection)).toBe(false);
    // Three calls give only two warnings. As nothing could be written, the final `false` comes
    // from memory.
    expect(console.warn).toHaveBeenCalledTimes(2);
    history.replaceState({}, "", address);
  });
});

describe("display preferences", () => {
  it("distinguish an explicit choice from no choice", () => {
    expect(display.readBrightness()).toBeNull();
    // "dark" isn't a stored value of its own: it is normalized to "" and stored as "default". That
    // is why the next line reads "" and not null, which would mean that nothing was chosen.
    expect(["dim", "dark"].map(display.writeBrightness)).toEqual(["dim", ""]);
    expect(display.readBrightness()).toBe("");
    // Numbers are parsed up to the first character that doesn't fit: "02" gives 2 and "1.9" gives
    // 1. "3" is out of range and "abc" isn't a number, so both give 0.
    const stored = ["02", "1.9", "3", "abc"].map((text) => {
      localStorage.setItem("dovenix_motion", text);
      return display.readMotionPreference();
    });
    expect(stored).toEqual([2, 1, 0, 0]);
    display.writeMotionPreference(0);
    expect(localStorage.getItem("dovenix_motion")).toBeNull();
    breakStorage(new Error("closed"));
    // Writing returns the normalized value even if storing fails, so a caller can go on using it.
    // Reading then finds no choice.
    expect([display.writeMotionPreference("2"), display.readMotionPreference()]).toEqual([2, 0]);
    expect([display.writeBrightness("light"), display.readBrightness()]).toEqual(["light", null]);
  });

  it("map the positions of the settings slider", () => {
    // Position 5 doesn't exist and gives 0, like the system. In the other direction, the unknown
    // preference 7 becomes 0 first, which is at position 2.
    expect([0, 1, 2, 5].map(display.motionPreferenceForSlider)).toEqual([2, 1, 0, 0]);
    expect([2, 1, 0, 7].map(display.sliderForMotionPreference)).toEqual([0, 1, 2, 2]);
  });

  it("follow the system until the user chooses, and announce every change", () => {
    const system = Object.assign(new EventTarget(), { matches: false });
    // Must come before the first call of `applyMotionPreference`, which asks for the media query
    // once and keeps it together with its listener.
    vi.stubGlobal("matchMedia", () => system);
    const changed = vi.fn();
    window.addEventListener("dovenix-motion-change", changed);
    const systemTurns = (matches: boolean) => {
      // Set before the event, because the listener reads `matches` from the query and not from the
      // event.
      system.matches = matches;
      system.dispatchEvent(new Event("change"));
      return document.body.className;
    };
    // "follow" isn't a number, so it becomes 0, like the system.
    display.applyMotionPreference("follow");
    expect(document.body.className).toBe("motionPreferenceSystem");
    expect(systemTurns(true)).toBe("motionPreferenceSystem reducedMotion");
    display.applyMotionPreference(2);
    expect(systemTurns(false)).toBe("motionPreferenceOn");
    expect(systemTurns(true)).toBe("motionPreferenceOn");
    display.applyMotionPreference(1);
    display.applyMotionPreference(1);
    expect(document.body.className).toBe("motionPreferenceOff reducedMotion");
    // One event each for "follow", the system's first change and the choice of 2, then two for
    // choosing 1 twice. The system's later changes are ignored while 2 is chosen.
    expect(changed).toHaveBeenCalledTimes(5);
    window.removeEventListener("dovenix-motion-change", changed);
    document.body.removeAttribute("class");
  });
});
