/** Lets Enter toggle a checkbox, as the space bar does. */

/** Takes one press of Enter on a checkbox, from key down to key up. Answers whether the event was part of it. */
export function toggleCheckboxOnEnter(event: KeyboardEvent): boolean {
  const { altKey, ctrlKey, isComposing, key, metaKey, repeat, target, type } = event;
  const isBox = target instanceof HTMLInputElement && target.type === "checkbox" && !target.disabled;
  if (key !== "Enter" || altKey || ctrlKey || metaKey || isComposing || !isBox) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (type === "keydown" && !repeat) target.click();
  return true;
}
