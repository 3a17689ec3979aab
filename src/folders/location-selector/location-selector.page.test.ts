/*
 * Drives a folder selector in a browser page by keyboard and mouse, and checks the path, the
 * preview and the order of the callbacks. Before each test, a new selector is created with folder
 * 10 selected. Its callbacks write into `told`, which shows what was asked of the caller and what
 * was rendered again. The first "resize" comes from the creation itself.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { installFocus } from "../../core/focus/index.ts";
import type { FolderNavigatorElement } from "../navigator/index.ts";
import { treeOf } from "../preview/preview-fixture.ts";
import { createFolderLocationSelector, type FolderLocationSelector } from "./index.ts";

const REFUSED = 14;
const MISSING = 13;
const locations = [
  { id: 10, name: "Flat hunt" },
  { id: 12, name: "Reading pile" },
  { id: MISSING, name: "Presents" },
  { id: REFUSED, name: "Music" },
];
const stacks = treeOf([1, 10, "One"], [2, 10, "Two"], [3, 10, "Three"], [4, 10, "Four"], [5, 12, "Book"]);

let told: string[];
let selector: FolderLocationSelector;
installFocus();

beforeEach(() => {
  told = [];
  document.body.className = "reducedMotion";
  document.body.innerHTML = "<div></div>";
  selector = createFolderLocationSelector(document.querySelector("div")!, {
    locations,
    selectedFolderId: 10,
    // Folder 13 is among the locations and can be selected, but has no preview, which leads to the
    // text for empty folders.
    previewFor: (folderId) => (folderId === MISSING ? null : { stacks, folderId }),
    onSelect(folderId) {
      told.push(`select ${folderId}`);
      return folderId !== REFUSED;
    },
    onResize: () => told.push("resize"),
  });
});
afterEach(() => document.body.replaceChildren());

const navigator = () => document.querySelector<FolderNavigatorElement>("dovenix-folder-navigator")!;
const shown = () => [navigator().folderSelection.path, document.querySelector(".folderLocationPreview")!.textContent];
const isMissing = () => navigator().classList.contains("folder-location-missing");

/** Finds a folder by its name with the keyboard. */
async function choose(name: string): Promise<void> {
  navigator().focus();
  await userEvent.keyboard(`{Enter}${name}{ArrowDown}{Enter}`);
}

// Folder 10 has four links, of which the limit of 3 leaves O, T and T. The refused folder 14 adds
// a "select" without a "resize", because `setLocation` isn't called for it.
it("shows the content of the selected folder, and keeps it if another one is refused", async () => {
  expect(shown()).toEqual(["Home / Flat hunt", "OTT"]);
  await choose("read");
  expect(shown()).toEqual(["Home / Reading pile", "B"]);
  await choose("music");
  expect(shown()).toEqual(["Home / Reading pile", "B"]);
  await choose("pres");
  expect([...shown(), isMissing()]).toEqual(["Home / Presents", "There is nothing to show in this folder.", true]);
  selector.setLocation("10");
  expect([...shown(), isMissing()]).toEqual(["Home / Flat hunt", "OTT", false]);
  expect(told).toEqual(["resize", "select 12", "resize", `select ${REFUSED}`, "select 13", "resize", "resize"]);
});

// The root has the id 0, which isn't in `locations`. So `onSelect` isn't asked, and the navigator
// returns to folder 10.
it("silently reverts the selection of an unknown folder", async () => {
  const segment = navigator().querySelector<HTMLElement>('[data-folder-id="0"]')!;
  await userEvent.click(segment);
  await userEvent.click(document.querySelector("[role=menu] button")!);
  expect([shown()[0], told]).toEqual(["Home / Flat hunt", ["resize"]]);
});

it("accepts other folders, and leaves nothing behind", () => {
  // The same id without a new list returns early. With a list, it is rendered again.
  selector.setLocation(10);
  expect(told).toEqual(["resize"]);
  selector.setLocation(10, [{ id: 10, name: "Flats" }]);
  expect([shown()[0], told]).toEqual(["Home / Flats", ["resize", "resize"]]);
  selector.destroy();
  selector.setLocation(12);
  expect([document.body.innerHTML, told.length]).toEqual(['<div class=""></div>', 2]);
});
