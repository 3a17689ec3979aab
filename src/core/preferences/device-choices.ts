/**
 * Choices that belong to this device: one for all that it shows, or one for each public collection, whose visitors have no
 * settings. Where nothing can be stored, a choice holds as long as its caller remembers it.
 */

/** The stored choice; null when there is none. */
export function readDeviceChoice(key: string): string | null {
  try {
    // Outside of a page there is no storage.
    return globalThis.localStorage?.getItem(key) ?? null;
  } catch (error) {
    console.warn(`The choice "${key}" could not be read.`, error);
    return null;
  }
}

/** Stores a choice, or with null forgets it. */
export function keepDeviceChoice(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch (error) {
    console.warn(`The choice "${key}" could not be kept.`, error);
  }
}

/** The open page's path as keys name it, to tell the choices of public collections apart. "" is the site's first page. */
export function pathInKeys(path = location.pathname): string {
  return path.replace(/\/+$/, "").toLowerCase();
}
