/** Opens web addresses outside the application, in the chosen browser or the system's default browser. */
import { spawn } from "node:child_process";
import { app, shell } from "electron";
import { isWebAddress } from "../../shared/bookmarks/index.ts";
import { IS_MAC, IS_WINDOWS } from "../core/index.ts";
import { loadSettings } from "../settings/index.ts";

/** Windows doesn't pass longer addresses to the default browser. */
const MAX_WINDOWS_ADDRESS_LENGTH = 2081;

/**
 * Starts a program that keeps running when the application quits. `done` is the event that tells whether it was
 * started.
 */
function startDetached(program: string, args: string[], done: "spawn" | "exit"): Promise<boolean> {
  return new Promise((resolve) => {
    try {
      // The arguments are passed directly, without a shell that would interpret the address.
      const child = spawn(program, args, { detached: true, stdio: "ignore", shell: false });
      child.once("error", () => resolve(false));
      child.once(done, (code?: number | null) => resolve(done === "spawn" || code === 0));
      child.unref();
    } catch {
      // Some errors, such as for a batch file, are thrown instead of emitted.
      resolve(false);
    }
  });
}

/** Starts the default browser without the help of the system. */
async function startDefaultBrowser(url: string): Promise<boolean> {
  try {
    const { path } = await app.getApplicationInfoForProtocol("https://");
    return await startDetached(path, [url], "spawn");
  } catch (error) {
    console.warn("Could not find out which browser is the default one.", error);
    return false;
  }
}

/**
 * Opens a web address outside of the application, and refuses anything else. Resolves with whether that worked. Never
 * rejects.
 */
export async function openExternalUrl(url: unknown): Promise<boolean> {
  if (!isWebAddress(url)) return false;
  const { browserMode, browserPath } = loadSettings();
  if (browserMode === "custom" && browserPath && typeof browserPath === "string") {
    // On macOS, "open" finds the program inside an application bundle, and its exit code says whether it was opened.
    const isOpened = IS_MAC
      ? await startDetached("/usr/bin/open", ["-a", browserPath, url], "exit")
      : await startDetached(browserPath, [url], "spawn");
    if (isOpened) return true;
  }
  const isTooLong = IS_WINDOWS && new URL(url).href.length > MAX_WINDOWS_ADDRESS_LENGTH;
  if (isTooLong && (await startDefaultBrowser(url))) return true;
  try {
    await shell.openExternal(url);
    return true;
  } catch (error) {
    console.warn("Could not open external URL.", error);
    return false;
  }
}
