/** Asks for confirmation and deletes items. */
import { FOLDER, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import type { PromptButton, PromptHandle } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { account, isOn, settingValue } from "../../server/state/index.ts";
import { newItemSlot, rowsIn, rowsOfItem } from "../panels/panels.ts";
import { scrollRowIntoView } from "../panels/reveal-row.ts";
import { leavingItems } from "./row.ts";

export interface DeleteOptions {
  /** Called after the confirmation and before the deletion. If it fails, nothing is deleted. */
  beforeRemove?(): unknown;
  /** Called when the attempt has ended, whether or not it succeeded. */
  afterRemove?(): unknown;
}

/**
 * Deletes a folder with everything in it, after a confirmation. For folders that aren't empty, a setting asks for a
 * typed word instead.
 */
export function deleteStack(record: StackRecord): void {
  // A link to a collection opens like a folder, but its items belong to somebody else and aren't deleted.
  if (record.webfeed_source) {
    deleteBookmark(record);
    return;
  }
  const title = lang("[[Delete folder =lstdf1]]");
  const cancel: PromptButton = [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"];
  if (isProtectedFolder(record)) {
    const word = lang("[[delete =lstdf2]]");
    const text =
      "[[This folder isn’t empty. Everything in it will be permanently deleted. To continue, type “{word}”. =lstdf3]]";
    confirmByTyping(lang(text).replace("{word}", word), {
      title,
      word,
      hint: lang("[[Type “{word}” to delete the folder. =lstdf4]]").replace("{word}", word),
      remove: () => removeItem(record),
    });
    return;
  }
  const text = "[[Are you sure you would like to permanently DELETE this folder and all of its contents? =rn0erx]]";
  const remove = () => removeItem(record).catch(ignoreReportedError);
  markAsDestructive(q("body").prompt(lang(text), { title, buttons: [cancel, [title, remove, "close", "submit"]] }));
}

/** Whether the user wants to type a word before this folder is deleted, because it isn't empty */
export function isProtectedFolder({ is_url, stack_id, webfeed_source }: StackRecord): boolean {
  if (!isOn(settingValue("notEmptyFolderSafeguard")) || is_url !== FOLDER || webfeed_source) return false;
  // Without a cursor, the account is still loading, and the folder's items may be missing.
  return account.sync === undefined || account.stack[stack_id] !== undefined;
}

/** Deletes a link or a text document, after a confirmation. */
export function deleteBookmark(record: StackRecord, { afterRemove, beforeRemove }: DeleteOptions = {}): void {
  const isDocument = record.is_url === TEXT_DOCUMENT;
  const text = isDocument
    ? "[[Are you sure you would like to permanently DELETE this document? =lstdd2]]"
    : "[[Are you sure you would like to permanently DELETE this bookmark? =vfiw8c]]";
  const remove = async () => {
    try {
      await beforeRemove?.();
      await removeItem(record).catch(ignoreReportedError);
    } finally {
      afterRemove?.();
    }
  };
  const dialog = q("body").prompt(lang(text), {
    title: lang(isDocument ? "[[Delete document =lstdd1]]" : "[[Delete bookmark =lstdb1]]"),
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [lang("[[Delete =lstdel]]"), remove, "close", "submit", "focus"],
    ],
  });
  markAsDestructive(dialog);
}

export interface TypedConfirmationOptions {
  title: string;
  /** The word to type; upper and lower case don't matter. */
  word: string;
  /** Shown after a different word was typed. */
  hint: string;
  remove(): Promise<unknown>;
}

/**
 * Asks for a typed word before a deletion. The dialog stays open until everything is deleted, so that it can be tried
 * again after a failure.
 */
export function confirmByTyping(
  message: string,
  { hint, remove, title, word }: TypedConfirmationOptions,
): PromptHandle {
  const restoreFocus = rememberFocusedRow();
  let isRemoving = false;
  const press = async (dialog: PromptHandle) => {
    if (isRemoving) return;
    if (String(dialog.val).trim().toLowerCase() !== word.toLowerCase()) {
      q(dialog.model).shake();
      dialog.textInput?.smartFocus().info(hint);
      return;
    }
    isRemoving = true;
    dialog.submitButton?.addClass("buttonLoading");
    try {
      await remove();
      dialog.close();
      restoreFocus();
    } catch (error) {
      ignoreReportedError(error);
    } finally {
      isRemoving = false;
      dialog.submitButton?.removeClass("buttonLoading");
    }
  };
  const cancel: PromptButton = [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"];
  const dialog = q("body").prompt(message, { title, type: "text", buttons: [cancel, [title, press, "submit"]] });
  markAsDestructive(dialog);
  return dialog;
}

/**
 * Remembers the focused row before a deletion. The returned function focuses the nearest remaining row, if the focus
 * was lost with the deleted ones.
 */
export function rememberFocusedRow(): () => void {
  const lists = document.querySelector("#menuStack");
  const find = (row: string) => lists?.querySelector<HTMLElement>(`.menuItem${row}`);
  const row = find(":focus-within") ?? find(".last-focus") ?? find(".multiSelect");
  const panel = row?.closest(".menuList");
  if (!row || !panel) return () => {};
  const rows = rowsIn(panel);
  const place = rows.indexOf(row);
  const isLeft = (each: Element) => each.isConnected && !each.matches(".deleting");
  return () => {
    const { activeElement, body } = document;
    if (activeElement !== body && !activeElement?.closest(".deleting")) return;
    const next = rows.slice(place).find(isLeft) ?? rows.slice(0, place).findLast(isLeft) ?? newItemSlot(panel);
    if (!next) return;
    q(next).smartFocus({ preventScroll: true });
    // Measure from above the rows that are still collapsing, because this row will end up there.
    let standing = next;
    while (standing.previousElementSibling?.matches(".deleting"))
      standing = standing.previousElementSibling as HTMLElement;
    scrollRowIntoView(standing);
  };
}

async function removeItem({ stack_id }: StackRecord): Promise<void> {
  const mark = (isLeaving: boolean) => {
    if (isLeaving) leavingItems.add(stack_id);
    else leavingItems.delete(stack_id);
    for (const row of rowsOfItem(stack_id)) row.classList.toggle("deleting", isLeaving);
  };
  mark(true);
  try {
    await account.proc.sync.removeItems!([stack_id]);
    leavingItems.delete(stack_id);
  } catch (error) {
    mark(false);
    throw error;
  }
}

/** Ignores a refusal by the server: the user has already been told. */
export function ignoreReportedError(error: unknown): void {
  if (!(error instanceof ProcedureError)) throw error;
}

/** Makes the button red, because a deletion can't be undone. */
export function markAsDestructive({ submitButton }: PromptHandle): void {
  submitButton?.removeClass("primary").addClass("danger");
}
