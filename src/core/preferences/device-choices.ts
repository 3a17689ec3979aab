/**
 * Choices that belong to this device: one for everything it shows, or one for each public collection, because visitors
 * have no settings. If storage isn't available, a choice lasts only as long as its caller remembers it.
 */

/** The stored choice, or null */
export function readDeviceChoice(key: string): string | null {
  try {
    // Outside a page there is no storage.
    return globalThis.localStorage?.getItem(key) ?? null;
  } catch (error) {
    console.warn(`The choice "${key}" could not be read.`, error);
    return null;
  }
}

/** Stores a choice, or deletes it if the value is null. */
export function storeDeviceChoice(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch (error) {
    console.warn(`The choice "${key}" could not be stored.`, error);
  }
}

/** The open page's path, to be used in storage keys for each public collection. "" is the site's first page. */
export function storageKeyPath(path = location.pathname): string {
  return path.replace(/\/+$/, "").toLowerCase();
}
