/**
 * `stackUpdate` lets a field save itself into a text of an item. The page shows every edit immediately, and a
 * `TextSaver` sends the text to the server one second after the last edit.
 */
import { locateStackItem, type StackRecord } from "../../shared/bookmarks/index.ts";
import type { EditableField } from "../../shared/protocol/index.ts";
import type { TextField } from "../core/focus/index.ts";
import { plugin } from "../core/q/index.ts";
import {
  AppState,
  onAccountChange,
  onUnsavedDiscarded,
  registerUnsaved,
  unsavedTextKey,
} from "../server/state/index.ts";
import { ItemField } from "./item-field.ts";
import { forEachAbandonedEdit, toTextState } from "./stored-edits.ts";
import { TextSaver, textSavers } from "./text-saver.ts";

declare module "../core/q/index.ts" {
  interface QChain<Entry> {
    /**
     * Saves every edit of the field. Its attributes "stack_id", "parent_id" and "name" identify the text. If `value` is
     * given, every edit saves that value instead of the field's own. To use the field for another item, first unbind
     * "input.stackUpdate" and remove the class "stackUpdate".
     */
    stackUpdate(value?: string): this;
  }
}

declare global {
  interface HTMLElement {
    /** Call this after setting the field's value from code, with the text that the server has. */
    _stackUpdateSyncValue?(value: string): void;
    /** Discards edits that aren't being saved yet. */
    _stackUpdateCancel?(): void;
    /** Saves now. Returns undefined if everything is saved; rejects if the save fails. */
    _stackUpdateFlush?(): Promise<unknown> | undefined;
    /** Returns the last text that the server is known to have. */
    _stackUpdateConfirmed?(): string;
    /**
     * Whether the field has edits that aren't saved, or an input method is composing. Its value must not be replaced
     * then.
     */
    _stackUpdateIsUnsaved?(): boolean;
  }
  interface HTMLElementEventMap {
    /** Fired on a field that saves itself when everything in it is saved */
    "dovenix-field-saved": Event;
  }
}

const fields = new WeakMap<Element, ItemField>();

/**
 * Saves the edits of the open account that earlier pages have stored on this device. Resolves when this page no longer
 * has to take care of them.
 */
export function restoreUnsavedEdits(): Promise<void> {
  return forEachAbandonedEdit(async (edit, key) => {
    const { name, stackId } = edit;
    const text = unsavedTextKey("edit", `${stackId}_${name}`);
    const record = locateStackItem(AppState.bookmarks.stack ?? {}, stackId)?.item;
    // The item can't be decrypted yet, so its texts can't be compared.
    if (record && !(await AppState.security!.decryptStack(record))) return;
    // Several windows may have stored edits of the same text, each with its own base. Restore one after the other. From
    // here on, nothing else may be awaited before the new saver exists, because all that wait continue together.
    for (let other = textSavers.get(text); other; other = textSavers.get(text)) await whenAborted(other.ended);
    // Another account may have been opened. While it loads there is no tree, and every item would seem to be deleted.
    if (AppState.bookmarks.sync === undefined || !key.startsWith(unsavedTextKey("edit", ""))) return;
    const shown = document.querySelector(`.stackUpdate[stack_id="${stackId}"][name="${name}"]`);
    const field = (shown && fields.get(shown)) ?? hiddenField(name, stackId, record);
    const saver = new TextSaver(field, { key, state: toTextState(edit, field) });
    saver.save()?.catch(() => {});
    await whenAborted(saver.ended);
  });
}

function hiddenField(name: EditableField, stackId: number, record?: StackRecord): ItemField {
  const element = document.createElement("textarea");
  Object.assign(element, { name, value: record?.[name] ?? "" });
  element.setAttribute("stack_id", String(stackId));
  element.setAttribute("parent_id", String(record?.parent_id));
  return new ItemField(element);
}

function whenAborted(signal: AbortSignal): Promise<unknown> {
  return new Promise((resolve) => {
    if (signal.aborted) resolve(undefined);
    signal.addEventListener("abort", resolve);
  });
}

/** Adds `stackUpdate` to chains. */
export function installStackUpdate(): void {
  const all = () => [...textSavers.values()];
  const holder = {
    count: () => textSavers.size,
    kept: () => all().filter((saver) => saver.isStored).length,
    save: () => Promise.all(all().map((saver) => saver.saveInBackground())),
    keep: () => Promise.all(all().map((saver) => saver.postpone())),
    drop() {
      for (const saver of all()) saver.drop();
    },
  };
  const { signal } = new AbortController();
  registerUnsaved(holder, signal);
  onAccountChange("items", ({ events }) => Promise.all(all().map((saver) => saver.handleEvents(events))), signal);
  onUnsavedDiscarded(holder.drop);
  AppState.bookmarks.setUnloading!(() => {
    for (const saver of all()) saver.leave();
  });
  plugin("stackUpdate", function (value) {
    const element = this[0] as TextField | undefined;
    if (!element || element.classList.contains("stackUpdate")) return this;
    element._stackUpdateCancel?.();
    const field = new ItemField(element, value);
    fields.set(element, field);
    // If the text is still being saved from a field that has been removed, this field continues the save.
    textSavers.get(field.key)?.reattachTo(field);
    const saver = () => (field.saver?.isFor(field) ? field.saver : undefined);
    element._stackUpdateSyncValue = (saved) => {
      saver()?.discard();
      field.saver = undefined;
      field.markSaved(saved);
    };
    element._stackUpdateCancel = () => saver()?.revert();
    element._stackUpdateFlush = () => saver()?.save();
    element._stackUpdateConfirmed = () => field.saver?.confirmed ?? field.shown;
    element._stackUpdateIsUnsaved = () => field.isComposing || (saver()?.isUnsaved ?? field.value !== field.shown);
    return this.addClass("stackUpdate").bind("input.stackUpdate compositionstart.stackUpdate", () => {
      const latest = textSavers.get(field.key);
      // While an input method is composing here, the text of another field can't be merged.
      if (latest && field.isComposing && !latest.isFor(field)) return;
      const own = latest ?? new TextSaver(field);
      own.attachTo(field);
      own.handleInput();
    });
  });
}
