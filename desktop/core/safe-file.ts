/** Writing small files that must survive a crash at any moment: settings and protected values. */
import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

/** How long other programs may keep a file where it is, in milliseconds. */
const LONGEST_HOLD = 1000;
/** What Windows answers then. */
const HELD: ReadonlySet<string | undefined> = new Set(["EPERM", "EACCES", "EBUSY"]);

/** Windows replaces no file that another program reads, and virus scanners read each new one for a moment. */
function renameOnceFree(from: string, to: string): void {
  for (const deadline = performance.now() + LONGEST_HOLD; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      // No pause: what is written next must not overtake this.
      if (!HELD.has((error as NodeJS.ErrnoException).code) || performance.now() > deadline) throw error;
    }
  }
}

/**
 * Replaces the file as a whole: whoever reads it, even after a crash in the middle, finds the old or the new content.
 * Missing folders are made; only the user can read the file.
 */
export function replaceFile(path: string, content: string): void {
  mkdirSync(dirname(path), { recursive: true });
  // In the same folder, because a rename is only atomic within one file system.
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
