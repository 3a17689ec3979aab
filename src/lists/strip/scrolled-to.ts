/** The rule by which a list stays in view: how far up it is after it was scrolled. One that fits doesn't move, a longer one ends with its end. */
export function scrolledTo(top: number, by: number, height: number, room: number): number {
  return Math.max(0, Math.min(top + by, height - room));
}
