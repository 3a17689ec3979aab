/** Delays changes of height above a field in which the user is typing, so that the line doesn't move. */

/** The delay after the user leaves a field, so that a click still reaches its target. */
const CHANGE_DELAY = 300;

/** The field below an element, in the same details, in which the user is typing */
function writerBelow(element: Element): Element | undefined {
  const { activeElement: writer } = document;
  const isField = writer instanceof HTMLTextAreaElement || writer instanceof HTMLInputElement;
  if (!isField || element.contains(writer) || !element.closest(".linkDetails")?.contains(writer)) return undefined;
  const isBelow = element.compareDocumentPosition(writer) & Node.DOCUMENT_POSITION_FOLLOWING;
  return isBelow ? writer : undefined;
}

/** Runs a change of an element's height immediately, or as soon as the user isn't typing below it. */
export function whenNotTypingBelow(element: Element, signal: AbortSignal, change: () => void): void {
  const writer = writerBelow(element);
  if (!writer) {
    change();
    return;
  }
  const later = () => setTimeout(() => signal.aborted || whenNotTypingBelow(element, signal, change), CHANGE_DELAY);
  writer.addEventListener("blur", later, { once: true, signal });
}
