/*
 * Tests the navigator in a browser page as a user would operate it: by typing, tabbing, clicking
 * and hovering inside a form. Each test starts with a form from `openForm`, in which Leipzig (42)
 * inside Flat hunt (10) is selected, and ends with an empty page. What the navigator reports is
 * collected in `told`: "input" while typing, "change" for another selection, and "save" for the
 * form. Several tests compare the whole list, so an additional event fails them just like a
 * missing one. Where the page reacts with a delay, `vi.waitFor` repeats the check.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import {
  button,
  enterField,
  field,
  LOCATIONS,
  navigator,
  openForm,
  path,
  press,
  renamed,
  rows,
  told,
} from "./navigator-fixture.ts";

beforeEach(() => openForm());
afterEach(() => document.body.replaceChildren());

it("reports the selected folder and those to be created", () => {
  expect(navigator.folderSelection).toEqual({
    kind: "existing",
    parentId: 42,
    folderId: 42,
    virtualFolderNames: [],
    newFolderNames: [],
    newFolderName: "",
    path: "Home / Flat hunt / Leipzig",
  });
  navigator.configure({
    locations: LOCATIONS,
    rootLabel: "Start",
    selectedFolderId: "10",
    virtualFolderNames: [" Altbau", " "],
    newFolderName: " Balkon ",
  });
  // The field keeps the spaces as given, while the selection below contains the trimmed name.
  expect(field().value).toBe(" Balkon ");
  expect(navigator.folderSelection).toEqual({
    kind: "new",
    parentId: 10,
    folderId: null,
    virtualFolderNames: ["Altbau"],
    newFolderNames: ["Altbau", "Balkon"],
    newFolderName: "Balkon",
    path: "Start / Flat hunt / Altbau / Balkon",
  });
  // Setting an unknown id keeps folder 10, but configuring the navigator with the unknown id 7
  // selects the root. Setting a known one also drops the new folders and empties the field. None
  // of these calls is reported, because they come from the program and not from the user.
  navigator.selectedFolderId = 1234;
  expect(navigator.folderSelection.parentId).toBe(10);
  navigator.selectedFolderId = 46;
  expect([path(), field().value]).toEqual(["Start / Flat hunt / Dresden", ""]);
  expect(navigator.configure({ locations: LOCATIONS, selectedFolderId: 7 }).folderSelection.parentId).toBe(0);
  expect(told).toEqual([]);
});

it("finds a folder with the keyboard alone, and goes back with a double press", async () => {
  await press("{Tab}");
  expect(document.activeElement).toBe(navigator);
  // The search ignores accents and case, and the slash separates levels: "cafe/rec" finds Recipes
  // inside Café.
  await press("{Enter}cafe/rec");
  expect(rows()).toEqual(["Recipes"]);
  await press("{ArrowDown}{Enter}");
  expect([path(), field().value, document.activeElement]).toEqual(["Home / Café / Recipes", "", field()]);
  // Only two presses in a row in an empty field go up. The first is undone by typing "a", the
  // second deletes that letter, and the third counts as the first of a new pair, which the press
  // below completes.
  await press("{Backspace}a{Backspace}{Backspace}");
  expect(path()).toBe("Home / Café / Recipes");
  await press("{Backspace}");
  expect([path(), rows()]).toEqual(["Home / Café", ["Recipes"]]);
  // The first two presses go from Café to Home. The other two have nowhere to go and aren't
  // reported, so "change Home" appears only once below.
  await press("{Delete}{Delete}{Delete}{Delete}");
  expect(path()).toBe("Home");
  await press("{Escape}");
  expect(rows()).toBeUndefined();
  await press("{ArrowDown}");
  expect(rows()).toEqual(["Café", "Flat hunt"]);
  expect(told.filter((each) => each.startsWith("change"))).toEqual([
    "change Home / Café / Recipes",
    "change Home / Café",
    "change Home",
  ]);
});

// Focusing the row takes the focus from the field. The list has to survive that until the click
// arrives, and the field must get the focus back afterwards.
it("chooses a row that is focused before it's pressed, as screen readers do", async () => {
  await enterField();
  await press("cafe/rec");
  const row = navigator.querySelector<HTMLElement>("[role=option]")!;
  row.focus();
  row.click();
  expect([path(), document.activeElement]).toEqual(["Home / Café / Recipes", field()]);
});

it("is a single stop for the Tab key until it's entered, and describes the chosen folder there", async () => {
  await press("{Tab}{Tab}");
  expect(document.activeElement).toBe(button("Save"));
  expect(navigator.ariaDescription).toMatch(/^Home \/ Flat hunt \/ Leipzig\. /);
  // Enter moves the focus from the navigator into its field, from where Shift+Tab reaches the last
  // folder of the path. Three more steps back pass Flat hunt and Home and end on the navigator
  // itself, which is then a single stop again.
  await press("{Shift>}{Tab}{/Shift}{Enter}{Shift>}{Tab}{/Shift}");
  expect(document.activeElement?.textContent).toBe("Leipzig");
  await press("{Shift>}{Tab}{Tab}{Tab}{/Shift}");
  expect(document.activeElement).toBe(navigator);
  await press("{Tab}");
  expect(document.activeElement).toBe(button("Save"));
});

// With this many rows the list can scroll. Without its `tabIndex` of -1, the scroll area could be
// the next stop instead of the button.
it("lets Tab leave its field, however long the list is", async () => {
  const many = Array.from({ length: 99 }, (_, index) => ({ id: 100 + index, name: `Folder ${index}` }));
  navigator.updateLocations([...LOCATIONS, ...many]);
  await enterField();
  await press("Folder");
  await press("{Tab}");
  expect(document.activeElement).toBe(button("Clear the name"));
});

it("keeps the caret in the field, whatever is rendered meanwhile", async () => {
  const input = field();
  await enterField();
  // The caret is at 3 after the arrow keys, at 4 after the first "k" and at 5 after the second. A
  // field that was replaced or filled again in between would lose the caret.
  await press("Balon{ArrowLeft}{ArrowLeft}k");
  navigator.setRecommendationOptions(null);
  navigator.updateLocations([...LOCATIONS, { id: 99, name: "New" }]);
  await press("k");
  expect([field(), input.value, input.selectionStart]).toEqual([input, "Balkkon", 5]);
  // Undo works only while the browser's editing history is intact. How much a single step takes
  // back is up to the browser, so only a difference is expected.
  await press("{Control>}z{/Control}");
  expect(input.value).not.toBe("Balkkon");
});

it("creates a new folder from a name even if others match, and never submits the form", async () => {
  await enterField();
  // Enter does nothing for an empty or blank field. Leipzig already contains Viewings, but as no
  // row is highlighted, Enter takes the typed name and not the match.
  await press("{Enter}  {Enter}viewings{Enter}");
  expect(navigator.folderSelection.virtualFolderNames).toEqual(["viewings"]);
  expect([field().value, document.activeElement]).toEqual(["", field()]);
  // Events made by a script don't submit a form, so `defaultPrevented` has to show what a real key
  // would do. A held Enter is blocked, but one that confirms a composed character is left to the
  // input method.
  const held = new KeyboardEvent("keydown", { key: "Enter", repeat: true, bubbles: true, cancelable: true });
  field().dispatchEvent(held);
  expect(held.defaultPrevented).toBe(true);
  const composing = new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true, cancelable: true });
  field().dispatchEvent(composing);
  expect(composing.defaultPrevented).toBe(false);
  expect(told.at(-1)).toBe("change Home / Flat hunt / Leipzig / viewings");
});

it("moves new folders with keys, and announces their position", async () => {
  await enterField();
  // After both folders are created, Shift+Tab goes from the field to B, the innermost one, and
  // Alt+ArrowLeft puts it before A. The announced position counts only the new folders, not Flat
  // hunt or Leipzig.
  await press("A{Enter}B{Enter}{Shift>}{Tab}{/Shift}{Alt>}{ArrowLeft}{/Alt}");
  expect(path()).toBe("Home / Flat hunt / Leipzig / B / A");
  expect(document.activeElement?.textContent).toBe("B");
  const live = navigator.querySelector("[role=status]")!;
  await vi.waitFor(() => expect(live.textContent).toBe("Pending folder B moved to position 1 of 2."));
  // A browser would leave the page.
  const left = new KeyboardEvent("keydown", { key: "ArrowLeft", altKey: true, bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(left);
  expect([left.defaultPrevented, path()]).toEqual([true, "Home / Flat hunt / Leipzig / B / A"]);
  await press("{Alt>}{ArrowRight}{/Alt}");
  expect(path()).toBe("Home / Flat hunt / Leipzig / A / B");
});

it("renames a new folder, but not to an empty name", async () => {
  navigator.configure({ locations: LOCATIONS, virtualFolderNames: ["Altbau", "Balkon"] });
  await userEvent.click(button("Altbau"));
  expect(document.activeElement).toBe(renamed());
  // Typing replaces the old name, so the field now contains only a space. Such a name is marked as
  // invalid, and the field can't be left with Shift+Tab either.
  await press(" {Enter}");
  expect([renamed()?.ariaInvalid, document.activeElement]).toEqual(["true", renamed()]);
  await press("{Shift>}{Tab}{/Shift}");
  await vi.waitFor(() => expect(document.activeElement).toBe(renamed()));
  await press("Zimmer {Enter}");
  expect([path(), document.activeElement?.textContent]).toEqual(["Home / Zimmer / Balkon", "Zimmer"]);
  await press("{Enter}Flur{Escape}");
  expect([path(), renamed()]).toEqual(["Home / Zimmer / Balkon", null]);
  // Clicking another new folder accepts the name typed so far before that folder gets its own
  // field. Escape above discarded the same name, so it was reported only here.
  await press("{Enter}Flur");
  await userEvent.click(button("Balkon"));
  expect([path(), renamed()?.value]).toEqual(["Home / Flur / Balkon", "Balkon"]);
  await userEvent.click(button("Remove"));
  expect([path(), document.activeElement]).toEqual(["Home / Flur", field()]);
  expect(told).toEqual(["change Home / Zimmer / Balkon", "change Home / Flur / Balkon", "change Home / Flur"]);
});

it("keeps the name in the field when the form is saved; any other click outside discards it", async () => {
  navigator.configure({ locations: LOCATIONS, virtualFolderNames: ["Altbau"] });
  await userEvent.click(button("Altbau"));
  await press("Balkon");
  await userEvent.click(document.querySelector("[aria-label=Notes]")!);
  await vi.waitFor(() => expect(renamed()).toBeNull());
  expect([path(), told]).toEqual(["Home / Altbau", []]);
  await userEvent.click(button("Altbau"));
  await press("Balkon");
  // The changed name must be reported before the form is saved, or the form would still save
  // Altbau.
  await userEvent.click(button("Save"));
  expect(told).toEqual(["change Home / Balkon", "save Home / Balkon"]);
});

it("shows the field for new folders after any path when the pointer enters it in the details", async () => {
  openForm({ selectedFolderId: 68 });
  document.querySelector("form")!.className = "menuList";
  const row = document.createElement("div");
  row.className = "linkDetailsRow";
  row.style.display = "block";
  // The row takes the navigator's place in the form, and then receives the navigator itself.
  navigator.replaceWith(row);
  row.append(navigator);
  const view = navigator.querySelector(".dovenix-folder-navigator-path-scroll")!;
  // The distance by which the field extends beyond the visible part of the path. At 0, their right
  // edges meet.
  const behind = () => Math.round(field().getBoundingClientRect().right - view.getBoundingClientRect().right);
  const segments = navigator.querySelectorAll<HTMLElement>(".dovenix-folder-navigator-segment");
  const names = segments[3]!.getBoundingClientRect().right - segments[0]!.getBoundingClientRect().left;
  // Once the names fit without the field, once they don't
  for (const room of [names + 15, names - 40]) {
    await userEvent.unhover(row);
    row.style.width = `${room}px`;
    await vi.waitFor(() => expect(view.scrollLeft > 0).toBe(room < names));
    await userEvent.hover(row);
    await vi.waitFor(() => expect([behind(), field().offsetWidth]).toEqual([0, 28]));
  }
});

it("has a scrollbar below a path that doesn't fit", async () => {
  document.querySelector("form")!.style.width = "220px";
  const view = navigator.querySelector(".dovenix-folder-navigator-path-scroll")!;
  const track = navigator.querySelector(".bookmark-manager-inline-scrollbar")!;
  await vi.waitFor(() => expect(track.clientWidth).toBe(view.clientWidth));
});

it("lists the siblings of a folder in the path", async () => {
  // Flat hunt contains the selected folder but isn't selected itself, so its menu starts with a
  // row for opening it. The menu of Leipzig, which is selected, has no such row.
  await userEvent.click(button("Home / Flat hunt,"));
  expect(rows()).toEqual(["Open folder", "Café", "Flat hunt"]);
  await userEvent.click(button("Home / Flat hunt,"));
  expect(rows()).toBeUndefined();
  await userEvent.click(button("Leipzig"));
  expect(rows()).toEqual(["Dresden", "Leipzig"]);
  await userEvent.click(button("Dresden"));
  expect([path(), document.activeElement]).toEqual(["Home / Flat hunt / Dresden", document.body]);

  await enterField();
  // Two steps back from the field lead past Dresden to Flat hunt. The arrow keys open its menu and
  // end on Café, the second row. After a choice by keyboard, the focus goes to the new folder in
  // the path, unlike after the click above.
  await press("{Shift>}{Tab}{Tab}{/Shift}{ArrowUp}{ArrowDown}{ArrowDown}");
  expect(document.activeElement?.textContent).toContain("Café");
  await press("{Enter}");
  expect([path(), document.activeElement?.textContent]).toEqual(["Home / Café", "Café"]);
  await press("{Home}{ArrowDown}{Escape}");
  expect(document.activeElement?.textContent).toBe("Café");
  await userEvent.click(button("Home,"));
  // The root has no siblings. Its menu lists the folders inside it, with the root itself added in
  // front.
  expect(rows()).toEqual(["Open folder", "Home", "Café", "Flat hunt"]);
});

// Pressing the mouse button on Leipzig takes the focus from the field. If the path moves as the
// field shrinks, the button may be released over another element, and Leipzig would get no click
// of its own.
it("follows a click on a folder even if the field shrinks at the same time", async () => {
  document.querySelector("form")!.style.width = "260px";
  await userEvent.click(field());
  await userEvent.click(button("Leipzig"));
  expect(rows()).toEqual(["Dresden", "Leipzig"]);
});

it("keeps the list while its edge is pressed, and hides it with its field", async () => {
  document.querySelector("form")!.style.width = "220px";
  await userEvent.click(field());
  const list = document.querySelector<HTMLElement>("[role=listbox]")!;
  // This point is at the edge of the list, beside its rows. The press must not take the focus from
  // the field, as the list would close.
  await userEvent.click(list, { position: { x: 3, y: 20 } });
  expect([document.activeElement, rows()]).toEqual([field(), ["Viewings"]]);
  const scroll = navigator.querySelector(".dovenix-folder-navigator-path-scroll")!;
  // Scrolling to the start moves the field out of view, which hides the list. It returns with the
  // field because the focus never left it.
  scroll.scrollLeft = 0;
  await vi.waitFor(() => expect([rows(), field().ariaExpanded]).toEqual([undefined, "false"]));
  scroll.scrollLeft = 1000;
  await vi.waitFor(() => expect([rows(), field().ariaExpanded]).toEqual([["Viewings"], "true"]));
});

it("adopts the folders of a changed tree, and moves up if its own was deleted", async () => {
  await enterField();
  await press("Altbau{Enter}Bal");
  // A new name for the selected folder changes the path but not the selection, so the last report
  // still contains the old name.
  navigator.updateLocations(LOCATIONS.map((each) => (each.id === 42 ? { ...each, name: "Halle" } : each)));
  expect([path(), told.at(-1)]).toEqual([
    "Home / Flat hunt / Halle / Altbau / Bal",
    "input Home / Flat hunt / Leipzig / Altbau / Bal",
  ]);
  // Without Leipzig, its parent Flat hunt is the nearest folder that remains. The new folder and
  // the typed text move there with the selection, and this time it is reported.
  navigator.updateLocations(LOCATIONS.filter(({ id }) => id !== 42 && id !== 68));
  expect([path(), told.at(-1)]).toEqual(["Home / Flat hunt / Altbau / Bal", "change Home / Flat hunt / Altbau / Bal"]);
  expect([document.activeElement, field().value]).toEqual([field(), "Bal"]);
});

it("only finds folders if no new ones are allowed", async () => {
  navigator.configure({ locations: LOCATIONS, selectedFolderId: 42, existingOnly: true, searchAbovePath: true });
  await userEvent.click(field());
  // Enter can't create a folder here, and the typed text doesn't become part of the path either.
  await press("zimmer{Enter}");
  expect([rows(), path()]).toEqual([["No folder has this name"], "Home / Flat hunt / Leipzig"]);
  expect(button("Leipzig").ariaCurrent).toBe("true");
  await press("{Control>}a{/Control}rec{ArrowDown}{ArrowDown}{Enter}");
  expect(path()).toBe("Home / Café / Recipes");
});

it("works again after it was moved in the page", async () => {
  navigator.configure({ locations: LOCATIONS, selectedFolderId: 42, virtualFolderNames: ["Altbau"] });
  await userEvent.click(field());
  // Appending an element that is already in the page removes it and inserts it again. The
  // selection and the new folder must survive this, while the open list closes.
  document.body.append(navigator);
  expect([path(), rows()]).toEqual(["Home / Flat hunt / Leipzig / Altbau", undefined]);
  // This opens a menu at the new place, and the click on Save, which is now outside, must still
  // close it.
  await userEvent.click(button("Leipzig"));
  await userEvent.click(button("Save"));
  expect(rows()).toBeUndefined();
});
