/** Finds the Electron program, which its package only downloads when it is first needed. */
import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const PACKAGE = "node_modules/electron";
/** Contains the reason why the download failed, so that the next starts don't wait for the same error */
const REFUSED = "build/electron-refused";
const TRY_AGAIN_AFTER = 24 * 60 * 60 * 1000;
const MAX_DOWNLOAD_TIME = 5 * 60 * 1000;

function installed(folder: string): string {
  const path = join(folder, "path.txt");
  if (!existsSync(path)) return "";
  const program = join(folder, "dist", readFileSync(path, "utf8"));
  return existsSync(program) ? program : "";
}

/** Downloads the program. Returns "" if that worked, otherwise the reason why it didn't. */
function download(folder: string): string {
  console.log("Downloading the desktop runtime. This takes a few minutes the first time …");
  const { error, signal, stderr } = spawnSync(process.execPath, [join(folder, "install.js")], {
    encoding: "utf8",
    stdio: ["ignore", "ignore", "pipe"],
    timeout: MAX_DOWNLOAD_TIME,
    // Otherwise, the package ignores HTTPS_PROXY, which npm has used too.
    env: { ELECTRON_GET_USE_PROXY: "true", ...process.env },
  });
  if (installed(folder)) return "";
  if (signal) return "it took too long";
  return error?.message || stderr.match(/^\w*Error.*$/m)?.[0] || "its package gave no reason";
}

/** Returns the path of the program, or "" after printing the reason if it can't be downloaded. */
export function findElectron(root = "."): string {
  const folder = join(root, PACKAGE);
  const refused = join(root, REFUSED);
  const found = installed(folder);
  if (found) return found;
  const isRecent = existsSync(refused) && Date.now() - statSync(refused).mtimeMs < TRY_AGAIN_AFTER;
  const known = isRecent ? readFileSync(refused, "utf8") : "";
  const reason = known || download(folder);
  if (!reason) return installed(folder);
  if (!known) {
    mkdirSync(join(root, "build"), { recursive: true });
    writeFileSync(refused, reason);
  }
  console.log(
    `The desktop runtime could not be downloaded (${reason}). An installed Chromium shows the application instead, ` +
      "without a tray icon or global shortcut. Run `npx install-electron` to try the download again now.",
  );
  return "";
}
