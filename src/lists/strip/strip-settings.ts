/** The two settings of the strip on small screens. The settings screen uses these functions. */
import { q } from "../../core/q/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";

/** In this layout, one panel fills the window. */
export const COMPACT_LAYOUT = "(max-width: 500px)";

const SNAP_KEY = "dovenix_column_snap";
const HAPTICS_KEY = "dovenix_column_haptics";

declare global {
  interface WindowEventMap {
    "dovenix-column-snap-change": CustomEvent<{ enabled: boolean }>;
    "dovenix-column-haptics-change": CustomEvent<{ enabled: boolean }>;
  }
}

/** Whether the row can snap to panels at all */
export function supportsColumnSnap(): boolean {
  return matchMedia(COMPACT_LAYOUT).matches;
}

/** Whether the row snaps with a stored choice of "1" or "0". Without a choice, it snaps on touch devices. */
export function snapsWith(stored: string | null): boolean {
  return supportsColumnSnap() && (stored === "1" || (stored !== "0" && q.is_touch_device()));
}

/** The stored value, "1" or "0"; null if nothing was chosen */
export function readColumnSnap(): Promise<string | null> {
  return syncStorageArea.get(SNAP_KEY);
}

export async function getColumnSnapEnabled(): Promise<boolean> {
  return snapsWith(await readColumnSnap());
}

/** Saves the setting and applies it to the strip. If it can't be saved, rejects and changes nothing. */
export async function setColumnSnapEnabled(enabled: boolean): Promise<void> {
  await syncStorageArea.set(SNAP_KEY, enabled ? "1" : "0");
  window.dispatchEvent(new CustomEvent("dovenix-column-snap-change", { detail: { enabled } }));
}

export async function getColumnHapticsEnabled(): Promise<boolean> {
  return (await syncStorageArea.get(HAPTICS_KEY)) !== "0";
}

/** Saves the setting and applies it to the strip. If it can't be saved, rejects and changes nothing. */
export async function setColumnHapticsEnabled(enabled: boolean): Promise<void> {
  await syncStorageArea.set(HAPTICS_KEY, enabled ? "1" : "0");
  window.dispatchEvent(new CustomEvent("dovenix-column-haptics-change", { detail: { enabled } }));
}
