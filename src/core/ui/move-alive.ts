/** Moves elements without an end to what lives in them: a player, a frame, the caret. */

interface LivingParent {
  moveBefore?(node: Node, before: Node | null): void;
}

/** Whether a frame stays loaded, and a video goes on, when its element gets another parent. */
export function canMoveAlive(): boolean {
  return "moveBefore" in Element.prototype;
}

/** Puts an element into another parent: alive, wherever both are in the page. */
export function moveAlive(parent: Node, element: Element, before: Node | null = null): void {
  const { moveBefore } = parent as LivingParent;
  if (!moveBefore || !parent.isConnected || !element.isConnected) {
    parent.insertBefore(element, before);
    return;
  }
  moveBefore.call(parent, element, before);
  // Chromium hides a film's own controls with such a move, until they are asked for anew.
  for (const film of element.querySelectorAll<HTMLMediaElement>("video[controls]")) {
    film.controls = false;
    film.controls = true;
  }
}
