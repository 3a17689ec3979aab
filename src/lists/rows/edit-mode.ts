/** Renames a folder in its row: the title is replaced by a text field that saves itself. */
import "./edit-mode.css";
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { onDesktopOverlayHiding } from "../../desktop/index.ts";
import { ProcedureError, WriteRefused } from "../../server/requests/index.ts";
import { account, canEditItems } from "../../server/state/index.ts";
import { listHooks, type ShareControl } from "../list-hooks.ts";
import { makeBarButton } from "../panels/bar-button.ts";
import { deleteStack } from "./deletion.ts";
import { updateListTitle } from "./row.ts";

/** Whether an item can be renamed here */
export function mayRename(record: StackRecord): boolean {
  return canEditItems() && !isPublicItem(record);
}

/** Turns a folder's title into a text field, unless the row is being used in another way. */
export function enterRowEditMode(record: StackRecord, row: HTMLElement): void {
  const title = row.querySelector<HTMLElement>(".menuItemTitle");
  const hasModifier = account.boolShiftDown || account.boolAltDown || account.boolMetaDown;
  const isBusy = row.matches(".editMode, .deleting, .sealed, [aria-busy='true']");
  if (!title || hasModifier || isBusy || !mayRename(record)) return;
  account.cancelActiveDrag?.();
  new RowEditor(record, row, title);
}

class RowEditor {
  readonly #record: StackRecord;
  readonly #row: HTMLElement;
  readonly #title: HTMLElement;
  readonly #field = document.createElement("input");
  readonly #trash = makeBarButton("trash", lang("[[Delete =lstdel]]"));
  readonly #share: ShareControl | undefined;
  readonly #oldName: string;
  /** Whether the browser may drag the row. After a touch, it may not. */
  readonly #isDraggable: boolean;
  readonly #ended = new AbortController();

  constructor(record: StackRecord, row: HTMLElement, title: HTMLElement) {
    this.#record = record;
    this.#row = row;
    this.#title = title;
    this.#oldName = record.nickname;
    this.#isDraggable = row.draggable;
    const field = this.#field;
    field.className = "editItem required";
    field.name = "nickname";
    field.ariaLabel = lang("[[Name =lstren]]");
    field.autocomplete = "off";
    field.value = record.nickname;
    for (const name of ["stack_id", "parent_id"] as const) field.setAttribute(name, String(record[name]));
    const trash = this.#trash;
    trash.classList.remove("stackBarAction");
    trash.classList.add("iconButton", "small", "trash");

    row.classList.add("editMode");
    // Screen readers may treat everything in a button as its text, and not reach the field.
    row.role = "link";
    // In the field, the mouse selects text.
    row.draggable = false;
    title.replaceWith(field);
    row.append(trash);
    this.#share = listHooks.makeShareControl?.(record, row);
    if (this.#share) row.append(this.#share.button);
    q(field).captureFocus().stackUpdate();
    this.#listen();
    field.select();
    field.focus({ preventScroll: true });
    window.dispatchEvent(new Event("dovenix-interface-haptic"));
  }

  #listen(): void {
    const { signal } = this.#ended;
    const row = this.#row;
    const field = this.#field;
    // The header of the open folder shows every letter immediately.
    field.addEventListener("input", () => updateListTitle(this.#record), { signal });
    row.addEventListener(
      "keydown",
      (event) => {
        const { defaultPrevented, isComposing, key, repeat, target } = event;
        // On a button, Enter clicks the button.
        if (defaultPrevented || isComposing || (key !== "Escape" && (key !== "Enter" || target !== field))) return;
        event.preventDefault();
        // Enter may have started the renaming, and may still be held down.
        if (!repeat) this.#end();
      },
      { signal },
    );
    // The whole name is selected at first, and dragging it would move it into another field.
    field.addEventListener("dragstart", (event) => event.preventDefault(), { signal });
    const askToDelete = () => {
      // The dialog returns the focus to the element that had it, and the button is gone by then.
      row.focus({ preventScroll: true });
      deleteStack(this.#record);
    };
    this.#trash.addEventListener("click", askToDelete, { signal });
    const isOurs = (target: unknown) =>
      target instanceof Element && (row.contains(target) || this.#share?.holds(target) === true);
    // When text is selected with the mouse, the button may be released anywhere.
    let pressed: EventTarget | null = null;
    const notePress = ({ target }: Event) => {
      pressed = target;
    };
    document.addEventListener("mousedown", notePress, { signal, capture: true });
    document.addEventListener("click", ({ target }) => isOurs(target) || isOurs(pressed) || this.#end(), { signal });
    document.addEventListener(
      "focusout",
      ({ target }) => {
        // Only then is it known which element has the focus next.
        if (isOurs(target)) setTimeout(() => document.hasFocus() && !isOurs(document.activeElement) && this.#end());
      },
      { signal },
    );
    window.addEventListener("blur", () => void this.#save(), { signal });
    // The overlay may not return for a long time. In a browser, the user may be copying a name from another tab.
    const unfollow = onDesktopOverlayHiding(() => this.#end());
    signal.addEventListener("abort", unfollow);
  }

  #end(): void {
    if (this.#ended.signal.aborted) return;
    this.#ended.abort();
    const row = this.#row;
    const field = this.#field;
    if (!field.value.trim()) {
      field.value = this.#oldName;
      field.dispatchEvent(new InputEvent("input"));
    }
    void this.#save();
    // Safari would scroll the list if the field still had the focus when it is removed.
    if (row.contains(document.activeElement)) row.focus({ preventScroll: true });
    row.classList.remove("editMode");
    row.role = "button";
    row.draggable = this.#isDraggable;
    field.replaceWith(this.#title);
    this.#trash.remove();
    this.#share?.button.remove();
    this.#share?.end();
    updateListTitle(this.#record);
    window.dispatchEvent(new Event("dovenix-search-mode-change"));
  }

  /**
   * Saves the name. If the server refuses it, restores the name that the server has; the request code has already shown
   * the reason.
   */
  async #save(): Promise<void> {
    const field = this.#field;
    try {
      await field._stackUpdateFlush?.();
    } catch (error) {
      // After any other error, the server may still have accepted the name.
      const isRefused = error instanceof WriteRefused || !(error instanceof ProcedureError);
      if (!isRefused || codeOf(error) === REQUEST_CANCELED) return;
      const name = field._stackUpdateConfirmed!();
      field._stackUpdateSyncValue!(name);
      this.#record.nickname = name;
      updateListTitle(this.#record);
    }
  }
}
