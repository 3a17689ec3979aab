import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bindPageControls } from "../focus/focus.ts";
import { installPagePlugins } from "../page-plugins/index.ts";
import { q } from "../q/index.ts";
import { answerHasFlag, hard_message, markErrorHandled, showHardMessage, showSoftMessage } from "./notices.ts";

installPagePlugins();

const shown = () => [...document.querySelectorAll(".show > #hard_message")].map((notice) => notice.textContent);
const toast = () => document.querySelector("#soft_message.show")?.textContent;

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
  document.body.replaceChildren();
});

it("shows failures that concern the user, each error once", () => {
  const options = { priority: "P0", category: "page-load" } as const;
  const error = new Error();
  const canceled = Object.assign(new Error(), { code: "bookmark_request_canceled" });
  expect(hard_message("quiet", { ...options, priority: "P1", error })).toBeNull();
  expect(hard_message("quiet", { ...options, category: "icons", error })).toBeNull();
  expect(hard_message("quiet", { ...options, error: canceled })).toBeNull();
  expect(hard_message("quiet", { ...options, error: markErrorHandled(new Error()) })).toBeNull();
  expect(shown()).toEqual([]);
  expect(hard_message("<b>loud</b>", { ...options, error })).not.toBeNull();
  expect(shown()).toEqual(["<b>loud</b>"]);
  expect(hard_message("again", { ...options, error })).toBeNull();
});

it("closes the latest notice at the next click anywhere", () => {
  const closed = [vi.fn(), vi.fn()];
  const first = showHardMessage("first", closed[0]);
  showHardMessage("second", closed[1]);
  first.hide();
  // The second click of the double click that failed
  document.body.dispatchEvent(new MouseEvent("click", { detail: 2 }));
  expect(shown()).toEqual(["second"]);
  document.body.click();
  document.body.click();
  expect(shown()).toEqual([]);
  expect(closed.map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
});

it("keeps the focus in the field whose text couldn't be saved", async () => {
  const left = vi.fn();
  q("<input class='captureFocus'>").appendTo("body").on("blur", left);
  bindPageControls();
  q("input").focus();
  showHardMessage("not saved");
  vi.useRealTimers();
  await userEvent.click(document.querySelector("#hard_message_backdrop")!);
  vi.useFakeTimers();
  expect(shown()).toEqual([]);
  expect(left).not.toHaveBeenCalled();
});

it("closes with Escape before the dialog below it, and when the screen changes", () => {
  const [escaped, closed] = [vi.fn(), vi.fn()];
  window.addEventListener("keydown", escaped, { capture: true, once: true });
  const press = () => document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  showHardMessage("one", closed);
  press();
  expect([closed.mock.calls.length, escaped.mock.calls.length]).toEqual([1, 0]);
  press();
  expect(escaped).toHaveBeenCalledOnce();

  showHardMessage("two", closed);
  document.body.replaceChildren();
  q("body").trigger("unload");
  document.body.click();
  expect(closed).toHaveBeenCalledOnce();
});

it("keeps keys from buttons it covers, but not from text fields", async () => {
  const pressed = vi.fn();
  q("<button></button><input>").appendTo("body").on("keydown", pressed);
  vi.useRealTimers();
  for (const key of ["{Enter}", " "]) {
    showHardMessage("failed");
    q("input").focus();
    await userEvent.keyboard(key);
    expect([shown(), pressed.mock.calls.length]).toEqual([["failed"], 1]);
    q("button").focus();
    await userEvent.keyboard(key);
    expect([shown(), pressed.mock.calls.length]).toEqual([[], 1]);
    pressed.mockClear();
  }
  vi.useFakeTimers();
});

it("shows a confirmation for two seconds, replacing the previous one", () => {
  const hidden = [vi.fn(), vi.fn()];
  showSoftMessage("first", hidden[0]);
  vi.advanceTimersByTime(1500);
  showSoftMessage("second", hidden[1]);
  vi.advanceTimersByTime(1999);
  expect(toast()).toBe("second");
  vi.advanceTimersByTime(1);
  expect(toast()).toBeUndefined();
  expect(hidden.map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
});

it("recognizes answers that need no notice of their own", () => {
  const answers = ['{"redirect_to_login":"true"}', { refresh_required: true }, "{", "null", { error: "no" }];
  expect(answers.map(answerHasFlag)).toEqual([true, true, false, false, false]);
});

it("shows one loader on a busy button, fainter if the label is long", () => {
  const strengths = [12, 32, 80].map((length) => {
    const button = q("<button></button>").plainText("x".repeat(length)).appendTo("body");
    button.buttonLoading().buttonLoading();
    const [loader, ...more] = document.querySelectorAll<HTMLElement>(".buttonLoader");
    expect(more).toEqual([]);
    button.buttonStopLoading();
    expect(document.querySelector(".buttonLoader, .buttonLoading")).toBeNull();
    return ["dark", "light"].map((theme) => Number(loader!.style.getPropertyValue(`--button-loader-${theme}-opacity`)));
  });
  expect(strengths.map(([dark, light]) => [dark!.toFixed(4), light])).toEqual([
    ["0.2000", 0.12],
    ["0.1500", 0.09],
    ["0.1000", 0.06],
  ]);
});
