/** Two kinds of tests: `*.test.ts` run in Node, `*.page.test.ts` in a real Chromium. */
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium } from "./scripts/chromium.ts";

/** Made anew for each project: Vitest empties the record that it is given. */
const define = () => ({ __APP_VERSION__: JSON.stringify("0.0.0-test") });

export default defineConfig({
  test: {
    projects: [
      {
        define: define(),
        test: {
          name: "node",
          include: ["**/*.test.ts"],
          exclude: ["**/node_modules/**", "build/**", "**/*.page.test.ts"],
          testTimeout: 20_000,
        },
      },
      {
        define: define(),
        test: {
          name: "page",
          include: ["**/*.page.test.ts"],
          exclude: ["**/node_modules/**", "build/**"],
          browser: {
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
