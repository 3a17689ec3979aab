/** The field behind the last row of a list that may grow: what is typed there becomes a folder or a link. */

import "./new-item.css";
import { parseTypedUrl, validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { guardTextInput } from "../../core/focus/index.ts";
import { sessionStorageArea } from "../../core/storage/index.ts";
import { lang } from "../../core/texts/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { AppState, account, canEditItems } from "../../server/state/index.ts";
import { installCreationMenu } from "../menus/creation-menu.ts";
import { folderPanels, listOf, newItemSlot, panelId, panelOfFolder } from "../panels/panels.ts";
import { revealPanel } from "../panels/reveal-panel.ts";

declare global {
  interface HTMLInputElement {
    /** The focus moves from the field into its menu, which is no reason to save what was typed. */
    creationMenuFocus?: boolean;
  }
}

/** Long enough for the keyboard on the screen to come up. */
const KEYBOARD_TIME = 250;

const KEPT = "dovenix_unsaved_items";
/** Begins the keys of encrypted accounts, whose words are written nowhere in the clear. */
const SEALED = "sealed:";

/**
 * What isn't saved yet, by account and folder: the words in the folder's field, and those that could not be saved while it
 * held others. The field may go before somebody is done, with its list or with the account; the next one takes them up.
 */
const unsaved = new Map<string, string[]>();
/** Has an empty field show the latest of its folder's unsaved texts. */
const refills = new WeakMap<Element, () => void>();

function unsavedTexts(folderId: number): string[] {
  const key = `${account.key_check ? SEALED : ""}${account.hash}/${folderId}`;
  const texts = unsaved.get(key) ?? [];
  unsaved.set(key, texts);
  return texts;
}

/** Lets the words outlive a load of the window's page, such as one for a link from outside that names an account. */
export function installNewItemInput(): void {
  sessionStorageArea
    .get(KEPT)
    .then((kept) => {
      for (const [key, texts] of JSON.parse(kept ?? "[]") as [string, string[]][]) unsaved.set(key, texts);
    })
    .catch(sessionStorageArea.handleError);
  window.addEventListener("pagehide", () => {
    const kept = [...unsaved].filter(([key, texts]) => texts.length && !key.startsWith(SEALED));
    sessionStorageArea.set(KEPT, JSON.stringify(kept)).catch(sessionStorageArea.handleError);
  });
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
  const textsHere = () => {
    const panel = input.closest(".menuList");
    return panel ? unsavedTexts(panelId(panel)) : [];
  };
  /** The field's words among the unsaved texts. */
  let own: { text: string; texts: string[] } | undefined;
  const letGo = () => {
    const place = own ? own.texts.lastIndexOf(own.text) : -1;
    if (place >= 0) own!.texts.splice(place, 1);
    own = undefined;
  };
  refills.set(input, () => {
    const texts = textsHere();
    const text = texts.at(-1);
    if (input.value || text === undefined) return;
    own = { text, texts };
    write(text);
  });
  input.addEventListener("input", () => {
    letGo();
    if (!input.value.trim()) return;
    own = { text: input.value, texts: textsHere() };
    own.texts.push(own.text);
  });

  const save = async () => {
    const text = input.value;
    const panel = input.closest(".menuList");
    if (guard.composing || !panel || !text.trim()) return;
    const folderId = panelId(panel);
    const texts = unsavedTexts(folderId);
    const visit = createReadGuard();
    letGo();
    write("");
    // A field that goes with its account is left on the way, and then nothing can be added any more.
    await undefined;
    if (!visit.isCurrent()) {
      texts.push(text);
      return;
    }
    let isAdded = false;
    try {
      isAdded = Boolean(await account.addBookmark(text, folderId));
    } finally {
      // In an account that was left, nobody knows here whether it was saved after all.
      if (visit.isCurrent()) {
        if (!isAdded) texts.push(text);
        const open = panelOfFolder(folderId);
        const field = open && newItemSlot(open);
        if (field) refills.get(field)?.();
      }
    }
  };
  input.addEventListener("keydown", ({ isComposing, key }) => {
    if (key === "Enter" && !isComposing) void save();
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
