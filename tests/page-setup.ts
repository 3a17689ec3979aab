/** Runs before every test file in Chromium; vitest.config.ts says why. */
import { commands } from "vitest/browser";
// Ahead of every style that a test loads.
import "../src/core/styles/layers.css";

declare module "vitest/browser" {
  interface BrowserCommands {
    keepInterception(): Promise<void>;
  }
}

await commands.keepInterception();
