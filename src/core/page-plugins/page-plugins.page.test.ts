import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { answers, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import { AppState } from "../../server/state/app-state.ts";
import { topmostModal } from "../focus/focus.ts";
import { type QChain, q } from "../q/index.ts";
import { installPagePlugins } from "./index.ts";
import type { PromptOptions } from "./prompt.ts";
import "./index.ts";
import { installServerMembers } from "../../server/requests/q-members.ts";

installServerMembers();

installPagePlugins();

const press = (key: string, options: KeyboardEventInit = {}) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...options }),
  );
const dialogs = () => [...document.querySelectorAll(".promptWindowBackDrop")];

beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => {
  q("body").trigger("unload");
  vi.runAllTimers();
  vi.useRealTimers();
  document.body.replaceChildren();
});

/** Opens a dialog whose buttons record their arguments. Returns the records. */
function ask(options: Omit<PromptOptions, "buttons"> = {}, place: QChain = q(document.body as HTMLElement)) {
  const log: unknown[] = [];
  const dialog = place.prompt("Sure?", {
    ...options,
    buttons: [
      ["Yes", (handle) => log.push(["yes", handle.val, dialogs().length]), "submit"],
      ["No", () => log.push(["no", dialogs().length]), "close", "cancel", "dark"],
    ],
  });
  vi.advanceTimersByTime(20);
  return { dialog, log };
}

describe("dialog", () => {
  it("passes the typed text to the button that Enter presses, and stays open until it is closed", () => {
    const { dialog, log } = ask({ type: "password", close: false });
    expect(document.activeElement).toBe(dialog.textInput![0]);
    dialog.textInput!.val("crumble");
    press("Enter", { isComposing: true });
    press("Enter", { repeat: true });
    press("Enter");
    dialog.submitButton![0]!.dispatchEvent(new MouseEvent("click", { detail: 2 }));
    expect(log).toEqual([["yes", "crumble", 1]]);
    press("Escape");
    expect(log.at(-1)).toEqual(["no", 0]);
    press("Escape");
    press("Enter");
    expect(log).toHaveLength(2);
  });

  it("presses the focused button, and closes before the callback if requested", () => {
    const { dialog, log } = ask();
    expect(document.activeElement).toBe(dialog.submitButton![0]);
    dialog.cancelButton!.smartFocus();
    press("Enter");
    expect(log).toEqual([["no", 0]]);
  });

  it("closes without the dialog below it", () => {
    const outer = ask();
    const inner = ask({}, q(outer.dialog.model));
    expect(topmostModal()).toBe(inner.dialog.model.parentElement);
    press("Enter");
    press("Escape");
    expect([outer.log, inner.log]).toEqual([
      [],
      [
        ["yes", true, 2],
        ["no", 1],
      ],
    ]);
    expect(document.activeElement).toBe(outer.dialog.submitButton![0]);
    press("Escape");
    expect(dialogs()).toEqual([]);
  });

  it("closes when the screen changes, by calling the handle's own `close`", () => {
    const { dialog, log } = ask();
    const close = vi.spyOn(dialog, "close");
    q("body").trigger("unload");
    expect([close.mock.calls.length, dialogs(), log]).toEqual([1, [], []]);
  });
});

it("shows a bubble beside a control until the user continues with it", () => {
  const field = q("<input>").appendTo("body");
  field.info("first");
  const bubble = field.info("<b>wrong</b>");
  const shown = () => [...document.querySelectorAll("[role=alert]")].map((one) => one.textContent);
  expect(shown()).toEqual(["<b>wrong</b>"]);
  expect(field.attr("aria-describedby")).toBe(bubble.attr("id"));
  field.trigger("input");
  expect([shown(), field.attr("aria-describedby")]).toEqual([[], null]);
});

it("removes invisible characters from a pasted e-mail address", () => {
  const field = q("<input type='email'>").appendTo("body");
  field.val("\u200Ba\u200Dda@example.org\u00A0").trigger("input");
  expect(field.val()).toBe("ada@example.org");
});

it("draws as many stripes as fit over an element", () => {
  expect(q("<p></p>").barLoader()).toBeUndefined();
  for (const width of [95, 100]) {
    const bar = q("<p></p>").css("width", width).appendTo("body");
    const loader = bar.barLoader();
    expect(bar.find("i")).toHaveLength(12);
    loader!.stop();
    expect([bar.find("i").length, bar.hasClass("barLoading")]).toEqual([0, false]);
  }
});

it("collapses and removes an element, which can't be reached meanwhile", () => {
  const row = q("<p>x</p>").css("height", 40).appendTo("body");
  row.collapseRemove();
  expect([row[0]!.inert, row[0]!.style.height]).toEqual([true, "40px"]);
  vi.advanceTimersByTime(10);
  expect(row[0]!.style.height).toBe("0px");
  vi.advanceTimersByTime(590);
  expect(row[0]!.isConnected).toBe(false);
});

it("turns a group into radio buttons, and a single element into a switch", () => {
  document.body.innerHTML = `<p class="radioGroup"><b value="a"></b><b value="b"></b></p><b value="c"></b>`;
  const changes: unknown[] = [];
  const options = { changed: (value: unknown) => changes.push(value) };
  const [a, b, c] = q("b").radio(options).radio(options).get();
  for (const element of [a, b, b, c, c]) element!.click();
  expect(changes).toEqual(["a", "b", "c", "c"]);
  expect([a, b, c].map((element) => element!.className)).toEqual(["", "checked", ""]);
});

it("saves a field when it loses the focus, and again after a failure", async () => {
  startAccountTest();
  answers.push(() => Response.json({ success: "false" }));
  const field = q("<input value='Recipes'>").appendTo("body");
  field.io({ post: AppState.bookmarks.url!(), required: true, out: { proc: "web_feed_title" } });
  const leave = (value: string) => field.val(value).trigger("change").trigger("blur");
  leave("");
  expect(field.val()).toBe("Recipes");
  leave("Cakes");
  const posted = () => leave("Cakes") && sent.map(({ fields }) => `${fields["proc"]} ${fields["value"]}`);
  await vi.waitFor(() => expect(posted()).toHaveLength(2));
  await vi.advanceTimersByTimeAsync(100);
  expect(posted()).toEqual(["web_feed_title Cakes", "web_feed_title Cakes"]);
  vi.restoreAllMocks();
});
