/**
 * Makes sure that only one build runs at a time, because two commands started together would otherwise write the same
 * files.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { remove } from "./files.ts";

const PAUSE = 200;

function isAlive(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch {
    return false;
  }
}

function take(lock: string): boolean {
  try {
    writeFileSync(lock, String(process.pid), { flag: "wx" });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    return false;
  }
}

/** Returns the process id of the lock's owner, or 0 if the lock is just being written or removed. */
function holder(lock: string): number {
  try {
    return Number(readFileSync(lock, "utf8"));
  } catch {
    return 0;
  }
}

/** Runs the work when no other process in this folder is doing the same. */
export async function alone<Result>(folder: string, work: () => Promise<Result>): Promise<Result> {
  mkdirSync(folder, { recursive: true });
  const lock = join(folder, "lock");
  while (!take(lock)) {
    const pid = holder(lock);
    // A build that was killed leaves its lock behind.
    if (pid && !isAlive(pid)) remove(lock);
    else await setTimeout(PAUSE);
  }
  try {
    return await work();
  } finally {
    remove(lock);
  }
}
