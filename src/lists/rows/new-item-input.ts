/** The field behind the last row of a list that may grow: what is typed there becomes a folder or a link. */

import "./new-item.css";
import { parseTypedUrl, validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { typedItemsLeft } from "../../bookmarks/index.ts";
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
import { exchangeWords, isThere, latestWords, rescueWords, takeUpWords } from "./typed-words.ts";

declare global {
  interface HTMLInputElement {
    /** The focus moves from the field into its menu, which is no reason to save what was typed. */
    creationMenuFocus?: boolean;
  }
}

/** Long enough for the keyboard on the screen to come up. */
const KEYBOARD_TIME = 250;

/** Has an empty field show the latest of its folder's unsaved texts. */
const refills = new WeakMap<Element, () => void>();

/** Adds what earlier pages have left of the open account, and gives its fields their words back. */
export async function takeUpTypedItems(visit: AbortSignal): Promise<void> {
  onAccountChange("items", ({ structureChanged }) => structureChanged && rescue(), visit);
  for (const { options, parentId, text } of await typedItemsLeft()) {
    if (visit.aborted) return;
    void add(text, Number(parentId), options);
  }
  await takeUpWords();
  if (visit.aborted) return;
  rescue();
  for (const panel of folderPanels()) refill(panel);
}

/** Adds what was typed. What the server refuses goes back into the field. */
async function add(text: string, folderId: number, options: AddBookmarkOptions = {}): Promise<void> {
  const visit = createReadGuard();
  try {
    await account.addBookmark(text, folderId, { ...options, untilSaved: true });
  } catch (error) {
    // It lies on the device, and goes out with the next start.
    if (codeOf(error) === REQUEST_CANCELED || !visit.isCurrent()) return;
    console.error("An item was refused.", error);
    exchangeWords(folderId, "", text);
    // The folder may be gone, and nobody has told this window yet.
    await account.proc.sync.pingUpdate?.({ force: true });
    if (!visit.isCurrent()) return;
    if (!isThere(folderId)) {
      rescue();
      return;
    }
    const notice = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
    hard_message(notice, { priority: "P0", category: "bookmark-save", error });
  }
  const panel = panelOfFolder(folderId);
  if (panel) refill(panel);
}

/** Looks after the words of folders that are gone. */
function rescue(): void {
  const folderId = rescueWords();
  const panel = folderId === undefined ? undefined : panelOfFolder(folderId);
  if (!panel) return;
  refill(panel);
  // Whoever was typing goes on there.
  if (document.activeElement === document.body) newItemSlot(panel)?.focus();
}

function refill(panel: HTMLElement): void {
  const field = newItemSlot(panel);
  if (field) refills.get(field)?.();
}

/** Whether items may be added to a list. */
export function canAddToList(isFeedList: boolean): boolean {
  return !isFeedList && canEditItems();
}

/** Puts the right thing behind the last row of every open list. */
export function updateNewItemInputs(): void {
  for (const panel of folderPanels()) updateNewItemInput(panel);
}

/** Puts the field behind a list's last row, or its place where nothing may be added. */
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

/** Makes the field. It saves what was typed when it is left, and with Enter. */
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
  /** The field's words, as they are kept. */
  let own = "";
  const note = (text: string, folderId = folderOf()) => {
    if (folderId === undefined) return;
    exchangeWords(folderId, own, text);
    own = text;
  };
  refills.set(input, () => {
    const folderId = folderOf();
    const text = folderId === undefined ? undefined : latestWords(folderId);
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
    // A field that goes with its account is left on the way, and then nothing can be added any more.
    await undefined;
    if (!visit.isCurrent()) return;
    if (!isThere(folderId)) {
      rescue();
      return;
    }
    void add(text, folderId);
    note("", folderId);
  };
  input.addEventListener("keydown", ({ isComposing, key }) => {
    if (key === "Enter" && !isComposing && !isPlacingSelection()) void save();
  });
  input.addEventListener("blur", () => {
    // A window that is left takes no field's focus.
    if (document.activeElement === input) return;
    if (input.creationMenuFocus) {
      input.creationMenuFocus = false;
      return;
    }
    if (!input.value.trim()) return;
    void save();
    // Ready for the next one, unless somebody has gone on to something else.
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
