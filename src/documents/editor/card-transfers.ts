/** Selects, copies and moves bookmark cards as a whole. The editor installs this itself. */
import { type DocumentValue, newDocumentId } from "../model/index.ts";
import type { ContinuousEditor } from "./continuous-editor.ts";
import { copyDocumentSelection } from "./copy-selection.ts";
import type { EditorSelection } from "./editor-types.ts";
import { transfer } from "./paste.ts";
import { CARD } from "./positions.ts";

const INTERACTIVE = "button, a, input, .linkDetailsURL, .document-bookmark-title span, .media-details-anchor";
const DRAG_TYPE = "application/x-dovenix-document-section";
const DROP_GAP = "is-drop-gap";

const asElement = (target: EventTarget | null) => (target instanceof Element ? target : null);
const isInteractive = (target: Element) => target.closest(INTERACTIVE) !== null;

/** Returns the value with a card moved to another gap. It gets a new id, so that undo recognizes the move. */
export function moveCard(
  value: DocumentValue,
  sectionId: string,
  gap: number,
): { next: DocumentValue; selection: EditorSelection } | undefined {
  const index = value.sections.findIndex(({ id, type }) => id === sectionId && type === "bookmark");
  const isGap = Number.isInteger(gap) && gap >= 0 && gap <= value.sections.length;
  if (index < 0 || !isGap || gap === index || gap === index + 1) return;
  const moved = { ...value.sections[index]!, id: newDocumentId() };
  const sections = value.sections.toSpliced(index, 1).toSpliced(gap > index ? gap - 1 : gap, 0, moved);
  const selection = { anchor: { key: moved.id, offset: 0 }, focus: { key: moved.id, offset: 1 } };
  return { next: { title: value.title, sections }, selection };
}

/** Installs all listeners. Returns the function that removes them. */
export function installBookmarkTransfers(editor: ContinuousEditor): () => void {
  const { container, document, element } = editor;
  const ending = new AbortController();
  const { signal } = ending;
  let dragged: string | undefined;
  let highlighted: Element | undefined;
  let selected: Element | undefined;
  let isPressed = false;

  const cardOf = (target: EventTarget | null) => {
    const card = asElement(target)?.closest<HTMLElement>(CARD);
    return card && element.contains(card) ? card : null;
  };
  let isSelecting = false;
  const select = (card: HTMLElement) => {
    isSelecting = true;
    const range = document.createRange();
    range.selectNode(card);
    const selection = document.getSelection();
    selection?.removeAllRanges();
    selection?.addRange(range);
    // Safari already draws the selection before the event, in colors that depend on the mark.
    markSelected();
    // Setting the selection focuses the whole text, from which Tab wouldn't reach the card's buttons.
    card.focus({ preventScroll: true });
    isSelecting = false;
  };
  const highlight = (button?: Element) => {
    if (button === highlighted) return;
    highlighted?.classList.remove(DROP_GAP);
    button?.classList.add(DROP_GAP);
    highlighted = button;
  };
  const gapAt = (event: DragEvent): number => {
    const button = asElement(event.target)?.closest<HTMLElement>("[data-insertion]");
    if (button) return Number(button.dataset.insertion);
    let [low, high] = [1, element.children.length];
    while (low < high) {
      const middle = Math.floor((low + high) / 2);
      const { height, top } = element.children[middle]!.getBoundingClientRect();
      if (event.clientY < top + height / 2) high = middle;
      else low = middle + 1;
    }
    return low - 1;
  };

  const markSelected = () => {
    const selection = document.getSelection();
    const range = selection?.rangeCount === 1 ? selection.getRangeAt(0) : undefined;
    const isOne =
      range?.startContainer === element && range.endContainer === element && range.endOffset === range.startOffset + 1;
    const node = isOne ? element.childNodes[range.startOffset] : undefined;
    const card = node instanceof Element && node.matches(CARD) ? node : undefined;
    if (card === selected) return;
    selected?.removeAttribute("data-card-selected");
    card?.setAttribute("data-card-selected", "");
    selected = card;
  };
  document.addEventListener("selectionchange", markSelected, { signal });

  container.addEventListener(
    "focusin",
    ({ target }) => {
      const card = cardOf(target);
      // Changing the selection while the pointer is pressed would prevent a drag. In that case, the click selects the
      // card.
      if (card && card === target && !isPressed && !isSelecting) select(card);
    },
    { signal },
  );
  container.addEventListener(
    "click",
    ({ shiftKey, target }) => {
      const card = cardOf(target);
      if (!card || shiftKey || isInteractive(target as Element)) return;
      select(card);
    },
    { signal },
  );
  for (const type of ["copy", "cut"] as const) {
    container.addEventListener(type, (event) => copyDocumentSelection(editor, event), { signal });
  }
  container.addEventListener(
    "paste",
    (event) => {
      const isOnCard = event.target !== null && cardOf(event.target) === event.target;
      if (isOnCard && event.clipboardData) void transfer(editor, event, event.clipboardData);
    },
    { signal },
  );

  container.addEventListener(
    "pointerdown",
    ({ shiftKey, target }) => {
      const card = cardOf(target);
      isPressed = true;
      // The browser regards the start of the next line as part of the selected card, and would leave the caret there.
      if (selected && !card && !shiftKey) document.getSelection()?.removeAllRanges();
      if (card) card.draggable = !editor.readOnly && !isInteractive(target as Element);
    },
    { signal },
  );
  for (const type of ["pointerup", "pointercancel"] as const) {
    document.addEventListener(
      type,
      () => {
        isPressed = false;
      },
      { capture: true, signal },
    );
  }
  container.addEventListener(
    "dragstart",
    (event) => {
      const card = cardOf(event.target);
      if (
        !card?.draggable ||
        !event.dataTransfer ||
        (event.target !== card && isInteractive(event.target as Element))
      ) {
        return;
      }
      dragged = card.dataset.section;
      event.dataTransfer.clearData();
      event.dataTransfer.setData(DRAG_TYPE, "1");
      event.dataTransfer.effectAllowed = "move";
    },
    { signal },
  );
  container.addEventListener(
    "dragover",
    (event) => {
      if (!dragged) return;
      event.preventDefault();
      event.stopPropagation();
      if (event.dataTransfer) event.dataTransfer.dropEffect = "move";
      editor.sectionControls?.layer.classList.remove("is-typing");
      highlight(editor.sectionControls?.buttons[gapAt(event)]);
    },
    { capture: true, signal },
  );
  container.addEventListener(
    "drop",
    (event) => {
      if (!dragged) return;
      event.preventDefault();
      event.stopPropagation();
      const move = editor.readOnly ? undefined : moveCard(editor.value, dragged, gapAt(event));
      dragged = undefined;
      highlight();
      element.focus({ preventScroll: true });
      if (move) editor.commit(move.next, move.selection);
    },
    { capture: true, signal },
  );
  container.addEventListener(
    "dragleave",
    ({ relatedTarget }) => {
      if (!container.contains(relatedTarget as Node | null)) highlight();
    },
    { signal },
  );
  container.addEventListener(
    "dragend",
    () => {
      dragged = undefined;
      highlight();
    },
    { signal },
  );
  return () => {
    ending.abort();
    highlight();
  };
}
