/** For tests of files: another program reads them for a moment, as virus scanners do on Windows, and nobody can move them until then. */
type FileSystem = typeof import("node:fs");

let heldUntil = 0;

/** Has all files be read for so many milliseconds from now on. */
export function holdFiles(time: number): void {
  heldUntil = performance.now() + time;
}

/** What a test's `vi.mock` puts in the place of `node:fs`. */
export async function withHeldFiles(importOriginal: () => Promise<FileSystem>): Promise<FileSystem> {
  const fs = await importOriginal();
  const renameSync: FileSystem["renameSync"] = (from, to) => {
    if (performance.now() < heldUntil) throw Object.assign(new Error("operation not permitted"), { code: "EPERM" });
    fs.renameSync(from, to);
  };
  return { ...fs, renameSync };
}
