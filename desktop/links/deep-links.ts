/** Links with the application's own scheme that browsers and other programs open. They contain the account to show. */
import { resolve } from "node:path";
import { app } from "electron";
import { DESKTOP_PROTOCOL } from "../core/index.ts";
import { withoutQuery } from "../pages/index.ts";
import { showLaunchWindow } from "./launch-window.ts";

const ACCOUNT_PATH = /^\/[a-z0-9]{30}\/?$/i;

/** Returns the deep link in a command line, or undefined. */
export function getDesktopProtocolUrlFromCommandLine(commandLine: readonly unknown[]): string | undefined {
  return commandLine.find(
    (argument): argument is string => typeof argument === "string" && argument.startsWith(`${DESKTOP_PROTOCOL}://`),
  );
}

/** The path of the page that a deep link leads to; undefined if the link isn't valid. */
function deepLinkPath(rawUrl: string): string | undefined {
  try {
    const { protocol, host, pathname } = new URL(rawUrl);
    const path = decodeURIComponent(pathname);
    // Account hashes are lower case, but other programs may have changed that.
    const accepted = protocol === `${DESKTOP_PROTOCOL}:` && host === "open" && ACCOUNT_PATH.test(path);
    return accepted ? path.toLowerCase() : undefined;
  } catch {
    console.warn("Could not parse desktop protocol URL.", withoutQuery(rawUrl));
    return undefined;
  }
}

/** Opens the account of a deep link. Returns false if the link isn't valid. */
export function handleDesktopProtocolUrl(rawUrl: string | undefined): boolean {
  const path = rawUrl && deepLinkPath(rawUrl);
  if (!path) return false;
  showLaunchWindow(path);
  return true;
}

/** Registers the application as the system's handler for its deep links. */
export function registerDesktopProtocolClient(): void {
  const script = process.argv[1];
  if (process.defaultApp && script) {
    app.setAsDefaultProtocolClient(DESKTOP_PROTOCOL, process.execPath, [resolve(script)]);
  } else {
    app.setAsDefaultProtocolClient(DESKTOP_PROTOCOL);
  }
}
