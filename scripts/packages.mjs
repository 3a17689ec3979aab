/**
 * Installs the packages if they are missing or older than the lock file. Every command runs this first, so it only
 * needs Node: no TypeScript and no other modules.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";

/** Some packages differ between systems and processors, for example between Windows and its subsystem for Linux. */
const STAMP = `node_modules/.dovenix-lock-${process.platform}-${process.arch}`;

/** Throws an error with instructions if the packages can't be installed. */
export function installPackages() {
  const lock = readFileSync("package-lock.json", "utf8");
  if (existsSync(STAMP) && readFileSync(STAMP, "utf8") === lock) return;
  console.log("Installing packages …");
  const run = spawnSync("npm ci --no-audit --no-fund --loglevel=error", {
    stdio: ["ignore", "inherit", "inherit"],
    // On Windows, npm is a script that only a shell can start.
    shell: true,
  });
  if (run.status !== 0) throw new Error("The packages could not be installed: is the npm registry reachable?");
  writeFileSync(STAMP, lock);
}
