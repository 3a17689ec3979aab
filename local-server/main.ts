/**
 * The account server as a program. Once it is ready, it prints "Listening on <address>", and then the mail that it
 * sends. Environment variables:
 *
 * - `DOVENIX_PORT`, `DOVENIX_DATA`: its port and its folder
 * - `DOVENIX_SEED=<number>`: first creates an account with this many bookmarks and some public collections, and prints
 *   how to open them
 * - `DOVENIX_RELEASES`, `DOVENIX_NEW_FEATURES`: files with the releases that pages show as version log, and with new
 *   features that are announced once
 * - `DOVENIX_OUTBOX=1`: lists the mail at /outbox and the error reports at /reports. Anyone who can reach the port can
 *   then sign in to every account.
 * - `DOVENIX_TEST=1`: for tests of the whole application. The server accepts a JSON list of faults (`faults.ts`) at
 *   /test/faults, serves both lists, reads site data from this machine too, and stores passwords so that they can be
 *   checked quickly.
 */
import { chmodSync, existsSync, mkdirSync } from "node:fs";
import { createServer as createHttpServer } from "node:http";
import type { AddressInfo } from "node:net";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { getRequestListener } from "@hono/node-server";
import { LOCAL_SERVER_PORT } from "../shared/protocol/index.ts";
import { Passwords, TEST_PASSWORD_COST } from "./access/index.ts";
import { backupPathOf, Database, isCorruptionError, NewerDataError } from "./database/index.ts";
import { readNewFeatures } from "./onboarding/index.ts";
import { describeSeedCollections, SEED_ACCOUNT, seedAccount, seedNotifications } from "./seed/index.ts";
import { createServer } from "./server/index.ts";
import { readReleases } from "./status/index.ts";

/** How long running requests may take after the server was told to end */
const GRACE = 2000;

/** An error that the administrator can fix, reported as one sentence without a stack trace */
class StartError extends Error {}

function dataFolder(): string {
  const { DOVENIX_DATA, APPDATA, XDG_CONFIG_HOME } = process.env;
  if (DOVENIX_DATA) return resolve(DOVENIX_DATA);
  const home = homedir();
  const applicationData =
    process.platform === "win32"
      ? APPDATA || join(home, "AppData", "Roaming")
      : process.platform === "darwin"
        ? join(home, "Library", "Application Support")
        : XDG_CONFIG_HOME || join(home, ".config");
  return join(applicationData, "Dovenix Dev", "server");
}

/** A number from an environment variable */
function readNumber(name: string, most: number, standard: number): number {
  const text = process.env[name] || String(standard);
  if (/^\d{1,9}$/.test(text) && Number(text) <= most) return Number(text);
  throw new StartError(`${name} is "${text}", but must be a number from 0 to ${most}.`);
}

const DATABASE = "accounts.db";

/** What to do about damaged data. The files that belong to the damaged one would damage the backup too. */
function adviceFor(folder: string): string {
  const file = join(folder, DATABASE);
  const copy = backupPathOf(file);
  const wayOut = existsSync(copy)
    ? `the last copy is ${copy}. Delete ${DATABASE}, ${DATABASE}-wal and ${DATABASE}-shm and give the copy the name ${DATABASE}`
    : "there is no copy of them. Put a backup of your own there";
  return `The accounts in ${file} are damaged, and ${wayOut}, or choose another folder with DOVENIX_DATA.`;
}

/** Earlier versions have allowed other users of this machine to read the accounts. */
function restrictToOwner(file: string): void {
  for (const path of [file, `${file}-wal`, `${file}-shm`, backupPathOf(file)]) {
    try {
      if (existsSync(path)) chmodSync(path, 0o600);
    } catch (error) {
      // The file belongs to another user, or is on a file system without owners. The accounts can be opened anyway.
      console.warn(`Other users may be able to read ${path}: ${error instanceof Error ? error.message : error}`);
    }
  }
}

function openDatabase(folder: string): Database {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const file = join(folder, DATABASE);
    restrictToOwner(file);
    return new Database(file);
  } catch (error) {
    if (isCorruptionError(error)) throw error;
    if (error instanceof NewerDataError) {
      throw new StartError(
        `The accounts in ${folder} come from a newer version of Dovenix: update this one, or choose another folder with DOVENIX_DATA.`,
      );
    }
    throw new StartError(
      `The accounts can't be stored in ${folder} (${error instanceof Error ? error.message : error}): check that it is writable and has free space, or choose another folder with DOVENIX_DATA.`,
    );
  }
}

/** The file named by a variable. It must be readable at the start. */
async function readableFile(
  variable: "DOVENIX_RELEASES" | "DOVENIX_NEW_FEATURES",
  read: (file: string) => Promise<unknown>,
): Promise<string> {
  const file = process.env[variable] ?? "";
  try {
    await read(file);
  } catch (error) {
    throw new StartError(
      `${file} can't be read (${error instanceof Error ? error.message : error}): fix the file, or name another one with ${variable}.`,
    );
  }
  return file;
}

function listen(server: ReturnType<typeof createHttpServer>, port: number): Promise<number> {
  return new Promise((done, fail) => {
    server.once("error", (error: NodeJS.ErrnoException) => {
      const cause = error.code === "EADDRINUSE" ? "is in use by another program" : `can't be opened (${error.message})`;
      fail(new StartError(`Port ${port} ${cause}: end that program, or choose another port with DOVENIX_PORT.`));
    });
    // Only the loopback address, so that the server can't be reached from the network
    server.listen(port, "127.0.0.1", () => done((server.address() as AddressInfo).port));
  });
}

async function main(): Promise<void> {
  const port = readNumber("DOVENIX_PORT", 65535, LOCAL_SERVER_PORT);
  const bookmarks = readNumber("DOVENIX_SEED", 1_000_000, 0);
  // Other users of this machine must not be able to read bookmarks or e-mails, wherever the folder is.
  process.umask(0o077);
  const database = openDatabase(dataFolder());
  const releases = await readableFile("DOVENIX_RELEASES", readReleases);
  const newFeatures = await readableFile("DOVENIX_NEW_FEATURES", readNewFeatures);
  const testing = process.env.DOVENIX_TEST === "1";
  const passwords = new Passwords(testing ? TEST_PASSWORD_COST : undefined);
  const { fetch, close } = createServer({
    database,
    passwords,
    pages: fileURLToPath(new URL("../desktop-dist", import.meta.url)),
    testing,
    lists: testing || process.env.DOVENIX_OUTBOX === "1",
    releases,
    newFeatures,
    mayRead: testing ? () => true : undefined,
  });
  if (bookmarks) await seedAccount(database, passwords, bookmarks);
  const server = createHttpServer(getRequestListener(fetch));

  const end = () => {
    close();
    server.close();
    // Requests continue even after their pages have closed, and would crash the program if the database were closed
    // first.
    process.once("exit", () => database.close());
    setTimeout(() => server.closeAllConnections(), GRACE).unref();
  };
  process.once("SIGINT", end);
  process.once("SIGTERM", end);
  // The program that reads our output may have ended.
  for (const output of [process.stdout, process.stderr]) output.on("error", () => {});

  console.log(`Listening on http://127.0.0.1:${await listen(server, port)}`);
  if (!bookmarks) return;
  console.log(`Log in as ${SEED_ACCOUNT.email} with the password "${SEED_ACCOUNT.pass}".`);
  console.log([...describeSeedCollections(), ...seedNotifications(database)].join("\n"));
}

try {
  await main();
} catch (error) {
  console.error(
    isCorruptionError(error) ? adviceFor(dataFolder()) : error instanceof StartError ? error.message : error,
  );
  process.exit(1);
}
