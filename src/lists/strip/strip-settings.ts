/** The two choices that people have about the strip on small screens. The settings screen reads and writes them here. */
import { q } from "../../core/q/index.ts";
import { syncStorageArea } from "../../core/storage/index.ts";

/** One sheet fills the window. */
export const COMPACT_LAYOUT = "(max-width: 500px)";

const SNAP_KEY = "dovenix_column_snap";
const HAPTICS_KEY = "dovenix_column_haptics";

declare global {
  interface WindowEventMap {
    "dovenix-column-snap-change": CustomEvent<{ enabled: boolean }>;
    "dovenix-column-haptics-change": CustomEvent<{ enabled: boolean }>;
  }
}

/** Whether the row can snap to panels at all. */
export function supportsColumnSnap(): boolean {
  return matchMedia(COMPACT_LAYOUT).matches;
}

/** Whether a stored choice, "1" or "0", lets the row snap. Without one it snaps for fingers. */
export function snapsWith(stored: string | null): boolean {
  return supportsColumnSnap() && (stored === "1" || (stored !== "0" && q.is_touch_device()));
}

/** The stored choice between "1" and "0"; null when nobody has made one. */
export function readColumnSnap(): Promise<string | null> {
  return syncStorageArea.get(SNAP_KEY);
}

export async function getColumnSnapEnabled(): Promise<boolean> {
  return snapsWith(await readColumnSnap());
}

/** Keeps the choice and tells the strip. Rejects, and changes nothing, when it can't be kept. */
export async function setColumnSnapEnabled(enabled: boolean): Promise<void> {
  await syncStorageArea.set(SNAP_KEY, enabled ? "1" : "0");
  window.dispatchEvent(new CustomEvent("dovenix-column-snap-change", { detail: { enabled } }));
}

export async function getColumnHapticsEnabled(): Promise<boolean> {
  return (await syncStorageArea.get(HAPTICS_KEY)) !== "0";
}

/** Keeps the choice and tells the strip. Rejects, and changes nothing, when it can't be kept. */
export async function setColumnHapticsEnabled(enabled: boolean): Promise<void> {
  await syncStorageArea.set(HAPTICS_KEY, enabled ? "1" : "0");
  window.dispatchEvent(new CustomEvent("dovenix-column-haptics-change", { detail: { enabled } }));
}
