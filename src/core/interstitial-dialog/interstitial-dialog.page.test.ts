import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bindPageControls } from "../focus/index.ts";
import { installPagePlugins } from "../page-plugins/index.ts";
import { q } from "../q/index.ts";
import { InterstitialDialog } from "./interstitial-dialog.ts";

installPagePlugins();

const isOpen = () => document.body.classList.contains("interstitialDialogOpen");
const shownParts = (dialog: InterstitialDialog) =>
  dialog.$template
    .find("*")
    .get()
    .filter((element) => !element.closest(".hidden, svg") && !element.children.length)
    .map((element) => element.tagName);

afterEach(() => {
  document.body.replaceChildren();
  q("body").trigger("unload");
});

it("shows only the given texts, and leaves closing to its caller", async () => {
  const dialog = await InterstitialDialog.open({ title: "Importing", closeable: false });
  expect(shownParts(dialog)).toEqual(["H1"]);
  await userEvent.keyboard("{Escape}{Enter}");
  expect([dialog.closed, dialog.getValue()]).toEqual([false, ""]);
  dialog.close();
  expect([document.querySelector("[role=dialog]"), isOpen()]).toEqual([null, false]);
});

it("asks for a value, sends it with Enter, and shows an error until the value changes", async () => {
  const send = vi.fn(async (dialog: InterstitialDialog) => dialog.setError(`“${dialog.getValue()}” is wrong`));
  const dialog = await InterstitialDialog.open({
    field: { label: "Password" },
    actions: [{ label: "Open", onClick: send, close: false }, { label: "Home" }],
  });
  const input = dialog.$input![0]!;
  expect([document.activeElement, input.type, input.name]).toEqual([input, "text", "interstitialValue"]);
  await userEvent.keyboard("x{Enter}");
  const error = () => dialog.$field.find("em").text();
  expect([error(), dialog.$field.hasClass("error")]).toEqual(["“x” is wrong", true]);
  await userEvent.keyboard("y");
  expect([error(), dialog.$field.hasClass("error"), send.mock.calls.length]).toEqual(["", false, 1]);
  bindPageControls();
  await userEvent.dblClick(dialog.$primaryAction![0]!);
  expect([error(), document.activeElement, send.mock.calls.length]).toEqual(["“xy” is wrong", input, 2]);
});

it("closes after an action, and reports the reason", async () => {
  const closed = vi.fn();
  let finish = () => {};
  const work = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const read = vi.fn(() => work);
  const dialog = await InterstitialDialog.open({
    onClose: closed,
    actions: [{ label: "Read", reason: "request_read", onClick: read }],
  });
  dialog.$primaryAction!.click();
  dialog.$primaryAction!.click();
  expect([dialog.closed, read.mock.calls.length]).toEqual([false, 1]);
  finish();
  await vi.waitFor(() => expect(dialog.closed).toBe(true));
  dialog.close("again");
  expect(closed.mock.calls).toEqual([["request_read"]]);
});

it("ignores keys meant for elements above it, and keeps the page marked while other dialogs are open", async () => {
  const closed = vi.fn();
  await InterstitialDialog.open({ onClose: closed });
  const second = await InterstitialDialog.open({ onClose: closed });
  q("body").prompt("Sure?");
  await userEvent.keyboard("{Escape}");
  expect(closed).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect([closed.mock.calls, second.closed, isOpen()]).toEqual([[["escape"]], true, true]);
  // A change of screen
  document.body.replaceChildren();
  q("body").trigger("unload");
  expect(isOpen()).toBe(false);
});
