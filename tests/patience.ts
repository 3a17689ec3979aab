/**
 * Runs before every test file. Increases the default time limit of `vi.waitFor`, because everything takes longer on a
 * busy machine.
 */
import { inject, vi } from "vitest";

declare module "vitest" {
  interface ProvidedContext {
    /** How long tests wait for a condition, in milliseconds */
    patience: number;
  }
}

const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: inject("patience"), ...(typeof options === "number" ? { timeout: options } : options) });
