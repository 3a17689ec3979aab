/** The parts of the path: existing folders, new ones, and the slashes between them */
import { validateBookmarkField } from "../../../shared/bookmarks/index.ts";
import { guardTextInput } from "../../core/focus/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, Menu, makeElement } from "../../core/ui/index.ts";
import type { PendingFolder } from "./folder-choice.ts";
import type { FolderMapEntry } from "./folder-map.ts";
import type { NavigatorAction } from "./folder-rows.ts";
import { FOLDER_NAVIGATOR as BASE } from "./types.ts";

/** As wide as the list of the field */
const MENU_WIDTH = 430;
/** The minimum width of a name that is being edited, in characters */
const MIN_FIELD_LENGTH = 4;

/** Folders have the same limit as other items. */
export const acceptsName = (name: string): boolean => validateBookmarkField("nickname", name) === null;

export interface PathItem {
  /** The slash before the item. The first one has none. */
  readonly separator: HTMLElement | undefined;
  readonly element: HTMLElement;
  /** The element that receives the focus */
  readonly control: HTMLElement;
  /** Removes the item from the page, with its popover. */
  remove(): void;
}

/** Fills the list of a folder's siblings. It may continue until the signal is aborted. */
export type FillMenu = (content: HTMLElement, signal: AbortSignal) => void;

function makeAction(className: string, action: NavigatorAction, text: string): HTMLButtonElement {
  const button = makeElement("button", className);
  button.type = "button";
  button.dataset["folderNavAction"] = action;
  button.append(makeElement("span", "", text));
  return button;
}

/** An existing folder. Clicking it opens the list of its siblings. */
export class FolderSegment implements PathItem {
  readonly separator: HTMLElement | undefined;
  readonly element = makeElement("button", `${BASE}-segment`);
  readonly menu: Menu;
  readonly #name = makeElement("span");
  readonly #ended = new AbortController();

  constructor(folder: FolderMapEntry, id: string, home: HTMLElement, fillMenu: FillMenu) {
    if (folder.parentId !== null) this.separator = makeElement("span", `${BASE}-separator`, "/");
    const { element } = this;
    element.type = "button";
    element.id = id;
    element.dataset["folderNavAction"] = "segment";
    element.dataset["folderId"] = String(folder.id);
    element.append(this.#name);
    this.show(folder);
    let filling: AbortController | undefined;
    this.menu = new Menu(element, {
      label: element.ariaLabel!,
      className: `${BASE}-segment-popover`,
      anchor: this.#name,
      home,
      width: MENU_WIDTH,
      anchorGap: 4,
      flipHorizontal: false,
      compactHeightLimit: true,
      startsAtChosen: false,
      fill: (content) => {
        filling = new AbortController();
        fillMenu(content, filling.signal);
      },
      onClose: () => filling?.abort(),
    }).bind(this.#ended.signal);
  }

  get control(): HTMLElement {
    return this.element;
  }

  /** Updates the folder's name. */
  show({ name, path }: FolderMapEntry): void {
    const { element } = this;
    if (this.#name.textContent !== name) this.#name.textContent = name;
    element.title = path;
    element.ariaLabel = fill(lang("[[{path}, other folders at this level =fnvbes]]"), { path });
  }

  remove(): void {
    this.#ended.abort();
    this.separator?.remove();
    this.element.remove();
  }
}

/** Creates a slash before which a dragged new folder can be dropped. There is one more after the last folder. */
export function makeDropSeparator(extraClass = ""): HTMLElement {
  const separator = makeElement("span", `${BASE}-separator ${BASE}-virtual-drop-separator ${extraClass}`.trim(), "/");
  const indicator = makeElement("span", `${BASE}-drop-indicator`);
  indicator.ariaHidden = "true";
  indicator.append(makeElement("span"), makeElement("span"));
  separator.append(indicator);
  return separator;
}

/** A new folder: its name, or the field in which the name is edited */
export class PendingItem implements PathItem {
  readonly separator = makeDropSeparator();
  readonly element = makeElement("span", `${BASE}-virtual-item`);
  readonly folder: PendingFolder;
  /** Set while the name is being edited */
  field: HTMLInputElement | undefined;
  #button: HTMLButtonElement | undefined;
  #shownName = "";

  constructor(folder: PendingFolder) {
    this.folder = folder;
  }

  get control(): HTMLElement {
    return this.field ?? this.#button!;
  }

  remove(): void {
    this.separator.remove();
    this.element.remove();
  }

  /** Shows the folder at its position among the new ones. */
  show(index: number, isRenamed: boolean): void {
    const { element, folder, separator } = this;
    separator.dataset["folderNavVirtualInsertionIndex"] = String(index);
    element.dataset["folderNavVirtualItemIndex"] = String(index);
    element.classList.toggle("selected", isRenamed);
    if (isRenamed) {
      if (!this.field) this.#showField();
    } else if (this.field || folder.name !== this.#shownName) this.#showName();
    for (const control of element.querySelectorAll<HTMLElement>("[data-virtual-index]")) {
      control.dataset["virtualIndex"] = String(index);
    }
    if (this.field) this.field.dataset["folderNavVirtualRename"] = String(index);
  }

  /** Makes the field as wide as its text. */
  fitField(): void {
    const { field, folder } = this;
    if (field) field.size = Math.max(MIN_FIELD_LENGTH, (field.value || folder.name).length);
  }

  #showName(): void {
    const { name } = this.folder;
    this.#shownName = name;
    const button = makeAction(`${BASE}-segment ${BASE}-virtual-segment reset-kbd`, "virtual-segment", name);
    button.draggable = true;
    button.dataset["virtualIndex"] = "";
    button.ariaPressed = "false";
    button.ariaLabel = button.title = fill(lang("[[New folder {name} =fnvvir]]"), { name });
    this.field = undefined;
    this.#button = button;
    this.element.replaceChildren(button);
  }

  #showField(): void {
    const { name } = this.folder;
    const field = makeElement("input", `${BASE}-virtual-rename`);
    field.type = "text";
    field.autocomplete = "off";
    field.spellcheck = false;
    field.value = name;
    field.ariaLabel = fill(lang("[[Rename pending folder {name} =ccfa37]]"), { name });
    guardTextInput(field, acceptsName);
    const actions = makeElement("span", `${BASE}-virtual-actions`);
    actions.role = "group";
    actions.ariaLabel = fill(lang("[[Change {name} =fnvchg]]"), { name });
    const remove = makeAction(`${BASE}-virtual-remove`, "remove-virtual", lang("[[Remove =d6a1f0]]"));
    remove.dataset["virtualIndex"] = "";
    actions.append(remove);
    this.field = field;
    this.#button = undefined;
    this.element.replaceChildren(field, actions);
    this.fitField();
  }
}
