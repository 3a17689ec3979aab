/**
 * `*.test.ts` run in Node, then `*.page.test.ts` in a real Chromium. `*.app.test.ts`, which start whole programs with a
 * Chromium of their own, come last and fewer at a time: side by side they would wait for each other until they time out.
 */
import { availableParallelism } from "node:os";
import type { Plugin } from "vite";
import { defineConfig } from "vitest/config";
import { browserOptions } from "./tests/browser.ts";
import { pageBrowsers, pageModules } from "./tests/page-modules.ts";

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

/** What the documents of our pages begin with: the order of the layers, ahead of every style that a test loads. */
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
          // Each file has one of its own, which starts in half the time of a process.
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
          // What is tested runs in other processes: the test files of a worker can share one, and an application in it.
          isolate: false,
          maxWorkers: Math.ceil(availableParallelism() / 2),
          sequence: { groupOrder: 2 },
        },
      },
      {
        define: define(),
        plugins: [pageModules(), pageStyles],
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
