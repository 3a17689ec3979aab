/** Starts the account server on this machine, or finds one that is already running. */
import { LOCAL_SERVER_PORT } from "../shared/protocol/index.ts";
import { firstLine, start } from "./processes.ts";

async function isRunning(address: string): Promise<boolean> {
  try {
    const answer = await fetch(address, { signal: AbortSignal.timeout(2000) });
    // Another program on this port doesn't serve our pages. The server's own error message then explains what to do.
    return (await answer.text()).includes('name="dovenix-server"');
  } catch {
    return false;
  }
}

/**
 * Returns the server's address when it is listening. `started` is false if it was already running, with its own
 * environment.
 */
export async function startAccountServer(
  env: Record<string, string> = {},
): Promise<{ address: string; started: boolean }> {
  // The server itself uses the same variable.
  const known = `http://127.0.0.1:${process.env.DOVENIX_PORT || LOCAL_SERVER_PORT}`;
  if (await isRunning(known)) {
    console.log(
      "An account server is already running and will be used. If you want to use a newer version, DOVENIX_SEED or DOVENIX_DATA, end it first.",
    );
    return { address: known, started: false };
  }
  if (process.platform === "win32" && process.arch === "arm64") {
    throw new Error("The account server's database doesn't support Node for ARM on Windows: install Node for x64.");
  }
  const child = start(process.execPath, ["build/local-server/main.js"], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { DOVENIX_RELEASES: "updates/releases.json", ...env, ...process.env },
    // Ctrl+C in the terminal doesn't reach the server, so that the application can still save the latest changes. On
    // Windows, this is because hidden programs have their own console.
    detached: process.platform !== "win32",
    windowsHide: true,
  });
  const [, address = ""] = await firstLine(child, /^Listening on (\S+)$/);
  return { address, started: true };
}
