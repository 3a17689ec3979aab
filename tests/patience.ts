/** Runs before every test file: on a busy machine, what `vi.waitFor` waits for takes longer than it does by default. */
import { inject, vi } from "vitest";

declare module "vitest" {
  interface ProvidedContext {
    /** How long tests wait for something, in milliseconds */
    patience: number;
  }
}

const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: inject("patience"), ...(typeof options === "number" ? { timeout: options } : options) });
