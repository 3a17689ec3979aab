/** The shortcut that opens and closes the form for new bookmarks, stored on this device */
import { localStorageArea } from "../storage/index.ts";
import { isApplePlatform, isZoomShortcut, normalizeShortcut, shortcutConflict } from "./accelerators.ts";

const KEY = "add-helper-shortcut";

let current: string | undefined;
let loading: Promise<string> | undefined;
/** Increases with each choice. Values that were read before it are outdated. */
let choices = 0;

function standard(): string {
  return isApplePlatform() ? "Control+Equal" : "Alt+Equal";
}

/** The current shortcut */
export function getAddHelperShortcut(): string {
  return current ?? standard();
}

/** The current shortcut, after the stored one has been read. If reading fails, the next call tries again. */
export async function loadAddHelperShortcut(): Promise<string> {
  loading ??= read();
  await loading;
  return getAddHelperShortcut();
}

async function read(): Promise<string> {
  const before = choices;
  try {
    const stored = normalizeShortcut((await localStorageArea.get(KEY)) ?? "");
    const isUsable = stored && !isZoomShortcut(stored) && !shortcutConflict(stored);
    if (before === choices) current = isUsable ? stored : standard();
  } catch (error) {
    if (before === choices) loading = undefined;
    throw error;
  }
  return getAddHelperShortcut();
}

/** Stores a new shortcut, which applies immediately. Rejects if it can't be stored. */
export async function saveAddHelperShortcut(accelerator: string): Promise<void> {
  await localStorageArea.set(KEY, accelerator);
  choices++;
  current = accelerator;
}
