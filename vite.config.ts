/** How the pages are built and served while editing: every page document of `src/pages/`, with lazy screens. */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const { version } = JSON.parse(readFileSync(fromHere("package.json"), "utf8")) as { version: string };

/** Page documents of the application; each further one is named here and has its own `src/pages/<name>.html`. */
export const PAGES = ["index", "snapshot", "empty-player", "shared-widget"];

/** Scripts that others know by their address: the service worker of ordinary browsers, and what apps load for their settings. */
const NAMED_SCRIPTS = { sw_cached: "src/reminders/worker/sw_cached.ts", "apps-sdk": "src/server/requests/apps-sdk.ts" };

export default defineConfig({
  root: fromHere("src/pages"),
  publicDir: false,
  // Where shops and profiles elsewhere have our programs: `src/core/addresses/outside-links.ts` reads them. And whose push
  // messages browsers take: `src/reminders/push-subscription.ts`.
  envPrefix: ["DOVENIX_LINK_", "DOVENIX_PUSH_"],
  define: { __APP_VERSION__: JSON.stringify(version) },
  // Workers load parts of theirs when they need them, as pages do.
  worker: { format: "es" },
  build: {
    outDir: fromHere("build/desktop-dist"),
    emptyOutDir: true,
    target: "chrome140",
    // Licences ask that their notices go where the code goes. `scripts/build.ts` adds those that no module brings.
    license: { fileName: "licenses/packages.md" },
    // The private scheme serves no preload hints for other documents, and our files come from the disk anyway.
    modulePreload: { polyfill: false },
    assetsInlineLimit: 2048,
    // In kB. The library for DASH streams is larger than all else, and loads with the first of them.
    chunkSizeWarningLimit: 900,
    rollupOptions: {
      input: [
        ...PAGES.map((page) => fromHere(`src/pages/${page}.html`)),
        ...Object.values(NAMED_SCRIPTS).map(fromHere),
      ],
      // A worker serves the pages beside and below it.
      output: { entryFileNames: ({ name }) => (name in NAMED_SCRIPTS ? "[name].js" : "assets/[name]-[hash].js") },
    },
  },
});
