/** An account server with its own data folder, for tests and measurements. Both are removed when it is closed. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { endAll, ended, firstLine, start } from "../scripts/processes.ts";

export interface ScratchServer {
  address: string;
  /** The server's data. Other files of the same run may be stored here too. */
  folder: string;
  /** Ends the server like a power failure, and starts it again with the same data and address. */
  cutPower(): Promise<void>;
  close(): Promise<void>;
}

export async function startScratchServer(env: Record<string, string> = {}): Promise<ScratchServer> {
  const folder = await mkdtemp(join(tmpdir(), "dovenix-test-"));
  const run = async (port: string) => {
    const server = start(process.execPath, ["build/local-server/main.js"], {
      stdio: ["ignore", "pipe", "pipe"],
      env: { ...process.env, DOVENIX_PORT: port, DOVENIX_DATA: folder, ...env },
    });
    const [, address = ""] = await firstLine(server, /^Listening on (\S+)$/, () => {});
    return { address, server };
  };
  let { address, server } = await run("0");
  return {
    address,
    folder,
    async cutPower() {
      server.kill("SIGKILL");
      await ended(server);
      ({ address, server } = await run(new URL(address).port));
    },
    async close() {
      await endAll();
      // A browser that was just closed may still write its profile.
      await rm(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
    },
  };
}
