/** Decides for each input whether the browser or the editor handles it. Installed by the editor. */
import { undoDirection } from "../../core/shortcuts/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";
import { installTextDrag } from "./drag-text.ts";
import { caretAt, endOf } from "./editor-fields.ts";
import type { EditorSelection } from "./editor-types.ts";
import { transfer } from "./paste.ts";
import { CARD, textHolder } from "./positions.ts";
import { joinFields, replaceRange } from "./structural-edits.ts";

/** The browser handles these itself, and the editor reads the result. Dictation has no type in Safari. */
const NATIVE = new Set([
  "",
  ...["insertText", "insertReplacementText", "insertCompositionText", "deleteCompositionText"],
  ...["insertFromComposition", "insertParagraph", "insertLineBreak"],
]);

/** Handles Backspace or Delete at the edge of a field, or beside a card. Returns whether it did. */
function deleteAtEdge(editor: ContinuousEditor, isForward: boolean): boolean {
  const range = editor.selectionRange()!;
  const { a, fields } = range;
  const field = fields[a.index]!;
  const sectionAt = (index: number) => editor.value.sections[fields[index]?.section ?? -1];
  const isCard = (index: number) => sectionAt(index)?.type === "bookmark";
  if (a.offset !== (isForward ? field.text.length : 0)) {
    if (!isCard(a.index)) return false;
    editor.removeBookmark(field.key);
    return true;
  }
  const next = a.index + (isForward ? 1 : -1);
  const neighbor = fields[next];
  if (!neighbor) return true;
  const isEmptyLine = (index: number) => {
    const type = sectionAt(index)?.type;
    return type !== undefined && type !== "list" && !fields[index]!.text;
  };
  const removeLine = (index: number, caret?: EditorSelection) => {
    const { sections, title } = editor.value;
    editor.commit({ title, sections: sections.toSpliced(fields[index]!.section, 1) }, caret);
  };
  if (isCard(next) && isEmptyLine(a.index)) {
    // Browsers show the caret beside a card only if there is no text.
    const other = a.index + (isForward ? -1 : 1);
    const text = isCard(other) ? undefined : fields[other];
    const beside = isForward ? text && endOf(text) : text && { key: text.key, offset: 0 };
    removeLine(a.index, caretAt(beside ?? { key: neighbor.key, offset: isForward ? 0 : 1 }));
  } else if (isCard(next)) editor.removeBookmark(neighbor.key, 1, editor.selection()!);
  else if (!isCard(a.index)) {
    const { next: value, selection } = joinFields(editor.value, fields, Math.min(a.index, next));
    editor.commit(value, selection);
  } else if (isEmptyLine(next)) removeLine(next);
  else editor.restoreSelection(caretAt(isForward ? { key: neighbor.key, offset: 0 } : endOf(neighbor)));
  return true;
}

/** Handles deletions that affect more than one field, because the browser would lose text or delete cards. */
function deleteBeyondField(editor: ContinuousEditor, event: InputEvent): boolean {
  const range = editor.selectionRange();
  if (!range) return false;
  const { a, b, fields } = range;
  const [start, end] = [fields[a.index]!, fields[b.index]!];
  if (start !== end || a.offset !== b.offset) {
    const selected = editor.value.sections.slice(Math.max(start.section, 0), end.section + 1);
    const isAllCards = start.section >= 0 && selected.every(({ type }) => type === "bookmark");
    // There is no text between a caret after one card and a caret before the next.
    if (isAllCards && a.offset === 0 && b.offset === 1) editor.removeBookmark(start.key, selected.length);
    else if (a.offset > 0 || b.offset < end.text.length) return editor.typeAcrossFields("");
    // Safari would delete the element of a field with all of its text.
    else editor.deleteSelection();
    return true;
  }
  const isForward = event.inputType.endsWith("Forward");
  if (!isForward && !event.inputType.endsWith("Backward")) return false;
  if (deleteAtEdge(editor, isForward)) return true;
  const [target] = event.getTargetRanges();
  const holder = textHolder(editor.element.querySelector(`[data-field="${CSS.escape(start.key)}"]`)!);
  if (!target || (holder.contains(target.startContainer) && holder.contains(target.endContainer))) return false;
  // The browser would delete a word or line beyond the end of the field, so delete only up to there.
  const [from, to] = isForward
    ? [a, { index: a.index, offset: start.text.length }]
    : [{ index: a.index, offset: 0 }, a];
  const edit = replaceRange({ fields, a: from, b: to, value: editor.value }, "");
  editor.commit(edit.next, edit.selection);
  return true;
}

function beforeInput(editor: ContinuousEditor, event: InputEvent): void {
  editor.inputSelection = editor.selection();
  const { cancelable, inputType: type } = event;
  const isFree = cancelable && !event.isComposing && !editor.composing;
  if (editor.readOnly) event.preventDefault();
  else if (isFree && (type === "insertParagraph" || type === "insertLineBreak")) {
    event.preventDefault();
    editor.insertBreak(type === "insertLineBreak");
  } else if (type === "historyUndo" || type === "historyRedo") {
    if (cancelable) {
      event.preventDefault();
      editor.undo(type === "historyRedo");
    }
  } else if (/^insertFrom(?:Paste|Drop|Yank)/.test(type)) {
    event.preventDefault();
    if (cancelable && event.dataTransfer) void transfer(editor, event, event.dataTransfer);
    else editor.trace("transfer", event, "unsupported");
  } else if (cancelable && type === "deleteByComposition") {
    // Safari replaces selected text in two steps, and would delete the whole element of a field between them.
    event.preventDefault();
    editor.deleteSelection();
  } else if (isFree && type === "insertText" && event.data && editor.typeAcrossFields(event.data)) {
    event.preventDefault();
  } else if (type.startsWith("delete")) {
    if (isFree && deleteBeyondField(editor, event)) event.preventDefault();
  } else if (!NATIVE.has(type)) {
    event.preventDefault();
    editor.trace("beforeinput", event, "blocked");
  }
  editor.trace("beforeinput", event, event.defaultPrevented ? "intercepted" : cancelable ? "native" : "unpreventable");
}

/** Moves the caret past the checkboxes of a checklist. Returns whether it did. */
export function navigateChecklistBoundary(editor: ContinuousEditor, event: KeyboardEvent): boolean {
  const isForward = event.key === "ArrowRight";
  if (!isForward && event.key !== "ArrowLeft") return false;
  if (event.ctrlKey || event.metaKey || event.altKey || event.isComposing || editor.composing) return false;
  const isCollapsed = editor.document.getSelection()?.isCollapsed;
  const selection = event.shiftKey || isCollapsed ? editor.selection() : null;
  if (!selection) return false;
  const fields = editor.fields();
  const index = fields.findIndex(({ key }) => key === selection.focus.key);
  const field = fields[index];
  const section = editor.value.sections[field?.section ?? -1];
  if (!field || section?.type !== "list" || section.style !== "checklist") return false;
  if (selection.focus.offset !== (isForward ? field.text.length : 0)) return false;
  event.preventDefault();
  const next = fields[index + (isForward ? 1 : -1)];
  const focus = next ? (isForward ? { key: next.key, offset: 0 } : endOf(next)) : selection.focus;
  editor.restoreSelection({ anchor: event.shiftKey ? selection.anchor : focus, focus });
  return true;
}

/**
 * Moves from a selected card to the next field. The browser can't place the caret in a card, and would skip a letter.
 */
function leaveCard(editor: ContinuousEditor, card: Element, event: KeyboardEvent): boolean {
  const isForward = event.key === "ArrowRight" || event.key === "ArrowDown";
  const isBackward = event.key === "ArrowLeft" || event.key === "ArrowUp";
  if (!(isForward || isBackward) || event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) return false;
  event.preventDefault();
  const fields = editor.fields();
  const index = fields.findIndex(({ key }) => key === card.getAttribute("data-field"));
  const next = fields[index + (isForward ? 1 : -1)];
  const nextCard = next && editor.cards.get(next.key);
  if (nextCard) nextCard.focus();
  else
    editor.restoreSelection(caretAt(next && isForward ? { key: next.key, offset: 0 } : endOf(next ?? fields[index]!)));
  return true;
}

/**
 * Moves the focus from a card to the text. Depending on the browser, this would select the title, or the selection is
 * missing because the card had the focus.
 */
function focusText(editor: ContinuousEditor, card: Element): void {
  const key = card.getAttribute("data-field");
  const selection = editor.selection() ?? { anchor: { key, offset: 0 }, focus: { key, offset: 1 } };
  const pageSelection = editor.document.getSelection()!;
  const { anchorNode, anchorOffset, focusNode, focusOffset, isCollapsed } = pageSelection;
  editor.element.focus({ preventScroll: true });
  // Words selected in the card can be copied.
  if (!isCollapsed) pageSelection.setBaseAndExtent(anchorNode!, anchorOffset, focusNode!, focusOffset);
  else editor.restoreSelection(selection);
}

function pressKey(editor: ContinuousEditor, event: KeyboardEvent): void {
  event.stopPropagation();
  const isOnBox = event.target instanceof HTMLInputElement;
  const card = event.target instanceof Element && event.target.matches(CARD) ? event.target : undefined;
  if (card && event.key !== "Tab" && event.key !== "Shift") {
    // A card has the focus only so that Tab reaches its buttons. All other keys belong to the text, in which it is
    // selected.
    focusText(editor, card);
    if (leaveCard(editor, card, event)) return;
    if (event.key === "Enter" && !editor.readOnly) {
      // Continues below the card. The user may have meant to open it, so Enter doesn't replace it.
      event.preventDefault();
      editor.restoreSelection(caretAt({ key: card.getAttribute("data-field")!, offset: 1 }));
      editor.typeAcrossFields("");
      return;
    }
  }
  if (!isOnBox && (navigateChecklistBoundary(editor, event) || editor.sectionControls?.keydown(event))) return;
  const direction = undoDirection(event);
  if (direction) {
    event.preventDefault();
    editor.undo(direction > 0);
  }
}

/** The checklist item that contains a node, unless the node is part of the item's text. */
function itemBesideText(node: Node | null): Element | undefined {
  const element = node instanceof Element ? node : node?.parentElement;
  const item = element?.closest("[data-list-style=checklist] > li");
  return item && !textHolder(item).contains(node) ? item : undefined;
}

function pressPointer(editor: ContinuousEditor, event: MouseEvent): void {
  const target = event.target as Element;
  if (itemBesideText(target)) event.preventDefault();
  const key = event.detail > 1 && !event.shiftKey ? target.closest("[data-field]")?.getAttribute("data-field") : null;
  const field = key ? editor.fields().find((candidate) => candidate.key === key) : undefined;
  // A double click selects a word, but an empty field has none.
  if (!field || (event.detail === 2 && field.text)) return;
  // The browser would select up to the start of the next field, and typing would merge the two.
  event.preventDefault();
  const selection: EditorSelection = { anchor: { key: field.key, offset: 0 }, focus: endOf(field) };
  editor.restoreSelection(selection);
}

/** Handles input in the editor until the signal aborts. */
export function installInput(editor: ContinuousEditor, signal: AbortSignal): void {
  editor.listen("beforeinput", (event) => beforeInput(editor, event));
  editor.listen("keydown", (event) => pressKey(editor, event));
  editor.listen("mousedown", (event) => pressPointer(editor, event));
  // On a control of a card, the browser would join the texts above and below with what is typed.
  const leaveControl = ({ ctrlKey, key, metaKey, target }: KeyboardEvent) => {
    const card = target instanceof Element && !target.matches(`${CARD}, input, textarea`) && target.closest(CARD);
    const isText = key.length === 1 && key !== " ";
    if (!card || ctrlKey || metaKey || !(isText || key === "Backspace" || key === "Delete")) return;
    focusText(editor, card);
    // Text continues below the card.
    if (isText) editor.restoreSelection(caretAt({ key: card.getAttribute("data-field")!, offset: 1 }));
  };
  editor.element.addEventListener("keydown", leaveControl, { capture: true, signal });
  editor.listen("paste", (event) => {
    event.preventDefault();
    if (event.clipboardData) void transfer(editor, event, event.clipboardData);
  });
  installTextDrag(editor);
  editor.document.addEventListener(
    "selectionchange",
    () => {
      const { anchorNode = null, focusNode = null } = editor.document.getSelection() ?? {};
      if (editor.composing || !editor.element.contains(anchorNode)) return;
      if (itemBesideText(anchorNode) || itemBesideText(focusNode)) editor.restoreSelection(editor.selection());
    },
    { signal },
  );
}
