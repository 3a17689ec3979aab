import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installFocus } from "../focus/index.ts";
import { Dialog } from "./dialog.ts";
import { Menu, type MenuOptions } from "./menu.ts";

installFocus();

const part = (id: string) => document.getElementById(id)!;
const focused = () => document.activeElement?.textContent || document.activeElement?.id;
const keys = async (...pressed: string[]) => {
  const seen: unknown[] = [];
  for (const key of pressed) {
    await userEvent.keyboard(`{${key}}`);
    seen.push(focused());
  }
  return seen;
};

const chosen: string[] = [];

/** Adds a menu with three actions to the page's button. */
function bind(options: Partial<MenuOptions> = {}): Menu {
  const fill = (content: HTMLElement, menu: Menu) =>
    content.append(...["One", "Two", "Three"].map((word) => menu.makeItem(word, () => chosen.push(word))));
  return new Menu(part("button"), { label: "Numbers", fill, ...options }).bind();
}

beforeEach(() => {
  chosen.length = 0;
  document.body.innerHTML = `<button id="button">Menu</button><span id="name">Name</span><input id="field">`;
});
afterEach(() => document.body.replaceChildren());

it("opens with a key, moves through its entries, and returns the focus to its button", async () => {
  const menu = bind();
  part("button").focus();
  expect(await keys("ArrowDown", "ArrowUp", "Tab", "End", "Home", "ArrowRight")).toEqual(
    ["One", "Three", "One", "Three", "One", "Two"], //
  );
  expect([part("button").ariaExpanded, document.querySelector("[role=menu]")!.id]).toEqual([
    "true",
    part("button").getAttribute("aria-controls"),
  ]);
  expect(await keys("Escape", "ArrowUp", "Enter")).toEqual(["Menu", "Three", "Menu"]);
  expect([chosen, menu.isOpen, part("button").ariaExpanded]).toEqual([["Three"], false, "false"]);
});

it("starts at the selected entry, and moves down by rows", async () => {
  const fill = (content: HTMLElement, menu: Menu) =>
    content.append(...[1, 2, 3, 4, 5, 6].map((count) => menu.makeItem(`${count}`, () => {}, { chosen: count === 4 })));
  bind({ role: "listbox", columns: 2, fill });
  await userEvent.click(part("button"));
  expect(focused()).toBe("4");
  expect(await keys("ArrowDown", "ArrowDown", "ArrowLeft", "ArrowUp")).toEqual(["6", "2", "1", "5"]);
});

it("closes when the user continues elsewhere, and leaves the focus there", async () => {
  const menu = bind({ openers: [part("name")] });
  for (const leave of [
    () => userEvent.click(part("field")),
    () => part("field").focus(),
    () => userEvent.click(part("button")),
    () => userEvent.click(part("name")),
    () => window.dispatchEvent(new Event("blur")),
    () => part("button").remove(),
  ]) {
    await userEvent.click(part("name"));
    expect(menu.isOpen).toBe(true);
    await leave();
    await vi.waitFor(() => expect(menu.isOpen).toBe(false));
    expect(document.querySelector("[role=menu]")).toBeNull();
  }
});

it("keeps the focus when the user clicks beside its entries", async () => {
  const onClose = vi.fn();
  const menu = bind({ returnTo: part("field"), onClose });
  await userEvent.click(part("button"));
  await userEvent.click(document.querySelector("[role=menu]")!, { position: { x: 2, y: 2 } });
  expect(focused()).toBe("One");
  part("field").focus();
  expect(menu.isOpen).toBe(false);
  menu.open();
  await keys("Escape");
  expect([focused(), onClose.mock.calls.length]).toEqual(["field", 2]);
});

it("handles all keys itself in a dialog", async () => {
  const frame = document.createElement("section");
  frame.append(part("button"), part("field"));
  const onDismiss = vi.fn();
  const dialog = new Dialog(frame, { onDismiss }).open();
  const menu = bind();
  await userEvent.click(part("button"));
  expect(dialog.backdrop.contains(document.querySelector("[role=menu]"))).toBe(true);
  expect(await keys("Tab", "Tab", "Tab", "Escape")).toEqual(["Two", "Three", "One", "Menu"]);
  expect([menu.isOpen, onDismiss.mock.calls.length]).toEqual([false, 0]);
  await keys("Escape");
  expect([onDismiss.mock.calls.length, dialog.frame.isConnected]).toEqual([1, false]);
});

it("is inserted into the shadow root of its button", async () => {
  const host = document.body.appendChild(document.createElement("div"));
  host.attachShadow({ mode: "open" }).append(part("button"), part("name"));
  const button = host.shadowRoot!.getElementById("button")!;
  host.shadowRoot!.getElementById("name")!.tabIndex = 0;
  const fill = (content: HTMLElement, menu: Menu) => content.append(menu.makeItem("One", () => {}));
  const menu = new Menu(button, { label: "Numbers", fill }).bind();
  await userEvent.click(button);
  expect(host.shadowRoot!.activeElement?.textContent).toBe("One");
  await userEvent.keyboard("{Escape}");
  expect([menu.isOpen, host.shadowRoot!.activeElement]).toEqual([false, button]);
  menu.open();
  host.shadowRoot!.getElementById("name")!.focus();
  expect(menu.isOpen).toBe(false);
});
