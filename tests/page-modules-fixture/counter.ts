let count = 0;

/** Counts calls, to show that all modules in a page share this one. */
export function next(): number {
  return ++count;
}
