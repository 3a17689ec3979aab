/**
 * `*.test.ts` run in Node and `*.page.test.ts` in a real Chromium. Tests that start whole programs, with a Chromium of
 * their own, come after the others and few at a time: side by side they would wait for each other until they time out.
 */
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import type { BrowserCommand } from "vitest/node";
import { findChromium } from "./scripts/chromium.ts";

/** Made anew for each project: Vitest empties the record that it is given. */
const define = () => ({ __APP_VERSION__: JSON.stringify("0.0.0-test") });

/** How long tests wait for something. A busy machine makes them wait, not fail. */
const PATIENCE = 30_000;

const shared = {
  setupFiles: ["tests/patience.ts"],
  provide: { patience: PATIENCE },
  expect: { poll: { timeout: PATIENCE } },
  testTimeout: 60_000,
  hookTimeout: 60_000,
  // Real browsers and processes depend on what else the machine does. A second try keeps that from stopping a sound change
  // where changes are taken in; whoever works on a test sees it fail at once.
  retry: process.env.CI ? 1 : 0,
};

/** Browser contexts in which a request is held back on its way, whether or not a module is replaced at the moment. */
const intercepted = new WeakSet<object>();

/**
 * Modules are replaced on their way to the page. That must not be switched off between two test files: the switching off of
 * one can overtake the switching on of the next, which then gets the real module.
 */
const keepInterception: BrowserCommand<[]> = async ({ context }) => {
  if (intercepted.has(context)) return;
  intercepted.add(context);
  await context.route("**/no-such-module", (route) => route.abort());
};

const PROGRAM_TESTS = ["**/*.app.test.ts", "tests/**/*.test.ts", "local-server/main.test.ts"];

export default defineConfig({
  test: {
    projects: [
      {
        define: define(),
        test: {
          ...shared,
          name: "node",
          include: ["**/*.test.ts"],
          exclude: ["**/node_modules/**", "build/**", "**/*.page.test.ts", ...PROGRAM_TESTS],
        },
      },
      {
        define: define(),
        test: {
          ...shared,
          name: "program",
          include: PROGRAM_TESTS,
          exclude: ["**/*.page.test.ts"],
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
      {
        define: define(),
        test: {
          ...shared,
          name: "page",
          include: ["**/*.page.test.ts"],
          exclude: ["**/node_modules/**", "build/**"],
          setupFiles: [...shared.setupFiles, "tests/page-setup.ts"],
          browser: {
            commands: { keepInterception },
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
    ],
  },
});
