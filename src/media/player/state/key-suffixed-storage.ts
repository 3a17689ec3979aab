/** Data that the player stores on the device separately for each account */

export type KeySuffixedStorage = Pick<Storage, "getItem" | "setItem" | "removeItem">;

/** The holder's local storage, with ":" and the suffix added to each key. Null without a suffix or a storage. */
export function keySuffixedStorage(
  holder: { readonly localStorage?: Storage },
  suffix: string | null | undefined,
  warn: (message: string, error: unknown) => void = console.warn,
): KeySuffixedStorage | null {
  if (!suffix) return null;
  try {
    const storage = holder.localStorage;
    if (!storage) return null;
    const named = (key: string) => `${key}:${suffix}`;
    return {
      getItem: (key) => storage.getItem(named(key)),
      setItem: (key, value) => storage.setItem(named(key), value),
      removeItem: (key) => storage.removeItem(named(key)),
    };
  } catch (error) {
    warn("[media center] The player's choices can't be stored on this device.", error);
    return null;
  }
}
