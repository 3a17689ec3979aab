/** Writing small files that must survive a crash at any moment: settings and protected values. */
import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";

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
    renameSync(unfinished, path);
  } catch (error) {
    rmSync(unfinished, { force: true });
    throw error;
  }
}
