import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { leaveAccount } from "../../server/requests/account-fixture.ts";
import { state } from "../../server/sync/sync-fixture.ts";
import { listHooks } from "../list-hooks.ts";
import { find, openLists } from "../open-lists-fixture.ts";
import { panelOfFolder, panelStrip } from "../panels/panels.ts";
import { makeNewItemInput } from "../rows/new-item-input.ts";
import { installCreationMenu } from "./creation-menu.ts";

const createTextDocument = vi.fn(async (_input: HTMLInputElement) => {});
const input = () => find<HTMLInputElement>("input.new");
const button = () => find<HTMLButtonElement>(".creationMenuButton");
const menu = () => find(".creationMenu");

function press(key: string, type: "keydown" | "keyup", more: KeyboardEventInit = {}): void {
  const event = new KeyboardEvent(type, { key, code: key, bubbles: true, cancelable: true, ...more });
  document.activeElement!.dispatchEvent(event);
}

function tap(key: string, more?: KeyboardEventInit): void {
  press(key, "keydown", more);
  press(key, "keyup", more);
}

beforeEach(async () => {
  listHooks.createTextDocument = createTextDocument;
  await openLists([1]);
  vi.spyOn(state, "addBookmark");
});

afterEach(() => {
  listHooks.createTextDocument = undefined;
  leaveAccount();
  vi.restoreAllMocks();
});

it("opens when the arrow key is pressed by itself, and keeps the typed text", () => {
  input().focus();
  input().value = "Night trains";
  for (const modifier of ["ctrlKey", "altKey", "shiftKey", "metaKey"]) tap("ArrowDown", { [modifier]: true });
  press("a", "keydown");
  tap("ArrowDown");
  press("a", "keyup");
  // The key has been held down since the focus was in the row above.
  press("ArrowDown", "keydown", { repeat: true });
  press("ArrowDown", "keyup");
  expect(menu()).toBeNull();

  tap("ArrowDown");
  expect(document.activeElement).toBe(menu().querySelector("[role='menuitem']"));
  expect(button().ariaExpanded).toBe("true");
  for (const key of ["ArrowDown", "ArrowUp", "Tab", "End"]) tap(key);
  expect(menu().contains(document.activeElement)).toBe(true);
  tap("Escape");
  expect(menu()).toBeNull();
  expect(document.activeElement).toBe(input());
  expect(input().value).toBe("Night trains");
  expect(state.addBookmark).not.toHaveBeenCalled();
});

it("creates a document, and shows a message when that fails", async () => {
  button().click();
  menu().querySelector("button")!.click();
  expect([menu(), button().disabled]).toEqual([null, true]);
  button().click();
  await vi.waitFor(() => expect(button().disabled).toBe(false));
  expect([menu(), find("#hard_message")]).toEqual([null, null]);
  expect(createTextDocument).toHaveBeenCalledWith(input());

  createTextDocument.mockRejectedValueOnce(new Error("No room"));
  button().click();
  menu().querySelector("button")!.click();
  await vi.waitFor(() => expect(find("#hard_message")?.textContent).toContain("could not be created"));
  expect(button().disabled).toBe(false);
});

it("closes on a press elsewhere and when its field is removed", async () => {
  button().click();
  button().click();
  expect(menu()).toBeNull();
  button().click();
  document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(menu()).toBeNull();

  button().click();
  panelStrip().removePanel(panelOfFolder(1)!);
  await vi.waitFor(() => expect(menu()).toBeNull());
});

it("exists only where documents can be created", async () => {
  const newField = async () => {
    const field = makeNewItemInput();
    input().replaceWith(field);
    await vi.waitFor(() => expect(button()).toBeNull());
    installCreationMenu(field);
    return button() !== null;
  };
  state.layout = "public";
  expect(await newField()).toBe(false);
  state.layout = "user";
  expect(await newField()).toBe(true);
  installCreationMenu(input());
  expect(document.querySelectorAll(".creationMenuButton")).toHaveLength(1);
  listHooks.createTextDocument = undefined;
  expect(await newField()).toBe(false);
});
