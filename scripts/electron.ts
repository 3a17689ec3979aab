/** Finds the platform runtime's program; its package fetches it only when it is first asked for. */
import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";

const PACKAGE = "node_modules/electron";
/** Where the program could not be fetched, the next starts don't wait for the same refusal again. */
const REFUSED = "build/electron-refused";
const TRY_AGAIN_AFTER = 24 * 60 * 60 * 1000;
const LONGEST_DOWNLOAD = 5 * 60 * 1000;

function installed(): string {
  if (!existsSync(`${PACKAGE}/path.txt`)) return "";
  const program = `${PACKAGE}/dist/${readFileSync(`${PACKAGE}/path.txt`, "utf8")}`;
  return existsSync(program) ? program : "";
}

/** The program's path, or "" where it is neither here nor to be had. */
export function findElectron(): string {
  const found = installed();
  if (found) return found;
  if (existsSync(REFUSED) && Date.now() - statSync(REFUSED).mtimeMs < TRY_AGAIN_AFTER) return "";
  spawnSync(process.execPath, [`${PACKAGE}/install.js`], { stdio: "ignore", timeout: LONGEST_DOWNLOAD });
  if (!installed()) {
    mkdirSync("build", { recursive: true });
    writeFileSync(REFUSED, "");
  }
  return installed();
}
