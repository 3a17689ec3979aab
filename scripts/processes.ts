/** Starts the programs that a command needs, and ends them together with it, however the command ends. */
import { type ChildProcess, type SpawnOptions, spawn } from "node:child_process";
import { createInterface } from "node:readline";

const running = new Set<ChildProcess>();

/**
 * How long a program may take to end before it is killed, in milliseconds. Browsers need some time to write their
 * profile.
 */
const GRACE = 5000;

export function start(program: string, args: string[], options: SpawnOptions = {}): ChildProcess {
  const child = spawn(program, args, { stdio: "inherit", ...options });
  running.add(child);
  child.once("exit", () => running.delete(child));
  child.once("error", () => running.delete(child));
  return child;
}

/** Resolves with the program's exit code when it has ended; 1 if it was killed or couldn't be started. */
export function ended(child: ChildProcess): Promise<number> {
  if (child.exitCode !== null) return Promise.resolve(child.exitCode);
  return new Promise((resolve) => {
    child.once("exit", (code) => resolve(code ?? 1));
    child.once("error", (error) => {
      console.error(error.message);
      resolve(1);
    });
  });
}

/**
 * Resolves with the first line of the program's output that matches, and passes on all others. If the program ends
 * before that, rejects with its output.
 */
export function firstLine(
  child: ChildProcess,
  pattern: RegExp,
  passOn: (line: string) => void = console.log,
): Promise<RegExpMatchArray> {
  return new Promise((resolve, reject) => {
    const said: string[] = [];
    let found = false;
    const lines = createInterface({ input: child.stdout! });
    lines.on("line", (line) => {
      const match = found ? null : line.match(pattern);
      if (match) {
        found = true;
        resolve(match);
      } else {
        passOn(line);
      }
    });
    child.stderr?.on("data", (data: Buffer) => {
      said.push(String(data));
      if (found) process.stderr.write(data);
    });
    child.once("exit", () => reject(new Error(said.join("").trim() || "A program ended before it was ready.")));
  });
}

/**
 * Ends everything that was started and waits for it. The latest is ended first, because it may still need the others.
 * `signal` is the one that this process has received.
 */
export async function endAll(signal?: NodeJS.Signals): Promise<void> {
  while (running.size) {
    const child = [...running].at(-1)!;
    // Windows can only kill programs. But Ctrl+C has also reached all Node programs in the terminal, which save and end.
    const isEnding =
      process.platform === "win32" && signal && child.spawnfile === process.execPath && child.stdout === null;
    // Some programs end immediately if they receive the signal twice.
    if (!child.killed && !isEnding) child.kill("SIGTERM");
    const timer = setTimeout(() => child.kill("SIGKILL"), GRACE);
    await ended(child);
    clearTimeout(timer);
  }
}

/** Ctrl+C, a closed terminal and SIGTERM all end the started programs first. */
export function endAllOnSignals(): void {
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.on(signal, () => {
      void endAll(signal).then(() => process.exit(signal === "SIGINT" ? 130 : 143));
    });
  }
}
