/** Starts the account server on this machine, or finds the one that an earlier start left running. */
import { LOCAL_SERVER_PORT } from "../shared/protocol/index.ts";
import { firstLine, start } from "./processes.ts";

async function isRunning(address: string): Promise<boolean> {
  try {
    const answer = await fetch(address, { signal: AbortSignal.timeout(2000) });
    // Another program on that port doesn't serve our pages; the server's own sentence then says what to do.
    return (await answer.text()).includes('name="dovenix-server"');
  } catch {
    return false;
  }
}

/** The server's address, once it listens. `started` is false when it was running already, with an environment of its own. */
export async function startAccountServer(
  env: Record<string, string> = {},
): Promise<{ address: string; started: boolean }> {
  // The server itself reads the same variable.
  const known = `http://127.0.0.1:${process.env.DOVENIX_PORT || LOCAL_SERVER_PORT}`;
  if (await isRunning(known)) {
    console.log(
      "An account server is running already, and stays as it is. A newer version, DOVENIX_SEED and DOVENIX_DATA count once it has been ended.",
    );
    return { address: known, started: false };
  }
  const child = start(process.execPath, ["build/local-server/main.js"], {
    stdio: ["ignore", "pipe", "pipe"],
    env: { DOVENIX_RELEASES: "updates/releases.json", ...env, ...process.env },
    // Ctrl+C in the terminal doesn't reach it: the application still saves what was typed last.
    detached: process.platform !== "win32",
  });
  const [, address = ""] = await firstLine(child, /^Listening on (\S+)$/);
  return { address, started: true };
}
