/**
 * For tests of files: simulates another program that reads them for a moment, like virus scanners on Windows, so that
 * they can't be moved.
 */
type FileSystem = typeof import("node:fs");

let heldUntil = 0;

/** Simulates that all files are in use for this many milliseconds. */
export function lockFiles(time: number): void {
  heldUntil = performance.now() + time;
}

/** Returns the replacement for `node:fs`, for a test's `vi.mock`. */
export async function withLockedFiles(importOriginal: () => Promise<FileSystem>): Promise<FileSystem> {
  const fs = await importOriginal();
  const renameSync: FileSystem["renameSync"] = (from, to) => {
    if (performance.now() < heldUntil) throw Object.assign(new Error("operation not permitted"), { code: "EPERM" });
    fs.renameSync(from, to);
  };
  return { ...fs, renameSync };
}
