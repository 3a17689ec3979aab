/** Opens web addresses outside the application, in the browser that the user chose, or the system's default one. */
import { spawn } from "node:child_process";
import { app, shell } from "electron";
import { isWebAddress } from "../../shared/bookmarks/index.ts";
import { IS_MAC, IS_WINDOWS } from "../core/index.ts";
import { loadSettings } from "../settings/index.ts";

/** Windows hands no longer address to the default browser. */
const LONGEST_ON_WINDOWS = 2081;

/** Starts a program that outlives us; `done` decides by its first event whether that worked. */
function startDetached(program: string, args: string[], done: "spawn" | "exit"): Promise<boolean> {
  return new Promise((resolve) => {
    try {
      // The arguments reach the program as they are: no command interpreter reads the address.
      const child = spawn(program, args, { detached: true, stdio: "ignore", shell: false });
      child.once("error", () => resolve(false));
      child.once(done, (code?: number | null) => resolve(done === "spawn" || code === 0));
      child.unref();
    } catch {
      // Some refusals, such as that of a batch file, come as a throw and not as an event.
      resolve(false);
    }
  });
}

/** Starts the default browser without the system's help. */
async function startDefaultBrowser(url: string): Promise<boolean> {
  try {
    const { path } = await app.getApplicationInfoForProtocol("https://");
    return await startDetached(path, [url], "spawn");
  } catch (error) {
    console.warn("The system doesn't say which one the default browser is.", error);
    return false;
  }
}

/** Answers whether the address was handed over. Never fails; everything but a web address is refused. */
export async function openExternalUrl(url: unknown): Promise<boolean> {
  if (!isWebAddress(url)) return false;
  const { browserMode, browserPath } = loadSettings();
  if (browserMode === "custom" && browserPath && typeof browserPath === "string") {
    // On macOS the opener finds the application of a bundle and tells by its exit code whether it opened.
    const isOpened = IS_MAC
      ? await startDetached("/usr/bin/open", ["-a", browserPath, url], "exit")
      : await startDetached(browserPath, [url], "spawn");
    if (isOpened) return true;
  }
  const isTooLong = IS_WINDOWS && new URL(url).href.length > LONGEST_ON_WINDOWS;
  if (isTooLong && (await startDefaultBrowser(url))) return true;
  try {
    await shell.openExternal(url);
    return true;
  } catch (error) {
    console.warn("Could not open external URL.", error);
    return false;
  }
}
