/** The field behind the last row of a list that may grow: what is typed there becomes a folder or a link. */
import { guardTextInput } from "../core/text-input-guard.ts";
import { lang } from "../core/translations.ts";
import { validateBookmarkField } from "../manager/bookmark-field-rules.ts";
import { parseTypedUrl } from "../manager/typed-url.ts";
import { AppState } from "../server/app-state.ts";
import { account, canEditItems } from "./account.ts";
import { neighbours } from "./neighbours.ts";
import { folderPanels, listOf, newItemSlot, panelId } from "./panels.ts";
import { revealPanel } from "./reveal-panel.ts";

declare global {
  interface HTMLInputElement {
    /** The focus moves from the field into its menu, which is no reason to save what was typed. */
    creationMenuFocus?: boolean;
  }
}

/** Long enough for the keyboard on the screen to come up. */
const KEYBOARD_TIME = 250;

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
  if (next instanceof HTMLInputElement) neighbours.installCreationMenu(next);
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

  const save = async () => {
    const text = input.value;
    const panel = input.closest(".menuList");
    if (guard.composing || !panel || !text.trim()) return;
    const write = (value: string) => {
      input.value = value;
      guard.sync();
    };
    write("");
    let isAdded = false;
    try {
      isAdded = Boolean(await account.addBookmark(text, panelId(panel)));
    } finally {
      // Nobody has to type it twice.
      if (!isAdded && !input.value) write(text);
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
