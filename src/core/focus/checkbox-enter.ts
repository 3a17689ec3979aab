/** Lets Enter toggle a checkbox, as the space bar does. */

/** Makes Enter toggle a checkbox. Returns whether the event belonged to such a key press. */
export function toggleCheckboxOnEnter(event: KeyboardEvent): boolean {
  const { altKey, ctrlKey, isComposing, key, metaKey, repeat, target, type } = event;
  const isBox = target instanceof HTMLInputElement && target.type === "checkbox" && !target.disabled;
  if (key !== "Enter" || altKey || ctrlKey || metaKey || isComposing || !isBox) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (type === "keydown" && !repeat) target.click();
  return true;
}
