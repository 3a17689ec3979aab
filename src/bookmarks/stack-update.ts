/**
 * `stackUpdate`, by which a field of the details view saves itself: the page shows an edit at once, and a `TextSaver` brings it to the
 * server a second after the last one.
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
import { eachEditLeft, writingOf } from "./kept-edits.ts";
import { TextSaver, textSavers } from "./text-saver.ts";

declare module "../core/q/index.ts" {
  interface QChain<Entry> {
    /**
     * Lets the field save itself into the item that its attributes "stack_id", "parent_id" and "name" tell; with a value,
     * every edit saves that one. To bind a field anew, unbind "input.stackUpdate" and take off the class "stackUpdate".
     */
    stackUpdate(value?: string): this;
  }
}

declare global {
  interface HTMLElement {
    /** Takes a value that was set from outside for the saved one. */
    _stackUpdateSyncValue?(value: string): void;
    /** Gives up the save that waits for its time. */
    _stackUpdateCancel?(): void;
    /** Saves at once. Answers nothing when everything is saved; rejects when the save fails. */
    _stackUpdateFlush?(): Promise<unknown> | undefined;
    /** The last value that the server has. */
    _stackUpdateConfirmed?(): string;
    /** Whether the field holds words that the server hasn't confirmed, or that are still being composed: nothing may replace them. */
    _stackUpdateIsUnsaved?(): boolean;
  }
  interface HTMLElementEventMap {
    /** A field that saves itself holds nothing that is left to save any more. Fired on the field. */
    "dovenix-field-saved": Event;
  }
}

const fields = new WeakMap<Element, ItemField>();

/**
 * Saves the edits that earlier pages of the open account have left on this device. Resolves when nobody in this page has to care for them
 * any more.
 */
export function restoreUnsavedEdits(): Promise<void> {
  return eachEditLeft(async (edit, key) => {
    const { name, stackId } = edit;
    const text = unsavedTextKey("edit", `${stackId}_${name}`);
    // Two windows may have left words of the same text. Each has gone on from another one.
    for (let other = textSavers.get(text); other; other = textSavers.get(text)) await over(other.ended);
    const record = locateStackItem(AppState.bookmarks.stack ?? {}, stackId)?.item;
    // Its texts may still be sealed, and say nothing then.
    if (record && !(await AppState.security!.decryptStack(record))) return;
    // Another account may be open by now, or about to: without a tree, every item would seem to have gone.
    if (AppState.bookmarks.sync === undefined || !key.startsWith(unsavedTextKey("edit", ""))) return;
    const shown = document.querySelector(`.stackUpdate[stack_id="${stackId}"][name="${name}"]`);
    const field = (shown && fields.get(shown)) ?? hiddenField(name, stackId, record);
    const saver = new TextSaver(field, { key, writing: writingOf(edit, field) });
    saver.save()?.catch(() => {});
    await over(saver.ended);
  });
}

function hiddenField(name: EditableField, stackId: number, record?: StackRecord): ItemField {
  const element = document.createElement("textarea");
  Object.assign(element, { name, value: record?.[name] ?? "" });
  element.setAttribute("stack_id", String(stackId));
  element.setAttribute("parent_id", String(record?.parent_id));
  return new ItemField(element);
}

function over(signal: AbortSignal): Promise<unknown> {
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
    kept: () => all().filter((saver) => saver.isKept).length,
    save: () => Promise.all(all().map((saver) => saver.saveRest())),
    keep: () => Promise.all(all().map((saver) => saver.keepRest())),
    drop() {
      for (const saver of all()) saver.drop();
    },
  };
  const { signal } = new AbortController();
  registerUnsaved(holder, signal);
  onAccountChange("items", ({ events }) => Promise.all(all().map((saver) => saver.hear(events))), signal);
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
    // Its words may not be there yet. Whoever still waits for a save needs its end.
    textSavers.get(field.key)?.offer(field);
    const saver = () => (field.saver?.isFor(field) ? field.saver : undefined);
    element._stackUpdateSyncValue = (saved) => {
      saver()?.forget();
      field.saver = undefined;
      field.take(saved);
    };
    element._stackUpdateCancel = () => saver()?.giveUp();
    element._stackUpdateFlush = () => saver()?.save();
    element._stackUpdateConfirmed = () => field.saver?.confirmed ?? field.shown;
    element._stackUpdateIsUnsaved = () => field.isComposing || (saver()?.isUnsaved ?? field.value !== field.shown);
    return this.addClass("stackUpdate").bind("input.stackUpdate compositionstart.stackUpdate", () => {
      const latest = textSavers.get(field.key);
      // What is composed here isn't anybody's yet, and words from another field can't come in.
      if (latest && field.isComposing && !latest.isFor(field)) return;
      const own = latest ?? new TextSaver(field);
      own.moveTo(field);
      own.edit();
    });
  });
}
