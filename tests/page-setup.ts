/** Runs before every test file in Chromium; vitest.config.ts says why. */
import { commands } from "vitest/browser";

declare module "vitest/browser" {
  interface BrowserCommands {
    keepInterception(): Promise<void>;
  }
}

await commands.keepInterception();
