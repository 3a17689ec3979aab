/** Loads the update engine, which is a separate file, once. If it is missing, only updates are affected. */
import { createRequire } from "node:module";
import { IS_MAC } from "../core/index.ts";
import type { UpdateEngine } from "./update-adapter.ts";

const load = createRequire(import.meta.url);
let engine: UpdateEngine | "missing" | undefined;

/** Returns the engine, or undefined if it can't be loaded. */
export function loadUpdateEngine(): UpdateEngine | undefined {
  if (!engine) {
    try {
      const program: typeof import("./update-engine.ts") = load("./update-engine.cjs");
      engine = program.createUpdateEngine(IS_MAC);
    } catch (error) {
      console.error("[Dovenix desktop updater] The update engine could not be loaded.", error);
      engine = "missing";
    }
  }
  return engine === "missing" ? undefined : engine;
}

/** Whether the engine could not be loaded */
export function isUpdateEngineMissing(): boolean {
  return engine === "missing";
}
