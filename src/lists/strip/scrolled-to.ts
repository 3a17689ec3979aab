/**
 * Returns how far a sticky list is scrolled after a movement. A list that fits into the window doesn't move, and a
 * longer one stops at its end.
 */
export function scrolledTo(top: number, by: number, height: number, room: number): number {
  return Math.max(0, Math.min(top + by, height - room));
}
