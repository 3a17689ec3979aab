/** What others may use of `src/transfer/snapshots/`: pages that are kept on this device. */
export { makeSnapshotButtons } from "./feature.ts";
export { forgetSnapshots, SnapshotStore, snapshotKey, snapshotStore } from "./snapshot-store.ts";
