/** Puts names and numbers into texts. */

/**
 * Puts values into the places that a text has for them: `{name}`, or `$1` in older texts. They go in to the letter,
 * whatever they look like; a place without a value stays.
 */
export function fill(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}|\$(\d)/g, (place: string, name?: string, digit?: string) => {
    const key = name ?? digit!;
    return Object.hasOwn(values, key) ? String(values[key]) : place;
  });
}
