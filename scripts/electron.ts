/** Finds the platform runtime's program; its package fetches it only when it is first asked for. */
import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const PACKAGE = "node_modules/electron";
/** Why the program could not be fetched. The next starts don't wait for the same refusal again. */
const REFUSED = "build/electron-refused";
const TRY_AGAIN_AFTER = 24 * 60 * 60 * 1000;
const LONGEST_DOWNLOAD = 5 * 60 * 1000;

function installed(folder: string): string {
  const path = join(folder, "path.txt");
  if (!existsSync(path)) return "";
  const program = join(folder, "dist", readFileSync(path, "utf8"));
  return existsSync(program) ? program : "";
}

/** Fetches the program; answers "" when it is there, else why not. */
function download(folder: string): string {
  console.log("Downloading the desktop runtime, which takes some minutes the first time …");
  const { error, signal, stderr } = spawnSync(process.execPath, [join(folder, "install.js")], {
    encoding: "utf8",
    stdio: ["ignore", "ignore", "pipe"],
    timeout: LONGEST_DOWNLOAD,
  });
  if (installed(folder)) return "";
  if (signal) return "it took too long";
  return error?.message || stderr.match(/^\w*Error.*$/m)?.[0] || "its package says no reason";
}

/** The program's path, or "" where it is neither here nor to be had; then the reason has been printed. */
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
      "without tray icon and global shortcut. `npx install-electron` tries the download again at once.",
  );
  return "";
}
