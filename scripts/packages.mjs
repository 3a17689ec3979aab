/**
 * Installs the packages when they are missing or older than the lock file. Every command runs this first, so it is
 * written for a bare Node: no types to strip and nothing to import but Node itself.
 */
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";

const STAMP = "node_modules/.dovenix-lock";

/** Throws with one sentence that says what to do when the packages can't be had. */
export function installPackages() {
  const lock = readFileSync("package-lock.json", "utf8");
  if (existsSync(STAMP) && readFileSync(STAMP, "utf8") === lock) return;
  console.log("Installing packages …");
  const npm = process.platform === "win32" ? "npm.cmd" : "npm";
  const run = spawnSync(npm, ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    stdio: ["ignore", "inherit", "inherit"],
    shell: process.platform === "win32",
  });
  if (run.status !== 0) throw new Error("The packages could not be installed: is the npm registry reachable?");
  writeFileSync(STAMP, lock);
}
