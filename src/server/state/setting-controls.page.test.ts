/*
 * Checks that bound controls and the account's settings follow each other, from the event at a
 * control to the request that is sent. Each test opens an account, adds elements to the page,
 * binds them, and then acts as the user or as another window. `sendSettings` skips the saver's
 * delay, and `sent` holds the resulting requests. One abort signal per test ends the bindings,
 * because followers are kept in module state that outlasts a test.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { leaveAccount, sent } from "../requests/account-fixture.ts";
import { event, startSyncTest, state } from "../sync/sync-fixture.ts";
import { bindField, bindSlider, bindSwitch } from "./setting-controls.ts";
import { sendSettings } from "./setting-saver.ts";
import { followSetting, settingValue } from "./setting-values.ts";

let ended: AbortController;

beforeEach(() => {
  ended = new AbortController();
  startSyncTest();
});
afterEach(() => {
  // Must come first: aborting ends open previews, which writes the earlier value back into the
  // account that is still open.
  ended.abort();
  leaveAccount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

/**
 * `handle` searches at each call, because the handle doesn't exist until the element has been
 * bound.
 */
function add(className: string): { control: HTMLElement; handle: () => HTMLElement } {
  const control = document.createElement("div");
  control.className = className;
  document.body.append(control);
  return { control, handle: () => control.querySelector<HTMLElement>("._xyselect-handle")! };
}

const press = (handle: HTMLElement, key: string) => {
  handle.focus();
  handle.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
};
const elsewhere = (seq: number, key: string, value: unknown) =>
  state.proc.sync.generalUpdate!({ updateSync: [event(seq, { table: "settings", key, value })] });

it("updates a switch when its setting is changed here or elsewhere", async () => {
  const [here, there] = [add("switch"), add("switch")];
  for (const { control } of [here, there]) bindSwitch(control, "reminders", {}, ended.signal);
  const shown = () => [here, there].map(({ handle }) => handle().ariaChecked);
  expect(shown()).toEqual(["true", "true"]);
  press(here.handle(), "Enter");
  expect([shown(), settingValue("reminders")]).toEqual([["false", "false"], 0]);
  expect([await sendSettings(), sent.map(({ fields }) => fields["value"])]).toEqual([true, ["0"]]);
  // The choice is already confirmed, so this event changes the setting itself. During an
  // unfinished choice it would only replace the value underneath.
  await elsewhere(11, "reminders", 1);
  expect(shown()).toEqual(["true", "true"]);
});

it("applies each step of a slider to the page, and saves the value when it is released", async () => {
  const { control, handle } = add("xyselect-line");
  control.style.width = "200px";
  state.settings.display = { stackBrightness: 300 };
  const scale = { places: 11, placeOf: (value: unknown) => Number(value) / 10, valueAt: (place: number) => 10 * place };
  bindSlider(control, "stackBrightness", scale, ended.signal);
  const followed: unknown[] = [];
  followSetting("stackBrightness", (value) => followed.push(value), ended.signal);
  // A value beyond the end is shown at the end, but not changed.
  expect([handle().ariaValueNow, settingValue("stackBrightness")]).toEqual(["10", 300]);

  const { bottom, left } = control.getBoundingClientRect();
  const point = (type: string, x: number) =>
    control.dispatchEvent(
      new PointerEvent(type, { clientX: left + x, clientY: bottom, pointerId: 1, isPrimary: true, bubbles: true }),
    );
  // No real pointer is down, so the browser's own method could throw. Nothing is captured either,
  // so the test dispatches "lostpointercapture" itself to end a drag.
  control.setPointerCapture = () => {};
  // The press hits position 10, where the slider already is, so the release saves nothing and 300
  // doesn't become 100.
  point("pointerdown", 199);
  point("lostpointercapture", 199);
  expect(settingValue("stackBrightness")).toBe(300);
  point("pointerdown", 180);
  point("pointermove", 160);
  point("pointermove", 100);
  // Previews aren't choices to send: `sendSettings` finds nothing waiting and resolves with true.
  expect([followed, await sendSettings(), sent]).toEqual([[300, 80, 50], true, []]);
  // A change from another window doesn't move a slider that the user is dragging.
  await elsewhere(11, "stackBrightness", 20);
  expect(handle().ariaValueNow).toBe("5");
  // Position 5 differs from position 10 before the drag, and its value 50 from the 20 now
  // confirmed, so the release saves it.
  point("lostpointercapture", 100);
  expect([await sendSettings(), sent.map(({ fields }) => fields["value"])]).toEqual([true, ["50"]]);
});

it("restores the saved value if a control is removed while the user is changing it", () => {
  const input = document.createElement("input");
  document.body.append(input);
  state.settings.display = { stackTextColor: "#ffffff" };
  bindField(input, "stackTextColor", {}, ended.signal);
  input.value = "#123456";
  input.dispatchEvent(new Event("input"));
  expect(settingValue("stackTextColor")).toBe("#123456");
  // No "change" event came, so the colour is only a preview, and aborting puts back the value from
  // before it.
  ended.abort();
  expect(settingValue("stackTextColor")).toBe("#ffffff");
});
