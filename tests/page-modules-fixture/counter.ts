let count = 0;

/** Shows who shares this module: everybody in a page does. */
export function next(): number {
  return ++count;
}
