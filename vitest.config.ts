/**
 * `*.test.ts` run in Node, then `*.page.test.ts` in a real Chromium. `*.app.test.ts` start whole programs with their
 * own Chromium, so they run last and with fewer workers, because they would otherwise slow each other down until they
 * time out.
 */
import { availableParallelism } from "node:os";
import type { Plugin } from "vite";
import { defineConfig } from "vitest/config";
import { browserOptions } from "./tests/browser.ts";
import { pageBrowsers, pageModules } from "./tests/page-modules.ts";

/** Created for each project, because Vitest empties the object that it receives. */
const define = () => ({ __APP_VERSION__: JSON.stringify("0.0.0-test") });

/**
 * How long tests wait for a condition, in milliseconds. On a busy machine they should wait longer instead of failing.
 */
const TIMEOUT = 30_000;

const shared = {
  setupFiles: ["tests/patience.ts"],
  provide: { patience: TIMEOUT },
  expect: { poll: { timeout: TIMEOUT } },
  testTimeout: 60_000,
  hookTimeout: 60_000,
  // Real browsers and processes depend on the load of the machine. On CI, a second try keeps this from blocking a
  // correct change; locally, a failure is reported immediately.
  retry: process.env.CI ? 1 : 0,
};

/** Adds the order of CSS layers before every style that a test loads, as in our pages. */
const pageStyles: Plugin = {
  name: "page-styles",
  transformIndexHtml: () => [
    { tag: "link", attrs: { rel: "stylesheet", href: "/src/core/styles/layers.css" }, injectTo: "head-prepend" },
  ],
};

const NO_TESTS = ["**/node_modules/**", "build/**"];

export default defineConfig({
  test: {
    projects: [
      {
        define: define(),
        test: {
          ...shared,
          name: "node",
          include: ["**/*.test.ts"],
          exclude: [...NO_TESTS, "**/*.page.test.ts", "**/*.app.test.ts"],
          globalSetup: "tests/scratch-folder.ts",
          // Each file runs in its own thread, which starts twice as fast as a process
          pool: "threads",
        },
      },
      {
        define: define(),
        test: {
          ...shared,
          name: "program",
          include: ["**/*.app.test.ts"],
          exclude: NO_TESTS,
          globalSetup: "tests/scratch-folder.ts",
          // The tested code runs in other processes, so the test files of a worker can share one, including a running
          // application
          isolate: false,
          maxWorkers: Math.ceil(availableParallelism() / 2),
          sequence: { groupOrder: 2 },
        },
      },
      {
        define: define(),
        plugins: [pageModules(), pageStyles],
        // The test runner's own list of tests finds no files if the path of this folder contains parentheses. The first
        // run would then discover packages too late, and reload its tests.
        optimizeDeps: { entries: ["**/*.page.test.ts"] },
        test: {
          ...shared,
          name: "page",
          setupFiles: [...shared.setupFiles, "tests/fresh-storage.ts"],
          include: ["**/*.page.test.ts"],
          exclude: NO_TESTS,
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: pageBrowsers({ launchOptions: browserOptions() }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
    ],
  },
});
