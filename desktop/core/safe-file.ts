/** Writes small files that have to survive a crash at any moment: settings and protected values. */
import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

/** How long to wait for other programs that are using a file, in milliseconds */
const MAX_WAIT = 1000;
/** The errors of Windows for a file that is in use */
const HELD: ReadonlySet<string | undefined> = new Set(["EPERM", "EACCES", "EBUSY"]);

/** Windows can't replace a file while another program reads it, and virus scanners read every new file. */
function renameOnceFree(from: string, to: string): void {
  for (const deadline = performance.now() + MAX_WAIT; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      // This blocks on purpose, so that the next write can't overtake this one.
      if (!HELD.has((error as NodeJS.ErrnoException).code) || performance.now() > deadline) throw error;
    }
  }
}

/**
 * Replaces a file as a whole: readers find either the old or the new content, even after a crash. Creates missing
 * folders. Only the user can read the file.
 */
export function replaceFile(path: string, content: string): void {
  mkdirSync(dirname(path), { recursive: true });
  // In the same folder, because renaming is only atomic within a file system
  const unfinished = `${path}.new`;
  try {
    const file = openSync(unfinished, "w", 0o600);
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameOnceFree(unfinished, path);
  } catch (error) {
    rmSync(unfinished, { force: true });
    throw error;
  }
}
