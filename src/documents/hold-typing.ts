/**
 * Keeps what is typed while a new document is still being made, until somebody goes elsewhere: the lists would search for it, and
 * Enter would open what they find. The feature begins with the wish for a document, before all that it needs is loaded.
 */
export function holdTyping(signal: AbortSignal): () => string {
  // The entry of the menu that is closing, and later nothing.
  const places = new Set([document.activeElement, document.body]);
  let text = "";
  const hold = (event: KeyboardEvent) => {
    const { altKey, ctrlKey, isComposing, key, metaKey, repeat } = event;
    const isText = key.length === 1 || key === "Enter" || key === "Backspace";
    // Some letters need it, and it counts as two other keys.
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
