/** Drags selected text to another place in the document, and drops text from elsewhere. */
import { newDocumentId } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";
import { draggedForms } from "./copy-selection.ts";
import { caretAt, rangeOf } from "./editor-fields.ts";
import type { EditingRange, EditorPoint, EditorSelection } from "./editor-types.ts";
import { transfer } from "./paste.ts";
import { replaceRange, withoutCardsAtEnds } from "./structural-edits.ts";

const DRAG_TYPE = "application/x-dovenix-document-words";

/** The drop position in the document without the dragged text. This allows moving the text in a single edit. */
function placeWithout(
  editor: ContinuousEditor,
  dragged: EditorSelection,
  place: EditorPoint,
): EditingRange | undefined {
  const fields = editor.fields();
  const { a, b } = rangeOf(fields, dragged);
  const { a: to } = rangeOf(fields, caretAt(place));
  const isBefore = to.index < a.index || (to.index === a.index && to.offset <= a.offset);
  const isBehind = to.index > b.index || (to.index === b.index && to.offset >= b.offset);
  if (!isBefore && !isBehind) return;
  const { next, selection } = replaceRange(withoutCardsAtEnds(editor.value, { fields, a, b }), "");
  // If the text is dropped into its own last field, its old position has moved.
  const { key, offset } = selection.anchor;
  const moved = isBehind && to.index === b.index ? { key, offset: offset + to.offset - b.offset } : place;
  return withoutCardsAtEnds(next, rangeOf(editor.fields(next), caretAt(moved)));
}

/** The selected text, with the keys of its fields */
function selectedTexts(editor: ContinuousEditor): string {
  const range = editor.selectionRange();
  if (!range) return "";
  const { a, b, fields } = range;
  const texts = fields.slice(a.index, b.index + 1).map(({ key, text }, index) => {
    const end = a.index + index === b.index ? b.offset : undefined;
    return [key, text.slice(index ? 0 : a.offset, end)];
  });
  return JSON.stringify(texts);
}

/** `dragged` is the selected text when the drag began, if it began in this editor. */
function drop(editor: ContinuousEditor, event: DragEvent, dragged?: string): void {
  event.preventDefault();
  const target = editor.document.caretPositionFromPoint(event.clientX, event.clientY);
  if (editor.readOnly || !event.dataTransfer) return;
  let to: EditingRange | undefined;
  if (target && editor.element.contains(target.offsetNode)) {
    const isMove = dragged !== undefined && !event.ctrlKey && !event.altKey;
    // The selection follows changes by others. If they have changed the dragged text itself, it isn't moved.
    if (isMove && selectedTexts(editor) !== dragged) return;
    const from = isMove ? editor.selection() : null;
    editor.element.focus({ preventScroll: true });
    editor.document.getSelection()?.collapse(target.offsetNode, target.offset);
    const place = from && editor.selection()?.anchor;
    if (place) {
      to = placeWithout(editor, from, place);
      if (!to) return;
    }
  }
  void transfer(editor, event, event.dataTransfer, to);
}

/** Handles dragging and dropping text until the editor is destroyed. */
export function installTextDrag(editor: ContinuousEditor): void {
  editor.listen("dragover", (event) => event.preventDefault());
  // If the dragged elements are redrawn, "dragend" may never fire. So the dragged data contains an id that identifies
  // the drag.
  let dragged: { readonly id: string; readonly texts: string } | undefined;
  editor.listen("dragstart", ({ dataTransfer }) => {
    dragged = { id: newDocumentId(), texts: selectedTexts(editor) };
    for (const [type, text] of Object.entries({ ...draggedForms(editor), [DRAG_TYPE]: dragged.id })) {
      dataTransfer?.setData(type, text);
    }
  });
  editor.listen("drop", (event) => {
    const isOwn = dragged && event.dataTransfer?.getData(DRAG_TYPE) === dragged.id;
    drop(editor, event, isOwn ? dragged!.texts : undefined);
  });
}
