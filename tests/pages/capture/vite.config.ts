/** Serves the test page like the application's build, with an account server behind it: `npm run server`. */
import { defineConfig } from "vite";

const address = `http://127.0.0.1:${process.env.DOVENIX_PORT ?? 4790}`;

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
  worker: { format: "es" },
  server: {
    fs: { allow: ["../../.."] },
    proxy: {
      "/": {
        target: address,
        changeOrigin: true,
        headers: { origin: address },
        // Pages post to their own path. All other requests are answered here, except for pictures.
        bypass: (request) =>
          request.method === "POST" || request.url?.startsWith("/images/") ? undefined : request.url,
      },
    },
  },
});
