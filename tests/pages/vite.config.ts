/** Serves a test page like the application's build, as in `npx vite tests/pages/dialogs`. */
import { defineConfig } from "vite";

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
  server: { fs: { allow: ["../../.."] } },
});
