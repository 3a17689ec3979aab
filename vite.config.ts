/**
 * How the pages are built, and served during development: every page document in `src/pages/`, with lazily loaded
 * screens.
 */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const { version } = JSON.parse(readFileSync(fromHere("package.json"), "utf8")) as { version: string };

/** The page documents of the application. To add one, add its name here and create `src/pages/<name>.html`. */
export const PAGES = ["index", "snapshot", "empty-player", "shared-widget"];

/**
 * Scripts with a fixed address: the service worker for ordinary browsers, and the script that apps load for their
 * settings
 */
const NAMED_SCRIPTS = { sw_cached: "src/reminders/worker/sw_cached.ts", "apps-sdk": "src/server/requests/apps-sdk.ts" };

export default defineConfig({
  root: fromHere("src/pages"),
  publicDir: false,
  // The addresses of our programs in shops and profiles, which `src/core/addresses/outside-links.ts` reads, and the
  // push services, which `src/reminders/push-subscription.ts` reads
  envPrefix: ["DOVENIX_LINK_", "DOVENIX_PUSH_"],
  define: { __APP_VERSION__: JSON.stringify(version) },
  // Workers load some of their modules lazily, like pages
  worker: { format: "es" },
  build: {
    outDir: fromHere("build/desktop-dist"),
    emptyOutDir: true,
    target: ["chrome140", "firefox140", "safari18.2"],
    // Licenses require that their notices are distributed with the code. `scripts/build.ts` adds those that don't
    // belong to a module
    license: { fileName: "licenses/packages.md" },
    // The private scheme doesn't support preloading, and our files are loaded from the disk anyway
    modulePreload: { polyfill: false },
    assetsInlineLimit: 2048,
    // In kB. The library for DASH streams is larger than everything else, and only loaded for such streams
    chunkSizeWarningLimit: 900,
    rollupOptions: {
      input: [
        ...PAGES.map((page) => fromHere(`src/pages/${page}.html`)),
        ...Object.values(NAMED_SCRIPTS).map(fromHere),
      ],
      // A worker can only control pages next to and below it
      output: { entryFileNames: ({ name }) => (name in NAMED_SCRIPTS ? "[name].js" : "assets/[name]-[hash].js") },
    },
  },
});
