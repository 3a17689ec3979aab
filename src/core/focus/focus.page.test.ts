import { afterEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { q } from "../q/index.ts";
import { bindPageControls, closeModal, focusedElement, installFocus, topmostModal } from "./focus.ts";

installFocus();

const modal = (content: string, style = "") => `<div role="dialog" aria-modal="true" style="${style}">${content}</div>`;
const show = (markup: string) => {
  document.body.innerHTML = markup;
};
const focused = () => focusedElement()?.id;
const isRingShown = () => document.documentElement.classList.contains("keyboard-focus-visible");

/** Presses a key repeatedly. Returns which element had the focus after each press. */
async function press(key: string, times: number): Promise<unknown[]> {
  const ids: unknown[] = [];
  for (let count = 0; count < times; count++) {
    await userEvent.keyboard(key);
    ids.push(focused());
  }
  return ids;
}

afterEach(() => document.body.replaceChildren());

describe("topmost dialog", () => {
  const layer = (level: number, content: string) => `<div style="position: fixed; z-index: ${level}">${content}</div>`;
  it.each([
    ["is the one in the top layer", layer(20, modal("top")) + layer(10, modal("low", "position: fixed; z-index: 99"))],
    ["is the last one in the same layer", modal("low") + modal("top")],
    [
      "is the last one in layers at the same level",
      layer(5, modal("low", "position: fixed; z-index: 9")) + layer(5, modal("top")),
    ],
    [
      "is the inner one of two nested dialogs",
      modal(`low${modal("top", "position: fixed; z-index: -1")}`, "position: fixed; z-index: 9"),
    ],
    ["is one that is visible", `${modal("top")}${modal("", "visibility: hidden")}<div inert>${modal("low")}</div>`],
    [
      "is an encryption dialog while it is open",
      `<div id="endtoEnd" class="open">top</div><div id="keyGenerator">low</div>`,
    ],
  ])("%s", (_rule, markup) => {
    show(markup);
    expect(topmostModal()?.textContent).toBe("top");
  });

  it("is null if no dialog is open", () => {
    show(modal("", "display: none"));
    expect(topmostModal()).toBeNull();
  });
});

describe("Tab key", () => {
  it("cycles through the dialog in the order of tab indexes", async () => {
    show(
      `<input id="outside">${modal(
        `<input id="second" tabindex="2"><button id="last"></button><button disabled></button><input id="first" tabindex="1">
         <b tabindex="-1" id="pressed">…</b><p contenteditable id="text">…</p><button style="display: none"></button>`,
      )}`,
    );
    expect(await press("{Tab}", 5)).toEqual(["first", "second", "last", "text", "first"]);
    expect(await press("{Shift>}{Tab}{/Shift}", 2)).toEqual(["text", "last"]);
    // From an element that isn't a tab stop, Tab continues at its position.
    for (const [key, next] of [
      ["{Tab}", "text"],
      ["{Shift>}{Tab}{/Shift}", "last"],
    ] as const) {
      document.getElementById("pressed")!.focus();
      expect(await press(key, 1)).toEqual([next]);
    }
    document.getElementById("outside")!.focus();
    expect(focused()).toBe("first");
    // Firefox reports this when the user returns to the page.
    document.getElementById("last")!.focus();
    document.dispatchEvent(new FocusEvent("focus"));
    expect(focused()).toBe("last");
  });

  it("reaches elements in shadow roots, and focuses a dialog without focusable content", async () => {
    show(`${modal(`<div id="host"></div><button id="after"></button>`)}`);
    const shadow = document.getElementById("host")!.attachShadow({ mode: "open" });
    shadow.innerHTML = `<button id="inside"></button>`;
    // The dialog receives the focus, whether the other element comes before or after it.
    document.getElementById("after")!.focus();
    expect(await press("{Tab}", 3)).toEqual(["inside", "after", "inside"]);
    show(modal("Wait"));
    await press("{Tab}", 1);
    expect(document.activeElement).toBe(topmostModal());
    expect(topmostModal()!.tabIndex).toBe(-1);
  });
});

it("shows the focus only while it is moved with keys", async () => {
  show(`<input id="field" class="captureFocus"><button id="button" class="captureFocus">.</button>`);
  bindPageControls();
  await userEvent.click(document.getElementById("field")!);
  await userEvent.keyboard("{ArrowDown}a");
  expect([isRingShown(), document.querySelector(".focus")?.id]).toEqual([false, "field"]);
  await userEvent.keyboard("{Tab}");
  expect([isRingShown(), document.querySelector(".focus-visible")?.id]).toEqual([true, "button"]);
  expect(document.querySelector(".last-focus")?.id).toBe("field");
  await userEvent.click(document.getElementById("button")!);
  expect([isRingShown(), document.querySelector(".focus-visible")]).toEqual([false, null]);

  // A key that moves the focus
  document.getElementById("button")!.addEventListener("keydown", () => q("#field").smartFocus());
  await userEvent.keyboard("{Enter}");
  expect([isRingShown(), document.querySelector(".focus-visible")?.id]).toEqual([true, "field"]);
});

it("marks the holder of a field, and removes the focus after a click beside it", async () => {
  show(`<p class="captureHolder" id="holder"><input class="captureFocus" value="x"></p><p id="beside">beside</p>
    <p data-keeps-focus onmousedown="event.preventDefault()"><b id="part">part of it</b></p>`);
  bindPageControls();
  q("#holder input").smartFocus({ keyboard: true });
  expect(document.getElementById("holder")!.className).toBe("captureHolder hasData focus focus-visible");
  const blur = vi.fn();
  document.querySelector("input")!.addEventListener("blur", blur);
  await userEvent.click(document.getElementById("part")!);
  expect(blur).not.toHaveBeenCalled();
  await userEvent.click(document.getElementById("beside")!);
  expect(document.getElementById("holder")!.className).toBe("captureHolder hasData");
  expect(document.activeElement).toBe(document.body);
});

it("toggles a checkbox once per press of Enter", async () => {
  show(`<form><input type="checkbox"></form>`);
  const box = document.querySelector("input")!;
  const sent = vi.fn((event: Event) => event.preventDefault());
  document.querySelector("form")!.addEventListener("submit", sent);
  box.focus();
  await userEvent.keyboard("{Enter>3/}");
  expect([box.checked, sent.mock.calls.length]).toEqual([true, 0]);
  await userEvent.keyboard("{Enter}");
  expect(box.checked).toBe(false);
});

it("returns the focus when a dialog closes after the one that opened it", () => {
  show(`<button id="opener"></button>${modal(`<input id="field">`)}${modal(`<button id="last"></button>`)}`);
  const [opener, field, last] = ["opener", "field", "last"].map((id) => document.getElementById(id)!);
  last!.focus();
  closeModal(field!.parentElement!, opener);
  expect(focused()).toBe("last");
  closeModal(last!.parentElement!, field);
  expect(focused()).toBe("opener");
});

it("returns the focus when a dialog closes, unless it has been moved since", () => {
  const opener = document.createElement("button");
  for (const [focusedFirst, focusedLast] of [
    ["inside", "opener"],
    ["other", "other"],
  ]) {
    show(`<section aria-modal="true"><button id="inside"></button><p><button id="other"></button></p></section>`);
    const dialog = topmostModal()!;
    document.body.append(Object.assign(opener, { id: "opener" }));
    if (focusedFirst === "other") dialog.after(document.getElementById("other")!);
    dialog.ariaModal = "false";
    document.getElementById(focusedFirst!)!.focus();
    closeModal(dialog, opener);
    expect(focused()).toBe(focusedLast);
  }
});
