/** The field after the last row of a list to which items can be added. Typed text becomes a folder or a link. */
import "./new-item.css";
import { isWebAddress, parseTypedUrl, validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { unsavedTypedItems } from "../../bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { guardTextInput } from "../../core/focus/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { type AddBookmarkOptions, AppState, account, canEditItems, onAccountChange } from "../../server/state/index.ts";
import { installCreationMenu } from "../menus/creation-menu.ts";
import { folderPanels, listOf, newItemSlot, panelId, panelOfFolder } from "../panels/panels.ts";
import { revealPanel } from "../panels/reveal-panel.ts";
import { isPlacingSelection } from "../selection/selection-actions.ts";
import {
  folderExists,
  latestTypedText,
  moveOrphanedTexts,
  replaceTypedText,
  restoreTypedTexts,
} from "./typed-texts.ts";

declare global {
  interface HTMLInputElement {
    /** Set while the focus moves from the field to its menu, because the typed text shouldn't be saved then. */
    creationMenuFocus?: boolean;
  }
}

/** In milliseconds. Long enough for the on-screen keyboard to appear. */
const KEYBOARD_TIME = 250;

/** Functions that show the folder's latest unsaved text in an empty field */
const refills = new WeakMap<Element, () => void>();

/** Adds items that earlier pages couldn't save for the open account, and restores unsaved text in its fields. */
export async function restoreTypedItems(visit: AbortSignal): Promise<void> {
  onAccountChange("items", ({ structureChanged }) => structureChanged && showOrphanedTexts(), visit);
  for (const { options, parentId, text } of await unsavedTypedItems()) {
    if (visit.aborted) return;
    void add(text, Number(parentId), options);
  }
  await restoreTypedTexts();
  if (visit.aborted) return;
  showOrphanedTexts();
  for (const panel of folderPanels()) refill(panel);
}

/** Adds an item. If the server refuses it, its text returns to the field. */
async function add(text: string, folderId: number, options: AddBookmarkOptions = {}): Promise<void> {
  const visit = createReadGuard();
  try {
    await account.addBookmark(text, folderId, { ...options, untilSaved: true });
  } catch (error) {
    // The text is kept on the device, and sent at the next start.
    if (codeOf(error) === REQUEST_CANCELED || !visit.isCurrent()) return;
    console.error("The server has refused a new item.", error);
    replaceTypedText(folderId, "", text);
    // The folder may have been deleted without this window knowing yet.
    await account.proc.sync.pingUpdate?.({ force: true });
    if (!visit.isCurrent()) return;
    if (!folderExists(folderId)) {
      showOrphanedTexts();
      return;
    }
    const notice = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
    hard_message(notice, { priority: "P0", category: "bookmark-save", error });
  }
  const panel = panelOfFolder(folderId);
  if (panel) refill(panel);
}

/**
 * Splits a pasted list of addresses, so that each becomes a link. Any other text becomes one item. The field has
 * already replaced line breaks by spaces.
 */
function itemsIn(text: string): string[] {
  const parts = text.trim().split(/\s+/);
  const isAddress = (part: string) => isWebAddress(part) || /^www\./i.test(part);
  return parts.length > 1 && parts.every(isAddress) ? parts : [text];
}

/** Shows unsaved texts whose folder has been deleted in another one. */
function showOrphanedTexts(): void {
  const folderId = moveOrphanedTexts();
  const panel = folderId === undefined ? undefined : panelOfFolder(folderId);
  if (!panel) return;
  refill(panel);
  // Returns the focus to the field.
  if (document.activeElement === document.body) newItemSlot(panel)?.focus();
}

function refill(panel: HTMLElement): void {
  const field = newItemSlot(panel);
  if (field) refills.get(field)?.();
}

/** Whether items can be added to a list */
export function canAddToList(isFeedList: boolean): boolean {
  return !isFeedList && canEditItems();
}

/** Updates the field for new items in every open list. */
export function updateNewItemInputs(): void {
  for (const panel of folderPanels()) updateNewItemInput(panel);
}

/** Adds the field after a list's last row, or a placeholder if nothing can be added. */
export function updateNewItemInput(panel: HTMLElement): void {
  const slot = newItemSlot(panel);
  const isWritable = canAddToList(panel.classList.contains("webfeed-list"));
  if (slot && isWritable === slot instanceof HTMLInputElement) return;
  const next = isWritable ? makeNewItemInput() : makePlaceholder();
  if (slot) slot.replaceWith(next);
  else listOf(panel).append(next);
  if (!(next instanceof HTMLInputElement)) return;
  installCreationMenu(next);
  refills.get(next)?.();
}

function makePlaceholder(): HTMLElement {
  const place = document.createElement("div");
  place.className = "new sudo";
  return place;
}

/** Creates the field. It saves the typed text on Enter and when it loses the focus. */
export function makeNewItemInput(): HTMLInputElement {
  const input = document.createElement("input");
  input.className = "new captureFocus";
  input.autocomplete = "off";
  input.dataset["lpignore"] = "true";
  input.placeholder = lang("[[Address or folder name =lstnew]]");
  const guard = guardTextInput(input, (text) => !validateBookmarkField("value", parseTypedUrl(text).value));

  const write = (value: string) => {
    input.value = value;
    guard.sync();
  };
  const folderOf = () => {
    const panel = input.closest(".menuList");
    return panel ? panelId(panel) : undefined;
  };
  /** The field's text as it was last stored */
  let own = "";
  const note = (text: string, folderId = folderOf()) => {
    if (folderId === undefined) return;
    replaceTypedText(folderId, own, text);
    own = text;
  };
  refills.set(input, () => {
    const folderId = folderOf();
    const text = folderId === undefined ? undefined : latestTypedText(folderId);
    if (input.value || text === undefined) return;
    own = text;
    write(text);
  });
  input.addEventListener("input", () => note(input.value));

  const save = async () => {
    const text = input.value;
    const folderId = folderOf();
    if (guard.composing || folderId === undefined || !text.trim()) return;
    const visit = createReadGuard();
    if (own !== text) note(text);
    write("");
    // When the account is left, its fields lose the focus while they are removed. Wait until then, because nothing can
    // be added any more.
    await undefined;
    if (!visit.isCurrent()) return;
    if (!folderExists(folderId)) {
      showOrphanedTexts();
      return;
    }
    for (const item of itemsIn(text)) void add(item, folderId);
    note("", folderId);
  };
  input.addEventListener("keydown", ({ isComposing, key }) => {
    if (key === "Enter" && !isComposing && !isPlacingSelection()) void save();
  });
  input.addEventListener("blur", () => {
    // When the window loses the focus, the field is still the active element.
    if (document.activeElement === input) return;
    if (input.creationMenuFocus) {
      input.creationMenuFocus = false;
      return;
    }
    if (!input.value.trim()) return;
    void save();
    // Focus the field for the next item, unless the focus is elsewhere by now.
    setTimeout(() => document.activeElement === document.body && input.focus());
  });
  input.addEventListener("focus", () => {
    const panel = input.closest<HTMLElement>(".menuList");
    if (panel) revealPanel(panel);
    if (!AppState.touch) return;
    const centre = () => input.scrollIntoView({ behavior: "smooth", block: "center" });
    centre();
    setTimeout(centre, KEYBOARD_TIME);
  });
  return input;
}
