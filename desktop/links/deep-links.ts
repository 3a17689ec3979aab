/** Addresses of the application's own scheme, opened by browsers and other programs, that name an account to show. */
import { resolve } from "node:path";
import { app } from "electron";
import { DESKTOP_PROTOCOL } from "../core/index.ts";
import { withoutQuery } from "../pages/index.ts";
import { showLaunchWindow } from "./launch-window.ts";

const ACCOUNT_PATH = /^\/[a-z0-9]{30}\/?$/i;

/** The deep link in a command line, or nothing. */
export function getDesktopProtocolUrlFromCommandLine(commandLine: readonly unknown[]): string | undefined {
  return commandLine.find(
    (argument): argument is string => typeof argument === "string" && argument.startsWith(`${DESKTOP_PROTOCOL}://`),
  );
}

/** The page path that a deep link asks for, or nothing when we don't follow it. */
function deepLinkPath(rawUrl: string): string | undefined {
  try {
    const { protocol, host, pathname } = new URL(rawUrl);
    const path = decodeURIComponent(pathname);
    // Account names are written in lower case; what others made of the link on its way may not be.
    const accepted = protocol === `${DESKTOP_PROTOCOL}:` && host === "open" && ACCOUNT_PATH.test(path);
    return accepted ? path.toLowerCase() : undefined;
  } catch {
    console.warn("Could not parse desktop protocol URL.", withoutQuery(rawUrl));
    return undefined;
  }
}

/** Opens the account that a deep link names; answers false for a link that we don't follow. */
export function handleDesktopProtocolUrl(rawUrl: string | undefined): boolean {
  const path = rawUrl && deepLinkPath(rawUrl);
  if (!path) return false;
  showLaunchWindow(path);
  return true;
}

/** Makes the application the system's handler of its deep links. */
export function registerDesktopProtocolClient(): void {
  const script = process.argv[1];
  if (process.defaultApp && script) {
    app.setAsDefaultProtocolClient(DESKTOP_PROTOCOL, process.execPath, [resolve(script)]);
  } else {
    app.setAsDefaultProtocolClient(DESKTOP_PROTOCOL);
  }
}
