/** Serves the test page like the application's build, with the icons of the lists' sample account. */
import { defineConfig } from "vite";

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
  publicDir: "../lists/sites",
  server: { fs: { allow: ["../../.."] } },
});
