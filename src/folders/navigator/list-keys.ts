/** The keys for moving through a list whose field keeps the focus */

/** The index to which a key moves; -1 if nothing is selected or the list is empty */
export function nextListIndexForKey(key: string, index: number, count: number, wrap = false): number {
  if (!Number.isInteger(count) || count < 1) return -1;
  const last = count - 1;
  const current = Number.isInteger(index) ? index : -1;
  switch (key) {
    case "Home":
      return 0;
    case "End":
      return last;
    case "ArrowDown":
      if (current >= last) return wrap ? 0 : last;
      return Math.max(current + 1, 0);
    case "ArrowUp":
      if (current < 0) return last;
      return current === 0 ? (wrap ? last : 0) : Math.min(current - 1, last);
    default:
      return current;
  }
}
