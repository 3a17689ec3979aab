/** Detects when a key is pressed and released by itself, not as part of a shortcut. */

/**
 * Calls `callback` when the key is pressed by itself while the element has the focus. Returns a function that stops
 * this.
 */
export function watchLoneKey(element: HTMLElement, trigger: string, callback: () => void, view = window): () => void {
  const held = new Set<string>();
  let isArmed = false;
  const ended = new AbortController();
  const { signal } = ended;
  const reset = () => {
    isArmed = false;
    held.clear();
  };

  element.addEventListener(
    "keydown",
    (event) => {
      const { altKey, code, ctrlKey, isComposing, key, metaKey, repeat, shiftKey } = event;
      const name = code || key;
      const isAlone = !(held.size - Number(held.has(name))) && !(altKey || ctrlKey || shiftKey);
      // A repeated key was already held down elsewhere.
      isArmed = key === trigger && isAlone && !isComposing && !repeat && (!metaKey || key === "Meta");
      held.add(name);
    },
    { signal },
  );
  element.addEventListener(
    "keyup",
    ({ altKey, code, ctrlKey, isComposing, key, metaKey, shiftKey }) => {
      const isMeant = isArmed && key === trigger && !(altKey || ctrlKey || metaKey || shiftKey) && !isComposing;
      isArmed = false;
      if (key === trigger) held.clear();
      else held.delete(code || key);
      if (isMeant && element.ownerDocument.activeElement === element) callback();
    },
    { signal },
  );
  element.addEventListener("blur", reset, { signal });
  view.addEventListener("blur", reset, { signal });
  view.addEventListener("pointerdown", reset, { signal, capture: true });
  return () => {
    reset();
    ended.abort();
  };
}
