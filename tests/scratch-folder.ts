/**
 * The folder for databases and for files that are written in tests of whole programs. It is removed after the last
 * test: a program can outlive the test that has started it, and Windows doesn't delete a database while the worker that
 * has used it is running.
 */
import { existsSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import type { TestProject } from "vitest/node";

declare module "vitest" {
  interface ProvidedContext {
    /** The folder for databases, and for files written by programs in tests of whole programs */
    scratchFolder: string;
  }
}

export async function setup({ provide }: TestProject): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), "dovenix-tests-"));
  provide("scratchFolder", folder);
  return async () => {
    // The last programs may still be writing files while they end.
    do {
      await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
      await setTimeout(300);
    } while (existsSync(folder));
  };
}
