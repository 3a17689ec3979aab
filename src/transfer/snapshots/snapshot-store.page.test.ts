import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { SnapshotStore, snapshotKey } from "./snapshot-store.ts";

const KEY = snapshotKey("ab12", 17);
let stores: SnapshotStore[] = [];

/** A store, as another window has it */
async function openStore(): Promise<SnapshotStore> {
  const store = new SnapshotStore();
  stores.push(store);
  await store.ready();
  return store;
}

beforeEach(async () => {
  localStorage.clear();
  const store = await openStore();
  for (const key of store.getKeys()) await store.removeSnapshot(key);
});

afterEach(() => {
  for (const { refSyncLoop } of stores) clearInterval(refSyncLoop!);
  stores = [];
  vi.restoreAllMocks();
});

it("stores pages for all windows, which notice each other's changes", async () => {
  const [one, other] = [await openStore(), await openStore()];
  const changed = vi.fn();
  other.setOnSyncChangeCallback(changed);
  await one.bigStore.set(KEY, "<h1>Moss</h1>");
  one.addSnapshotKey(KEY);
  expect([await one.hasSnapshot(KEY), await other.hasSnapshot(KEY), await other.checkForSyncChange()]).toEqual([
    ...[true, false, false],
  ]);
  await one.bumpSyncIndex();
  expect([await other.checkForSyncChange(), other.getKeys(), changed.mock.calls.length]).toEqual([true, [KEY], 1]);

  // This window has missed a change of the other one. Its next number must still be higher.
  localStorage.setItem("data-snapshot", '{"sync_index":9}');
  await one.removeSnapshot(KEY);
  await one.bumpSyncIndex();
  await expect.poll(() => other.getKeys()).toEqual([]);
  expect(localStorage.getItem("data-snapshot")).toBe('{"sync_index":10}');
  localStorage.setItem("data-snapshot", "no record");
  expect(await other.checkForSyncChange()).toBe(false);
});

it("returns a page as a separate document, and undefined for an unknown key", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const store = await openStore();
  await store.bigStore.set(KEY, "<meta charset='latin1'><h1>Möhren</h1>");
  const address = (await store.getSnapshotUrl(KEY))!;
  const frame = document.createElement("iframe");
  frame.src = address;
  document.body.append(frame);
  await expect.poll(() => frame.contentDocument?.querySelector("h1")?.textContent).toBe("Möhren");
  frame.remove();
  URL.revokeObjectURL(address);

  await store.bigStore.set(KEY, "");
  expect(await store.getSnapshotUrl(KEY)).toBeUndefined();
  expect(error).toHaveBeenCalledWith("Snapshot not found or invalid:", KEY);

  expect(
    ["snapshot-ab12-17", "SNAPSHOT-AB12-17", "snapshot-ab_12-1", "snapshot-ab12-", ""].map(store.validateKey),
  ).toEqual([true, true, false, false, false]);
  await expect(store.removeSnapshot("other")).rejects.toThrow("Invalid key provided to removeSnapshot: other");
});
