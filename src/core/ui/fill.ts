/** Inserts names and numbers into texts. */

/**
 * Replaces placeholders with values: `{name}`, or `$1` in older texts. Values are inserted as they are, even if they
 * look like placeholders. A placeholder without a value stays.
 */
export function fill(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}|\$(\d)/g, (place: string, name?: string, digit?: string) => {
    const key = name ?? digit!;
    return Object.hasOwn(values, key) ? String(values[key]) : place;
  });
}
