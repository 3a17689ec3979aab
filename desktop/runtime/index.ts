/**
 * Takes the place of the module `electron` where its binary can't be had: the part of its interface that our main process
 * uses, on a plain Chromium.
 */
import { createRequire, Module } from "node:module";
import { answerCommands } from "./control.ts";
import * as platformModule from "./platform-module.ts";

/** Packages such as the update engine ask for the module themselves; they get this one too. */
function replaceModule(): void {
  const require = createRequire(import.meta.url);
  const file = require.resolve("electron");
  require.cache[file] = Object.assign(new Module(file), { exports: platformModule, filename: file, loaded: true });
}

replaceModule();
answerCommands(platformModule);

export * from "./platform-module.ts";
