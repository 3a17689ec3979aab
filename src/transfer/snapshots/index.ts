/** Web pages that are stored on this device */
export { makeSnapshotButtons } from "./feature.ts";
export { forgetSnapshots, snapshotStore } from "./snapshot-store.ts";
