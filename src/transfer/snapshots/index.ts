/** Web pages that are stored on this device */
export { makeSnapshotButtons } from "./feature.ts";
export { forgetSnapshots, SnapshotStore, snapshotKey, snapshotStore } from "./snapshot-store.ts";
