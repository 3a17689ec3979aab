/** The shortcut that opens and closes the form for new bookmarks, as it was chosen on this device. */
import { localStorageArea } from "../storage/index.ts";
import { isApplePlatform, isZoomShortcut, normalizeShortcut, shortcutConflict } from "./accelerators.ts";

const KEY = "add-helper-shortcut";

let current: string | undefined;
let loading: Promise<string> | undefined;
/** Rises with each choice: what was read before it no longer counts. */
let choices = 0;

function standard(): string {
  return isApplePlatform() ? "Control+Equal" : "Alt+Equal";
}

/** The shortcut that holds now. */
export function getAddHelperShortcut(): string {
  return current ?? standard();
}

/** The same, once what is stored has been read. A read that has failed is tried again by the next call. */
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

/** Stores another one, which holds from now on. Rejects when it can't be stored. */
export async function saveAddHelperShortcut(accelerator: string): Promise<void> {
  await localStorageArea.set(KEY, accelerator);
  choices++;
  current = accelerator;
}
