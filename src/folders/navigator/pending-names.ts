/** The arithmetic of a row of names that people add to, sort and drag: folders that are yet to be made. */

/** Trimmed, without empty ones. Anything but a list has none. */
export function cleanFolderNames(names: unknown): string[] {
  return Array.isArray(names) ? names.map((name) => String(name ?? "").trim()).filter(Boolean) : [];
}

/** A copy in which one name stands at another place. */
export function moveFolderName(names: readonly string[], from: number, to: number): string[] {
  const moved = cleanFolderNames(names);
  const isPlace = (place: number) => Number.isInteger(place) && place >= 0 && place < moved.length;
  if (isPlace(from) && isPlace(to)) moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}

/** Where an item lands that is dropped into a slot. Slot 0 lies before the first one, the last slot after the last one. */
export function moveTargetIndex(from: number, slot: number, count: number): number {
  if (![from, slot, count].every(Number.isInteger) || from < 0 || from >= count || slot < 0 || slot > count)
    return from;
  return slot > from ? slot - 1 : slot;
}
