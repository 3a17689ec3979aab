/** Serves the test page as the application's build would, with the icons of the lists' sample account. */
import { defineConfig } from "vite";

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify("0.0.0-test") },
  publicDir: "../lists/sites",
  server: { fs: { allow: ["../../.."] } },
});
