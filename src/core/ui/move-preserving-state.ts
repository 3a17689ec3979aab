/** Moves elements without resetting their state: a player, a frame, the caret. */

interface LivingParent {
  moveBefore?(node: Node, before: Node | null): void;
}

/** Whether a frame stays loaded, and a video keeps playing, when its element is moved to another parent */
export function canMovePreservingState(): boolean {
  return "moveBefore" in Element.prototype;
}

/** Moves an element to another parent, preserving its state if both are in the page. */
export function movePreservingState(parent: Node, element: Element, before: Node | null = null): void {
  const { moveBefore } = parent as LivingParent;
  if (!moveBefore || !parent.isConnected || !element.isConnected) {
    parent.insertBefore(element, before);
    return;
  }
  // Chromium hides the native controls of a video that is moved with them, and never frees its memory.
  const films = element.querySelectorAll<HTMLMediaElement>("video[controls]");
  for (const film of films) film.controls = false;
  moveBefore.call(parent, element, before);
  for (const film of films) film.controls = true;
}
