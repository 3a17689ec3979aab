/** For whatever comes or goes by itself above a field: the line that somebody is writing stays where it is. */

/** From the moment when somebody leaves a field: a click that does so still has to reach what it is meant for. */
const REST = 300;

/** Whether somebody writes below an element, in the same details. */
function writerBelow(element: Element): Element | undefined {
  const { activeElement: writer } = document;
  const isField = writer instanceof HTMLTextAreaElement || writer instanceof HTMLInputElement;
  if (!isField || element.contains(writer) || !element.closest(".linkDetails")?.contains(writer)) return undefined;
  const isBelow = element.compareDocumentPosition(writer) & Node.DOCUMENT_POSITION_FOLLOWING;
  return isBelow ? writer : undefined;
}

/** Runs at once what changes an element's height, or as soon as nobody writes below it. */
export function keepingCursor(element: Element, signal: AbortSignal, change: () => void): void {
  const writer = writerBelow(element);
  if (!writer) {
    change();
    return;
  }
  const later = () => setTimeout(() => signal.aborted || keepingCursor(element, signal, change), REST);
  writer.addEventListener("blur", later, { once: true, signal });
}
