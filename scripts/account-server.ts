/** Starts the account server on this machine, or finds the one that an earlier start left running. */
import { LOCAL_SERVER_ADDRESS } from "../src/server/addresses.ts";
import { firstLine, start } from "./processes.ts";

async function isRunning(): Promise<boolean> {
  try {
    const answer = await fetch(LOCAL_SERVER_ADDRESS, { signal: AbortSignal.timeout(2000) });
    // Another program on that port doesn't serve our pages; the server's own sentence then says what to do.
    return (await answer.text()).includes('name="dovenix-server"');
  } catch {
    return false;
  }
}

/** The server's address, once it listens. `started` is false when it was running already. */
export async function startAccountServer(): Promise<{ address: string; started: boolean }> {
  if (await isRunning()) return { address: LOCAL_SERVER_ADDRESS, started: false };
  const child = start(process.execPath, ["build/local-server/main.js"], { stdio: ["ignore", "pipe", "pipe"] });
  const [, address = ""] = await firstLine(child, /^Listening on (\S+)$/);
  return { address, started: true };
}
