/**
 * Replaces the module `electron` on machines without Electron: the part of its API that our main process uses, on a
 * plain Chromium.
 */
import { createRequire, Module } from "node:module";
import { answerCommands } from "./control.ts";
import * as platformModule from "./platform-module.ts";

/** Packages such as the update engine require the module themselves. This makes them get the same replacement. */
function replaceModule(): void {
  const require = createRequire(import.meta.url);
  const file = require.resolve("electron");
  require.cache[file] = Object.assign(new Module(file), { exports: platformModule, filename: file, loaded: true });
}

replaceModule();
answerCommands(platformModule);

export * from "./platform-module.ts";
