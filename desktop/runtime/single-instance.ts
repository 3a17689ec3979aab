/**
 * One running application for each user-data folder. The running one listens on a socket there; a second one hands over
 * its command line and learns by the answer that it is not alone.
 */
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { unlinkSync } from "node:fs";
import { createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

export interface SecondInstance {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

/** The system's limit for the path of a socket, the ending zero included. */
const LONGEST_PATH = 104;
/** Longer than the running one ever takes on a busy machine: a link that is given up is lost. */
const HANDOVER_TIMEOUT = 15_000;

/** The platform answers whether it got the lock without waiting, and only another process can wait for a socket. */
const HANDOVER = `
const [path, text] = process.argv.slice(1);
const socket = require("node:net").connect(path, () => socket.end(text));
socket.on("error", () => process.exit(1)).on("data", () => process.exit(0)).on("close", () => process.exit(1));
`;

function socketPath(folder: string): string {
  const name = createHash("sha256").update(folder).digest("hex").slice(0, 16);
  if (process.platform === "win32") return `\\\\.\\pipe\\dovenix-${name}`;
  const path = join(folder, "instance.sock");
  return Buffer.byteLength(path) < LONGEST_PATH ? path : join(tmpdir(), `dovenix-${process.getuid?.()}-${name}.sock`);
}

export class SingleInstanceLock {
  #server: Server | undefined;

  get isHeld(): boolean {
    return this.#server !== undefined;
  }

  /** Takes the lock, or gives the command line to the application that holds it and answers false. */
  request(folder: string, handover: SecondInstance, receive: (other: SecondInstance) => void): boolean {
    if (this.#server) return true;
    const path = socketPath(folder);
    if (this.#listen(path, receive)) return true;
    const { status } = spawnSync(process.execPath, ["-e", HANDOVER, path, JSON.stringify(handover)], {
      timeout: HANDOVER_TIMEOUT,
      stdio: "ignore",
    });
    // Nobody answers: a killed application left its socket behind. One that takes too long is still there.
    if (status !== 1) return false;
    unlinkSync(path);
    return this.#listen(path, receive);
  }

  release(): void {
    this.#server?.close();
    this.#server = undefined;
  }

  #listen(path: string, receive: (other: SecondInstance) => void): boolean {
    const server = createServer({ allowHalfOpen: true }, (socket) => {
      let text = "";
      socket.setEncoding("utf8").on("data", (part) => {
        text += part;
      });
      socket.on("error", () => {});
      socket.on("end", () => {
        socket.end("taken");
        if (text) receive(JSON.parse(text));
      });
    });
    // A path in use also shows at once in "listening"; the event only repeats it.
    server.on("error", () => {});
    server.listen(path);
    if (!server.listening) return false;
    server.unref();
    this.#server = server;
    return true;
  }
}
