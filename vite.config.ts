/** How the pages are built and served while editing: every page document of `src/pages/`, with lazy screens. */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const { version } = JSON.parse(readFileSync(fromHere("package.json"), "utf8")) as { version: string };

/** Page documents of the application; each further one is named here and has its own `src/pages/<name>.html`. */
export const PAGES = ["index", "snapshot", "empty-player", "shared-widget"];

/** The service worker of ordinary browsers. */
const WORKER = "sw_cached";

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
        fromHere(`src/reminders/worker/${WORKER}.ts`),
      ],
      // A worker serves the pages beside and below it, and browsers know it by its address.
      output: { entryFileNames: ({ name }) => (name === WORKER ? "[name].js" : "assets/[name]-[hash].js") },
    },
  },
});
