/** Tests which messages about hidden players are accepted, and which input is passed to Electron. */
import { expect, it, vi } from "vitest";
import { platformInput } from "./platform-input.ts";
import { readCommand, readIdentity, readStatus } from "./read-messages.ts";

vi.mock("electron", () => import("../../testing/electron.ts"));

const FILM = { scope: "[]", stackId: "7", provider: "youtube", id: "harbour_001" };

it("only opens players of known providers and videos with a web address", () => {
  // The unknown member is left out, because the identity is rebuilt from the checked values
  // instead of being passed through.
  expect(readIdentity({ ...FILM, more: 1 })).toEqual(FILM);
  expect(readIdentity({ ...FILM, provider: "directVideo", id: "https://films.example/a.mp4" })).toBeDefined();
  // Each object spoils one member of a valid request. "__proto__" matches nothing because
  // providers are compared with a list of words, not looked up as keys of an object.
  const wrong = [
    null,
    { ...FILM, stackId: "7;" },
    { ...FILM, provider: "instagram" },
    { ...FILM, provider: "__proto__" },
    { ...FILM, id: "" },
    { ...FILM, provider: "hlsVideo", id: "file:///etc/passwd" },
  ];
  for (const identity of wrong) expect(readIdentity(identity), JSON.stringify(identity)).toBeUndefined();
});

it("passes on commands that a player supports", () => {
  expect(readCommand("seek", 12.5)).toEqual({ action: "seek", value: 12.5 });
  expect(readCommand("pause", undefined)).toEqual({ action: "pause" });
  // The limit itself, 10,000,000 seconds, would still be accepted; the string fails because
  // numbers aren't converted.
  for (const value of [-1, Number.NaN, 10_000_001, "3"]) expect(readCommand("seek", value)).toBeUndefined();
  expect(readCommand("load", "x")).toBeUndefined();
});

it("ignores unknown and invalid members of a report", () => {
  const report = {
    playing: "yes",
    position: -1,
    ready: true,
    capabilities: ["seek", "format", "play"],
    attribution: 5,
  };
  // Capabilities come out in the order of WIDGET_CAPABILITIES, not as sent, and "format" drops
  // out. An attribution of 5 is neither a record nor null, so it is omitted.
  expect(readStatus(report)).toEqual({ ready: true, capabilities: ["play", "seek"] });
  expect(readStatus({ failed: true, failureReason: "tired" })).toEqual({
    failed: true,
    failureReason: "provider-error",
  });
  // A report about the system's controls contains nothing else.
  expect(readStatus({ systemAction: "next", playing: true })).toEqual({ systemAction: "next" });
  // An unknown system action voids the whole report, including its valid "playing".
  expect(readStatus({ systemAction: "quit", playing: true })).toBeUndefined();
});

it("converts clicks, wheels and keys to input within the player", () => {
  const size = { width: 320, height: 180 };
  // The position is clamped to the last pixel: 900 becomes 320 - 1 = 319, and -4 becomes 0.
  expect(platformInput({ type: "mouseDown", x: 900, y: -4, button: 0, clickCount: 2 }, size)).toEqual([
    { type: "mouseDown", x: 319, y: 0, button: "left", clickCount: 2 },
  ]);
  // The bits of "buttons" run left, right, middle: 2 is 1 << 1, the right button. In "button", by
  // contrast, 2 means right and 1 means middle.
  expect(platformInput({ type: "mouseMove", x: 5, y: 5, buttons: 2 }, size)[0]?.modifiers).toEqual(["rightbuttondown"]);
  // Only deltaY is matched, since negating a deltaX of 0 gives -0, which toEqual tells apart from
  // 0.
  expect(platformInput({ type: "mouseWheel", x: 5, y: 5, deltaX: 0, deltaY: 40 }, size)[0]).toMatchObject({
    deltaY: -40,
  });
  const keys = (key: unknown, type = "keyDown") =>
    platformInput({ type, key, shift: false }, size).map(
      (event) => `${event.type} ${"keyCode" in event && event.keyCode}`,
    );
  // A single character also gets a "char" event, without which no text would be entered; arrow
  // keys get none.
  expect(keys(" ")).toEqual(["keyDown Space", "char Space"]);
  expect(keys("ArrowLeft")).toEqual(["keyDown Left"]);
  for (const wrong of ["AudioVolumeUp", "", 5, undefined]) expect(keys(wrong)).toEqual([]);
  // The string "1" fails because Number.isFinite doesn't convert, and "touchStart" has a valid
  // position but no matching case.
  for (const wrong of [null, "click", { type: "mouseDown", x: "1", y: 2 }, { type: "touchStart", x: 1, y: 2 }]) {
    expect(platformInput(wrong, size)).toEqual([]);
  }
});
