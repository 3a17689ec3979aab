/** How the pages are built and served while editing: every page document of `src/pages/`, with lazy screens. */
import { readFileSync } from "node:fs";
import { defineConfig } from "vite";

const { version } = JSON.parse(readFileSync(new URL("package.json", import.meta.url), "utf8")) as { version: string };

/** Page documents of the application; each further one is named here and has its own `src/pages/<name>.html`. */
export const PAGES = ["index"];

export default defineConfig({
  root: new URL("src/pages", import.meta.url).pathname,
  publicDir: false,
  define: { __APP_VERSION__: JSON.stringify(version) },
  build: {
    outDir: new URL("build/desktop-dist", import.meta.url).pathname,
    emptyOutDir: true,
    target: "chrome140",
    // The private scheme serves no preload hints for other documents, and our files come from the disk anyway.
    modulePreload: { polyfill: false },
    assetsInlineLimit: 2048,
    rollupOptions: { input: PAGES.map((page) => new URL(`src/pages/${page}.html`, import.meta.url).pathname) },
  },
});
