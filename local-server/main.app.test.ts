import { type ChildProcess, spawn } from "node:child_process";
import { chmodSync, mkdirSync, mkdtempSync, statSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { dirname, join } from "node:path";
import { createInterface } from "node:readline";
import Libsql from "libsql";
import { build } from "vite";
import { afterAll, beforeAll, expect, inject, it } from "vitest";
import { Database } from "./database/database.ts";
import { SEED_ACCOUNT } from "./seed/seed.ts";
import { TestDevice } from "./server/test-device.ts";

const folder = mkdtempSync(join(inject("scratchFolder"), "main-"));
const children: ChildProcess[] = [];
afterAll(() => {
  for (const child of children) child.kill("SIGKILL");
});

/** The exit code after SIGTERM. Windows doesn't have this signal, so programs end at once and without a code. */
const TERMINATED = process.platform === "win32" ? null : 0;

/** Inside the project, so that the program finds the installed packages */
const PROGRAM = join(import.meta.dirname, "../build/server-test/main.js");

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: "warn",
    publicDir: false,
    build: { ssr: join(import.meta.dirname, "main.ts"), outDir: dirname(PROGRAM), emptyOutDir: false, minify: false },
  });
});

function startProgram(env: Record<string, string>): ChildProcess {
  const child = spawn(process.execPath, [PROGRAM], {
    cwd: join(import.meta.dirname, ".."),
    env: { PATH: process.env.PATH, HOME: folder, DOVENIX_PORT: "0", DOVENIX_DATA: join(folder, "data"), ...env },
  });
  children.push(child);
  return child;
}

function ended(child: ChildProcess): Promise<number | null> {
  return new Promise((resolve) => child.once("close", resolve));
}

/** The server at the program's address, once it is listening */
async function started(child: ChildProcess) {
  for await (const line of createInterface({ input: child.stdout! })) {
    const address = line.match(/^Listening on (http:\/\/127\.0\.0\.1:\d+)$/)?.[1];
    if (!address) throw new Error(line);
    return {
      fetch: async (request: Request) => {
        const { pathname } = new URL(request.url);
        return fetch(address + pathname, { method: "POST", headers: request.headers, body: await request.text() });
      },
    };
  }
  throw new Error("The program ended before it was ready.");
}

it("loses no confirmed account when it is killed", async () => {
  const program = startProgram({ DOVENIX_TEST: "1" });
  const server = await started(program);
  const acknowledged: string[] = [];
  const registrations = Array.from({ length: 100 }, async (_, index) => {
    await new TestDevice(server).register(`user${index}`);
    acknowledged.push(`user${index}`);
    if (acknowledged.length === 30) program.kill("SIGKILL");
  });
  const results = await Promise.allSettled(registrations);
  expect(acknowledged.length).toBeGreaterThanOrEqual(30);
  expect(results.filter(({ status }) => status === "rejected").length).toBeGreaterThan(0);

  // Earlier versions have created these files readable for all users.
  const files = ["accounts.db", "accounts.db.copy"].map((name) => join(folder, "data", name));
  writeFileSync(files[1]!, "");
  for (const file of files) chmodSync(file, 0o644);
  const next = startProgram({});
  const device = new TestDevice(await started(next));
  const readers = files.map((file) => statSync(file).mode & 0o077);
  if (process.platform !== "win32") expect(readers).toEqual([0, 0]);
  const latest = acknowledged.slice(-5);
  for (const name of latest) {
    const login = await device.post("login", { email: `${name}@example.org`, pass: `${name}'s password` });
    expect(login.success).toBe("true");
  }
  expect((await device.post("accounts_get", {})).users.map(({ name }) => name)).toEqual(latest);

  const closed = ended(next);
  next.kill("SIGTERM");
  expect(await closed).toBe(TERMINATED);
  const database = new Database(join(folder, "data", "accounts.db"));
  const stored = database.all<{ name: string }>("SELECT name FROM account").map(({ name }) => name);
  database.close();
  expect(stored).toEqual(expect.arrayContaining(acknowledged));
});

it("ends cleanly while a request takes longer than the server waits", async () => {
  const program = startProgram({ DOVENIX_TEST: "1", DOVENIX_DATA: join(folder, "late") });
  const server = await started(program);
  const faults = JSON.stringify([{ kind: "delay", delay: 2500 }]);
  await server.fetch(new Request("http://localhost/test/faults", { method: "POST", body: faults }));
  const lost = expect(new TestDevice(server).register("ada")).rejects.toThrow();
  await new Promise((resolve) => setTimeout(resolve, 500));
  const closed = ended(program);
  program.kill("SIGTERM");
  expect(await closed).toBe(TERMINATED);
  await lost;
});

it("loses no confirmed change when it is killed, and stores none partially", async () => {
  const env = { DOVENIX_TEST: "1", DOVENIX_SEED: "40", DOVENIX_DATA: join(folder, "changes") };
  const program = startProgram(env);
  const device = new TestDevice(await started(program));
  const login = await device.post("login", SEED_ACCOUNT);
  const hash = ("hash" in login && login.hash) || "";
  const add = {
    parent_id: 0,
    order_id: 1,
    is_url: "true",
    value: "x%253A",
    folder_nicknames: '["Outer","Inner"]',
  } as const;
  const acknowledged: string[] = [];
  const changes = Array.from({ length: 300 }, async (_, index) => {
    const answer = await device.post("new_with_folder", { ...add, nickname: `page ${index}` }, hash);
    if ("bookmark" in answer) acknowledged.push(answer.bookmark.nickname);
    if (acknowledged.length === 50) program.kill("SIGKILL");
  });
  await Promise.allSettled(changes);
  expect(acknowledged.length).toBeLessThan(300);

  const next = new TestDevice(await started(startProgram(env)));
  await next.post("login", SEED_ACCOUNT);
  const { updateSync } = await next.post("sync", { sync: 0 }, hash);
  expect(updateSync.map(({ seq }) => seq)).toEqual(updateSync.map((_, index) => index + 1));
  expect(updateSync.length % 3).toBe(0);
  expect(updateSync.map(({ stack }) => stack?.nickname)).toEqual(expect.arrayContaining(acknowledged));
  const loaded = await next.post("load", {}, hash);
  const top = "stack" in loaded ? Object.values(loaded.stack[0] ?? {}).map((entry) => entry[0].order_id) : [];
  expect(top.sort((one, other) => one - other)).toEqual(top.map((_, index) => index + 1));
  expect(top.length).toBeGreaterThan(updateSync.length / 3);
});

it("closes the connection instead of answering if a test has requested that", async () => {
  const server = await started(startProgram({ DOVENIX_TEST: "1", DOVENIX_DATA: join(folder, "faults") }));
  const body = JSON.stringify([{ kind: "lost", times: 1 }]);
  const control = new Request("http://test/test/faults", { method: "POST", body });
  expect((await server.fetch(control)).status).toBe(200);
  const device = new TestDevice(server);
  await expect(device.post("accounts_get", {})).rejects.toThrow();
  expect(await device.post("accounts_get", {})).toEqual({ success: "true", users: [] });
});

it("explains in one sentence why it can't start", async () => {
  const blocker = createServer();
  await new Promise<void>((resolve) => blocker.listen(0, "127.0.0.1", resolve));
  const { port } = blocker.address() as { port: number };
  writeFileSync(join(folder, "file"), "");

  mkdirSync(join(folder, "newer"));
  const newer = new Libsql(join(folder, "newer", "accounts.db"));
  newer.exec("PRAGMA user_version = 999");
  newer.close();
  mkdirSync(join(folder, "damaged"));
  for (const name of ["accounts.db", "accounts.db.copy"]) {
    writeFileSync(join(folder, "damaged", name), "This is no database. ".repeat(999));
  }

  const cases: [Record<string, string>, string][] = [
    [{ DOVENIX_PORT: String(port) }, `Port ${port} is in use`],
    [{ DOVENIX_DATA: join(folder, "file", "data") }, "choose another folder with DOVENIX_DATA"],
    [{ DOVENIX_DATA: join(folder, "newer") }, "come from a newer version of Dovenix"],
    [
      { DOVENIX_DATA: join(folder, "damaged") },
      `are damaged, and the last copy is ${join(folder, "damaged", "accounts.db.copy")}`,
    ],
    [{ DOVENIX_PORT: "many" }, 'DOVENIX_PORT is "many"'],
    [{ DOVENIX_SEED: "-1" }, 'DOVENIX_SEED is "-1"'],
  ];
  await Promise.all(
    cases.map(async ([env, sentence]) => {
      const program = startProgram(env);
      let said = "";
      program.stderr?.on("data", (data) => {
        said += data;
      });
      expect(await ended(program)).toBe(1);
      expect(said).toContain(sentence);
      expect(said.trim().split("\n")).toHaveLength(1);
    }),
  );
  blocker.close();
});
