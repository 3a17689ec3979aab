/** The calculations for a list of names that can be extended, sorted and dragged: those of new folders */

/** The trimmed names without empty ones; none if the value isn't an array */
export function cleanFolderNames(names: unknown): string[] {
  return Array.isArray(names) ? names.map((name) => String(name ?? "").trim()).filter(Boolean) : [];
}

/** A copy with one name at another position */
export function moveFolderName(names: readonly string[], from: number, to: number): string[] {
  const moved = cleanFolderNames(names);
  const isPlace = (place: number) => Number.isInteger(place) && place >= 0 && place < moved.length;
  if (isPlace(from) && isPlace(to)) moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}

/**
 * The new index of an item that is dropped into a slot. Slot 0 is before the first item, the last slot after the last
 * one.
 */
export function moveTargetIndex(from: number, slot: number, count: number): number {
  if (![from, slot, count].every(Number.isInteger) || from < 0 || from >= count || slot < 0 || slot > count)
    return from;
  return slot > from ? slot - 1 : slot;
}
