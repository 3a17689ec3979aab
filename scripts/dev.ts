/** `npm run dev`: serves the pages to a browser and reloads them when they are edited, with a real account server. */
import { join } from "node:path";
import { createServer } from "vite";
import { startAccountServer } from "./account-server.ts";
import { build } from "./build.ts";
import { endAllOnSignals } from "./processes.ts";

export async function main(): Promise<void> {
  endAllOnSignals();
  await build();
  const { address } = await startAccountServer({ DOVENIX_OUTBOX: "1" });
  const pages = await createServer({
    configFile: "vite.config.ts",
    // `npx vite tests/pages/…` would otherwise replace the packages that Vite has prepared for these pages.
    cacheDir: join(process.cwd(), "node_modules/.vite/dev"),
    server: {
      host: "127.0.0.1",
      proxy: {
        // Pages post to their own path. All other requests are answered here, except for stored pictures and the
        // service worker, which has this address only in the build.
        "/": {
          target: address,
          changeOrigin: true,
          headers: { origin: address },
          bypass: ({ method, url = "" }) =>
            method === "POST" || /^\/(?:images\/|sw_cached\.js)/.test(url) ? undefined : url,
        },
      },
    },
  });
  await pages.listen();
  console.log(`Open ${pages.resolvedUrls?.local[0]}`);
}
