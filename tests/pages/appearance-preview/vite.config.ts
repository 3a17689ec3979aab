/** Serves the test page as the application's build would. */
import { defineConfig } from "vite";

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
  server: { fs: { allow: ["../../.."] } },
});
