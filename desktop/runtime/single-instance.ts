/**
 * Allows one running application per user-data folder. The running instance listens on a socket in this folder. A
 * second one sends its command line there, and learns from the answer that it isn't the only one.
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

/** The system's limit for the path of a socket, including the terminating zero */
const MAX_PATH_LENGTH = 104;
/**
 * More than the running instance ever needs on a busy machine, because the link would otherwise be lost. In
 * milliseconds
 */
const HANDOVER_TIMEOUT = 15_000;

/** The request for the lock is synchronous, and only another process can wait for a socket in the meantime. */
const HANDOVER = `
const [path, text] = process.argv.slice(1);
const socket = require("node:net").connect(path, () => socket.write(text + "\\n"));
socket.on("error", () => process.exit(1)).on("data", () => process.exit(0)).on("close", () => process.exit(1));
`;

function socketPath(folder: string): string {
  const name = createHash("sha256").update(folder).digest("hex").slice(0, 16);
  if (process.platform === "win32") return `\\\\.\\pipe\\dovenix-${name}`;
  const path = join(folder, "instance.sock");
  return Buffer.byteLength(path) < MAX_PATH_LENGTH
    ? path
    : join(tmpdir(), `dovenix-${process.getuid?.()}-${name}.sock`);
}

export class SingleInstanceLock {
  #server: Server | undefined;

  get isHeld(): boolean {
    return this.#server !== undefined;
  }

  /** Takes the lock. If another instance holds it, passes the command line to that one and returns false. */
  request(folder: string, handover: SecondInstance, receive: (other: SecondInstance) => void): boolean {
    if (this.#server) return true;
    const path = socketPath(folder);
    if (this.#listen(path, receive)) return true;
    const { status } = spawnSync(process.execPath, ["-e", HANDOVER, path, JSON.stringify(handover)], {
      timeout: HANDOVER_TIMEOUT,
      stdio: "ignore",
    });
    // If nothing answers, an application that was killed has left its socket behind. If the answer takes too long, the
    // instance is still running.
    if (status !== 1) return false;
    unlinkSync(path);
    return this.#listen(path, receive);
  }

  release(): void {
    this.#server?.close();
    this.#server = undefined;
  }

  #listen(path: string, receive: (other: SecondInstance) => void): boolean {
    const server = createServer((socket) => {
      let text = "";
      socket.on("error", () => {});
      socket.setEncoding("utf8").on("data", (part) => {
        text += part;
        // A line, because on Windows, no answer could be sent after the other side has ended its message.
        if (!text.endsWith("\n")) return;
        socket.end("taken");
        receive(JSON.parse(text));
      });
    });
    // If the path is in use, "listening" is already false, so the event contains nothing new.
    server.on("error", () => {});
    server.listen(path);
    if (!server.listening) return false;
    server.unref();
    this.#server = server;
    return true;
  }
}
