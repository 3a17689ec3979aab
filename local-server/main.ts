/**
 * The account server as a program. DOVENIX_PORT and DOVENIX_DATA name its port and its folder. It prints
 * "Listening on <address>" once it is ready, then the mail that it sends. DOVENIX_SEED=<number> makes an account with so
 * many bookmarks and some public collections first, and prints how to open them, and where notifications lead into it.
 * DOVENIX_RELEASES is the file with the releases of the application, which pages show as its version log, DOVENIX_NEW_FEATURES the one
 * with what people are told of once. DOVENIX_OUTBOX=1 lists the mail at /outbox and the error reports at /reports: whoever reaches
 * the port reads there what lets them into every account.
 *
 * DOVENIX_TEST=1 is for tests of whole applications: the server takes a list of faults (`faults.ts`) as JSON, posted to
 * /test/faults, has both lists, reads site data from this machine too, and stores passwords so that they are quick to check.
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
import { copyOf, Database, isDamage, NewerDataError } from "./database/index.ts";
import { readNewFeatures } from "./onboarding/index.ts";
import { describeSeedCollections, SEED_ACCOUNT, seedAccount, seedNotifications } from "./seed/index.ts";
import { createServer } from "./server/index.ts";
import { readReleases } from "./status/index.ts";

/** How long requests under way may take to end when the server is told to. */
const GRACE = 2000;

/** A fault that the person who started the server can mend: one sentence, no stack. */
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

/** A number from the environment. */
function readNumber(name: string, most: number, standard: number): number {
  const text = process.env[name] || String(standard);
  if (/^\d{1,9}$/.test(text) && Number(text) <= most) return Number(text);
  throw new StartError(`${name} is "${text}", but has to be a number from 0 to ${most}.`);
}

const DATABASE = "accounts.db";

/** What to do about damaged data. What belongs to the damaged file would damage the copy, too. */
function adviceFor(folder: string): string {
  const file = join(folder, DATABASE);
  const copy = copyOf(file);
  const wayOut = existsSync(copy)
    ? `the last copy is ${copy}. Delete ${DATABASE}, ${DATABASE}-wal and ${DATABASE}-shm and give the copy the name ${DATABASE}`
    : "there is no copy of them. Put a backup of your own there";
  return `The accounts in ${file} are damaged, and ${wayOut}, or choose another folder with DOVENIX_DATA.`;
}

/** Earlier versions have let other users of this machine read the accounts. */
function closeToOthers(file: string): void {
  for (const path of [file, `${file}-wal`, `${file}-shm`, copyOf(file)]) {
    try {
      if (existsSync(path)) chmodSync(path, 0o600);
    } catch (error) {
      // It belongs to somebody else, or lies on a disk that knows no owners. The accounts open all the same.
      console.warn(`Other users may be able to read ${path}: ${error instanceof Error ? error.message : error}`);
    }
  }
}

function openDatabase(folder: string): Database {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const file = join(folder, DATABASE);
    closeToOthers(file);
    return new Database(file);
  } catch (error) {
    if (isDamage(error)) throw error;
    if (error instanceof NewerDataError) {
      throw new StartError(
        `The accounts in ${folder} come from a newer version of Dovenix: update this one, or choose another folder with DOVENIX_DATA.`,
      );
    }
    throw new StartError(
      `The accounts can't be stored in ${folder} (${error instanceof Error ? error.message : error}): see that it is writable and has room, or choose another folder with DOVENIX_DATA.`,
    );
  }
}

/** The file that a variable names. It has to be readable from the start. */
async function readableFile(
  variable: "DOVENIX_RELEASES" | "DOVENIX_NEW_FEATURES",
  read: (file: string) => Promise<unknown>,
): Promise<string> {
  const file = process.env[variable] ?? "";
  try {
    await read(file);
  } catch (error) {
    throw new StartError(
      `${file} can't be read (${error instanceof Error ? error.message : error}): mend the file, or name another one with ${variable}.`,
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
    // The loopback address only: nobody else on the network reaches it.
    server.listen(port, "127.0.0.1", () => done((server.address() as AddressInfo).port));
  });
}

async function main(): Promise<void> {
  const port = readNumber("DOVENIX_PORT", 65535, LOCAL_SERVER_PORT);
  const bookmarks = readNumber("DOVENIX_SEED", 1_000_000, 0);
  // Other users of this machine read neither bookmarks nor mails, wherever the folder lies.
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
    // Requests go on also when their pages have given up, and a closed database would take the program down.
    process.once("exit", () => database.close());
    setTimeout(() => server.closeAllConnections(), GRACE).unref();
  };
  process.once("SIGINT", end);
  process.once("SIGTERM", end);
  // Whoever read our output may have ended.
  for (const output of [process.stdout, process.stderr]) output.on("error", () => {});

  console.log(`Listening on http://127.0.0.1:${await listen(server, port)}`);
  if (!bookmarks) return;
  console.log(`Sign in as ${SEED_ACCOUNT.email} with the password "${SEED_ACCOUNT.pass}".`);
  console.log([...describeSeedCollections(), ...seedNotifications(database)].join("\n"));
}

try {
  await main();
} catch (error) {
  console.error(isDamage(error) ? adviceFor(dataFolder()) : error instanceof StartError ? error.message : error);
  process.exit(1);
}
