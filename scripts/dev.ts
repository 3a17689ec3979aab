/** `npm run dev`: the pages in a browser, reloaded while they are edited, with a real account server behind them. */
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
    server: {
      host: "127.0.0.1",
      proxy: {
        // Pages post to the paths that they are served at. What isn't a post stays with the pages, apart from stored pictures.
        "/": {
          target: address,
          changeOrigin: true,
          headers: { origin: address },
          bypass: ({ method, url }) => (method === "POST" || url?.startsWith("/images/") ? undefined : url),
        },
      },
    },
  });
  await pages.listen();
  console.log(`Open ${pages.resolvedUrls?.local[0]}`);
}
