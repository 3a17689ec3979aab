/**
 * Finds the Chromium that tests and the Chromium runtime use, or installs it if this is possible without asking. Also
 * finds out whether windows can be shown.
 */
import { spawnSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome-stable", "google-chrome", "chrome", "msedge"];

const KNOWN_PLACES: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: [
    "/Applications/Chromium.app/Contents/MacOS/Chromium",
    "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  ],
  win32: ["ProgramFiles", "ProgramFiles(x86)", "LocalAppData"].flatMap((variable) => {
    const folder = process.env[variable];
    return folder
      ? [join(folder, "Google/Chrome/Application/chrome.exe"), join(folder, "Microsoft/Edge/Application/msedge.exe")]
      : [];
  }),
};

/** Whether windows can be shown. `DOVENIX_HEADLESS` turns them off. */
export function hasDisplay(): boolean {
  if (process.env.DOVENIX_HEADLESS) return false;
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Returns the path of Chromium from `DOVENIX_CHROMIUM`, the PATH or the usual folders, or "" if there is none. */
export function findChromium(): string {
  const chosen = process.env.DOVENIX_CHROMIUM;
  if (chosen) return chosen;
  const onPath = (process.env.PATH ?? "")
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, process.platform === "win32" ? `${name}.exe` : name)));
  return [...onPath, ...(KNOWN_PLACES[process.platform] ?? [])].find(isProgram) ?? "";
}

/** Returns the path of Chromium. On Debian and Ubuntu it is installed first if necessary and permitted. */
export function requireChromium(): string {
  const found = findChromium();
  if (found) return found;
  if (existsSync("/usr/bin/apt-get") && process.getuid?.() === 0) {
    console.log("Installing Chromium …");
    for (const args of [["update"], ["install", "--yes", "--no-install-recommends", "chromium"]]) {
      spawnSync("apt-get", args, {
        stdio: ["ignore", "ignore", "inherit"],
        env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
      });
    }
    const installed = findChromium();
    if (installed) return installed;
  }
  throw new Error(
    "No Chromium was found: install Chromium or Chrome, or name its program in the environment variable DOVENIX_CHROMIUM.",
  );
}
