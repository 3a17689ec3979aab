/**
 * Collects what is typed while a new document is being created, until the focus moves elsewhere. Otherwise the lists
 * would search for it, and Enter would open the result. Starts as soon as a document is requested, before its code is
 * loaded.
 */
export function bufferTyping(signal: AbortSignal): () => string {
  // The focus is on the menu entry while the menu closes, and later on the body.
  const places = new Set([document.activeElement, document.body]);
  let text = "";
  const hold = (event: KeyboardEvent) => {
    const { altKey, ctrlKey, isComposing, key, metaKey, repeat } = event;
    const isText = key.length === 1 || key === "Enter" || key === "Backspace";
    // Some characters need AltGr, which is reported as Ctrl and Alt.
    const isCommand = (altKey || ctrlKey || metaKey) && !event.getModifierState("AltGraph");
    if (!isText || isCommand || isComposing || !places.has(document.activeElement)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (key === "Backspace") text = text.slice(0, -1);
    else if (key !== "Enter") text += key;
    else if (!repeat) text += "\n";
  };
  window.addEventListener("keydown", hold, { capture: true, signal });
  return () => text;
}
