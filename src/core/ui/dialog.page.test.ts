/*
 * Opens real dialogs over a page with one button and follows the focus and the keys. The helper's
 * dialogs write to a shared log when their main button is pressed, when they close and when the
 * user dismisses them, so the tests can check both the number and the order of these events. Fake
 * timers stand in where the dialog takes the focus again after a delay.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bindPageControls, installFocus, topmostModal } from "../focus/index.ts";
import { Dialog, type DialogOptions } from "./dialog.ts";

installFocus();

const part = (id: string) => document.getElementById(id)!;
const log: string[] = [];

function open(content: string, options: DialogOptions = {}, home?: HTMLElement): Dialog {
  const frame = document.createElement("section");
  frame.innerHTML = `<h2>Title</h2>${content}<button class="button">No</button><button class="button primary">Yes</button>`;
  frame.querySelector(".primary")!.addEventListener("click", () => log.push("yes"));
  return new Dialog(frame, { onDismiss: () => log.push("left"), onClose: () => log.push("closed"), ...options }).open(
    home,
  );
}

beforeEach(() => {
  log.length = 0;
  document.body.innerHTML = `<button id="opener">Open</button>`;
  part("opener").focus();
});
afterEach(() => {
  // This event closes dialogs that a test left open, which also ends their key listeners on the
  // window and their timers.
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
});

it("presses its main button with Enter, unless the focused element needs the key", async () => {
  const dialog = open(`<input id="word"><textarea id="notes"></textarea><a href="#there" id="link">Link</a>`);
  bindPageControls();
  expect([document.activeElement, topmostModal()]).toEqual([part("word"), dialog.backdrop]);
  expect(document.getElementById(dialog.backdrop.getAttribute("aria-labelledby")!)!.textContent).toBe("Title");
  const blurred = vi.fn();
  part("word").addEventListener("blur", blurred, { once: true });
  // The click lands in the corner of the backdrop, beside the frame, and must leave the focus in
  // the field.
  await userEvent.click(dialog.backdrop, { position: { x: 2, y: 2 } });
  expect(blurred).not.toHaveBeenCalled();
  // Enter is held down here: the first keydown presses the button, and the repeated ones are
  // swallowed, so "yes" is logged once.
  await userEvent.keyboard("a{Enter>3/}");
  expect(log).toEqual(["yes"]);
  part("notes").focus();
  await userEvent.keyboard("{Enter>2/}");
  part("link").focus();
  await userEvent.keyboard("{Enter}");
  expect([log, location.hash, (part("notes") as HTMLTextAreaElement).value]).toEqual([["yes"], "#there", "\n\n"]);
  // The blank address resolves to the current one without its hash, which undoes the visit to the
  // link.
  history.replaceState(null, "", " ");
});

it("returns the focus however it is closed, and reports that once", async () => {
  for (const close of [
    () => userEvent.keyboard("{Escape}"),
    () => userEvent.click(document.querySelector(".promptWindowClose")!),
  ]) {
    open("");
    expect(document.activeElement?.textContent).toBe("Yes");
    await close();
    // `splice` also empties the log for the next round. "closed" comes first because dismissing
    // closes the dialog before it reports.
    expect([log.splice(0), document.activeElement?.id]).toEqual([["closed", "left"], "opener"]);
  }
  const dialog = open("", { closeable: false });
  await userEvent.keyboard("{Escape}");
  expect([log, document.querySelector(".promptWindowClose")]).toEqual([[], null]);
  dialog.close();
  // The dialog is already closed, so this second attempt must not log "closed" again.
  document.body.dispatchEvent(new Event("unload"));
  expect([log, topmostModal()]).toEqual([["closed"], null]);
});

it("keeps the focus if its opener focuses something late, and closes without the dialog below it", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const outer = open("");
  const inner = open("", { label: "Inner" }, outer.frame);
  // Nothing in an inert frame can hold the focus, so the opener can take it, as late code would.
  // The timers must then bring it back.
  inner.frame.inert = true;
  part("opener").focus();
  inner.frame.inert = false;
  vi.runAllTimers();
  vi.useRealTimers();
  expect(inner.frame.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard("{Escape}");
  expect([inner.frame.isConnected, outer.frame.isConnected]).toEqual([false, true]);
  // The inner dialog returns the focus to what had it when the dialog was created: the main button
  // of the outer one.
  expect(document.activeElement?.textContent).toBe("Yes");
});

it("keeps the focus in a dialog that was opened right after another one", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  open(`<a href="#there">Link</a>`);
  open(`<a href="#there">Link</a><input id="word">`);
  // This runs the delayed focus attempts of both dialogs. Those of the lower one must do nothing,
  // and the upper one prefers its field to the link before it.
  vi.runAllTimers();
  vi.useRealTimers();
  expect(document.activeElement).toBe(part("word"));
});
