/**
 * Copies and deletes files one by one. On Windows, several versions of Node can't handle whole folders if the path
 * contains letters such as "é", as many user names do: `cpSync` ends the program without a message, and `rmSync`
 * deletes nothing.
 */
import { copyFileSync, lstatSync, mkdirSync, readdirSync, renameSync, rmdirSync, statSync, unlinkSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout } from "node:timers/promises";

/** How long to retry while other programs use a folder, in milliseconds */
const MAX_WAIT = 5000;
const PAUSE = 50;

/** Copies a file or a folder with its content, and overwrites what is there. */
export function copy(from: string, to: string): void {
  if (statSync(from).isDirectory()) {
    for (const name of readdirSync(from)) copy(join(from, name), join(to, name));
  } else {
    mkdirSync(dirname(to), { recursive: true });
    copyFileSync(from, to);
  }
}

/** Deletes a file or a folder with its content, if it exists. */
export function remove(path: string): void {
  if (lstatSync(path, { throwIfNoEntry: false })?.isDirectory()) {
    for (const name of readdirSync(path)) remove(join(path, name));
    rmdirSync(path);
    return;
  }
  try {
    unlinkSync(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
}

/**
 * Renames a folder. Windows refuses this while another program reads one of its files, and virus scanners read every
 * new file.
 */
export async function move(from: string, to: string): Promise<void> {
  for (const deadline = Date.now() + MAX_WAIT; ; await setTimeout(PAUSE)) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      const isHeld = /^(?:EPERM|EACCES|EBUSY)$/.test((error as NodeJS.ErrnoException).code ?? "");
      if (!isHeld || Date.now() > deadline) throw error;
    }
  }
}
