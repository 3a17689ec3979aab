/** The user's playback preferences: order, repeat and filter, stored on the device for each account */
import { type PlaybackMode, parseProviderFilter, playbackModes } from "../../../../shared/protocol/index.ts";
import { type KeySuffixedStorage, keySuffixedStorage } from "./key-suffixed-storage.ts";

/** The orders that go through a whole tree */
const FOLDER_ORDERS = ["recursive", "randomFolders", "shuffle"] as const;
export type FolderOrder = (typeof FOLDER_ORDERS)[number];
/** The orders that stay in one folder */
const THIS_FOLDER_ORDERS = ["folder", "folderShuffle"] as const;
export type ThisFolderOrder = (typeof THIS_FOLDER_ORDERS)[number];

export interface PlaybackPreferences {
  /** Null until the user has chosen one */
  mode: PlaybackMode | null;
  loop: boolean;
  providers: readonly string[];
}

/** Only valid values are stored. */
export interface PreferencesToSave {
  mode?: unknown;
  loop?: unknown;
  providers?: unknown;
  folderOrder?: unknown;
}

type Holder = Parameters<typeof keySuffixedStorage>[0];

const KEYS = {
  mode: "dovenix_media_order",
  loop: "dovenix_media_repeat",
  providers: "dovenix_media_providers",
  folderOrder: "dovenix_media_folder_order",
  thisFolderOrder: "dovenix_media_this_folder_order",
} as const;

function isOneOf<const Word>(words: readonly Word[], value: unknown): value is Word {
  return (words as readonly unknown[]).includes(value);
}

/** Whether an order goes through a whole tree */
export function isFolderOrderMode(mode: unknown): mode is FolderOrder {
  return isOneOf(FOLDER_ORDERS, mode);
}

/** Accessing a storage can throw at any time. The player then continues with the values it has. */
function withStorage(holder: Holder, hash: string, action: (storage: KeySuffixedStorage) => void): void {
  const storage = keySuffixedStorage(holder, hash);
  if (!storage) return;
  try {
    action(storage);
  } catch (error) {
    console.warn("[media center] The player's choices can't be read or stored on this device.", error);
  }
}

/** The last choices on this device */
export function readPlaybackPreferences(holder: Holder, hash: string): PlaybackPreferences {
  const preferences: PlaybackPreferences = { mode: null, loop: false, providers: [] };
  withStorage(holder, hash, (storage) => {
    const mode = storage.getItem(KEYS.mode);
    if (isOneOf(playbackModes, mode)) preferences.mode = mode;
    preferences.loop = storage.getItem(KEYS.loop) === "1";
    preferences.providers = parseProviderFilter(storage.getItem(KEYS.providers)) ?? [];
  });
  return preferences;
}

/** The order last used for a tree, or with `thisFolder` for a single folder */
export function readFolderOrder(holder: Holder, hash: string, thisFolder?: false): FolderOrder;
export function readFolderOrder(holder: Holder, hash: string, thisFolder: true): ThisFolderOrder;
export function readFolderOrder(holder: Holder, hash: string, thisFolder: boolean): FolderOrder | ThisFolderOrder;
export function readFolderOrder(holder: Holder, hash: string, thisFolder = false): FolderOrder | ThisFolderOrder {
  let order: FolderOrder | ThisFolderOrder = thisFolder ? "folder" : "recursive";
  withStorage(holder, hash, (storage) => {
    const stored = storage.getItem(thisFolder ? KEYS.thisFolderOrder : KEYS.folderOrder);
    if (isOneOf(thisFolder ? THIS_FOLDER_ORDERS : FOLDER_ORDERS, stored)) order = stored;
  });
  return order;
}

/** Stores the user's choices. */
export function savePlaybackPreferences(
  { folderOrder, loop, mode, providers }: PreferencesToSave,
  holder: Holder,
  hash: string,
): void {
  withStorage(holder, hash, (storage) => {
    if (isFolderOrderMode(folderOrder)) storage.setItem(KEYS.folderOrder, folderOrder);
    if (isOneOf(THIS_FOLDER_ORDERS, mode)) storage.setItem(KEYS.thisFolderOrder, mode);
    if (isOneOf(playbackModes, mode)) storage.setItem(KEYS.mode, mode);
    if (typeof loop === "boolean") storage.setItem(KEYS.loop, loop ? "1" : "0");
    const filter = parseProviderFilter(providers);
    if (filter) storage.setItem(KEYS.providers, filter.join(","));
  });
}
