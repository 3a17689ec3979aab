import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, it, vi } from "vitest";
import { APP_ORIGIN, APP_STAND_IN_ORIGIN } from "../../shared/protocol/addresses.ts";
import { HEADERS } from "../../shared/protocol/headers.ts";
import { CLIENT_ERROR_PATH } from "../../shared/protocol/index.ts";
import { Passwords, TEST_PASSWORD_COST } from "../access/passwords.ts";
import { TEST_ADDRESS, TestDevice, testServer } from "./test-device.ts";

const folder = mkdtempSync(join(tmpdir(), "dovenix-server-"));
afterAll(() => rmSync(folder, { recursive: true }));

it.each([
  [APP_ORIGIN, true],
  [APP_STAND_IN_ORIGIN, true],
  [TEST_ADDRESS, true],
  ["http://127.0.0.1:8080", false],
  ["https://example.org", false],
  ["null", false],
])("answers pages of %s: %s", async (origin, allowed) => {
  const server = testServer();
  const question = { Origin: origin, "Access-Control-Request-Private-Network": "true" };
  for (const method of ["OPTIONS", "POST"]) {
    const body = method === "POST" ? new URLSearchParams({ proc: "accounts_get" }) : undefined;
    const { status, headers } = await server.fetch(new Request(TEST_ADDRESS, { method, body, headers: question }));
    expect(status < 300).toBe(allowed);
    expect(headers.get("access-control-allow-origin")).toBe(allowed ? origin : null);
    expect(headers.get("access-control-allow-credentials")).toBe(allowed ? "true" : null);
    if (!allowed) continue;
    if (method === "POST") {
      expect(headers.get("access-control-expose-headers")).toBe(`${HEADERS.session}, ${HEADERS.sessionRetry}`);
    } else {
      expect(headers.get("access-control-allow-private-network")).toBe("true");
      for (const name of Object.values(HEADERS)) expect(headers.get("access-control-allow-headers")).toContain(name);
    }
  }
});

it("ignores requests for a host name that a website has pointed at this machine", async () => {
  const server = testServer();
  expect((await server.fetch(new Request("http://rebound.example:4790/outbox"))).status).toBe(421);
  expect(
    (await server.fetch(new Request(`${TEST_ADDRESS}/outbox`, { headers: { Host: "rebound.example" } }))).status,
  ).toBe(421);
  expect((await server.fetch(new Request("http://localhost:4790/outbox"))).status).toBe(200);
  // By default, nobody can read these pages, which would give access to every account.
  for (const path of ["/outbox", "/reports"]) {
    expect((await testServer({ lists: false }).fetch(new Request(TEST_ADDRESS + path))).status).toBe(404);
  }
});

it("refuses invalid requests, and doesn't reveal its own errors", async () => {
  const server = testServer();
  const post = (body: BodyInit) => server.fetch(new Request(TEST_ADDRESS, { method: "POST", body }));
  expect((await post("proc=load")).status).toBe(400);
  expect((await post(new URLSearchParams({ proc: "constructor" }))).status).toBe(400);
  expect((await post(new Blob([new Uint8Array(33 * 1024 * 1024)]))).status).toBe(413);
  const parts = new FormData();
  for (let part = 0; part < 300; part++) parts.append("a", "");
  parts.set("proc", "accounts_get");
  const many = `${"a&".repeat(300)}proc=accounts_get`;
  const twoTypes = new Blob([`x\r\n\r\n\r\n&${many}`], { type: "text/plain, application/x-www-form-urlencoded" });
  for (const body of [new URLSearchParams(many), parts, twoTypes]) expect((await post(body)).status).toBe(400);
  // A session may expire while its page still has a lot to save.
  const long = await post(new URLSearchParams({ proc: "text_save", text: "x".repeat(70_000) }));
  expect(await long.json()).toHaveProperty("redirect_to_login");
  const file = new FormData();
  file.set("proc", "login");
  file.set("email", new Blob(["x"]));
  expect(await (await post(file)).json()).toHaveProperty("email");

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  server.database.run("DROP TABLE signed_in");
  const failure = await post(new URLSearchParams({ proc: "accounts_get" }));
  expect(failure.status).toBe(500);
  expect(await failure.json()).toEqual({ success: "false", error: expect.any(String), code: "server_error" });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

it("limits the size of all simultaneous requests of an account", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  server.faults.set({ kind: "delay", delay: 50 });
  const headers = { [HEADERS.nativeSession]: "1", [HEADERS.session]: device.token, "Content-Length": "30000000" };
  const body = new URLSearchParams({ proc: "get_used_modalities" });
  const path = `${TEST_ADDRESS}/bookmarks/index/acc/${hash}`;
  const post = async () => (await server.fetch(new Request(path, { method: "POST", body, headers }))).status;
  for (let round = 0; round < 2; round++) {
    expect(await Promise.all(Array.from({ length: 6 }, post))).toEqual([200, 200, 200, 200, 503, 503]);
  }
});

it("serves the built pages and nothing else", async () => {
  const pages = join(folder, "pages");
  mkdirSync(join(pages, "assets"), { recursive: true });
  writeFileSync(join(folder, "secret.txt"), "secret");
  writeFileSync(join(pages, "index.html"), '<meta name="dovenix-server" content="">');
  writeFileSync(join(pages, "assets/index-abc.js"), "run()");
  const server = testServer({ pages });
  const get = (path: string) => server.fetch(new Request(TEST_ADDRESS + path));

  for (const path of ["/", "/index.html", "/accounts", "/w/ab12", "/assets"]) {
    const page = await get(path);
    expect(page.headers.get("content-type")).toBe("text/html; charset=utf-8");
    expect(page.headers.get("content-security-policy")).toContain("script-src 'self'");
    expect(await page.text()).toBe(`<meta name="dovenix-server" content="${TEST_ADDRESS}">`);
  }
  const isFramed = async (path: string) => !(await get(path)).headers.has("x-frame-options");
  expect(await Promise.all(["/", "/accounts", "/email-login", "/notify/f0", "/w/ab12"].map(isFramed))).toEqual([
    ...Array(4).fill(false),
    true,
  ]);
  const script = await get("/assets/index-abc.js");
  expect(script.headers.get("content-type")).toContain("text/javascript");
  expect(await script.text()).toBe("run()");
  for (const path of ["/assets/missing.js", "/..%2fsecret.txt", "/assets/..%2f..%2fsecret.txt", "/a%00.js"]) {
    expect((await get(path)).status, path).toBe(404);
  }
  expect((await get("/%zz")).status).toBe(400);
});

it("lists e-mails and error reports as text", async () => {
  const printed: string[] = [];
  const server = testServer({ print: (block) => printed.push(block) });
  server.outbox.send({ to: "ada@example.org", subject: "Your code", text: "<b>123456</b>" });
  expect(printed.join()).toContain("123456");
  const report = { kind: "error", message: "<script>alert(1)</script>", stack: "at /index.js:1:2", other: "dropped" };
  const body = new URLSearchParams(report);
  const taken = await server.fetch(new Request(TEST_ADDRESS + CLIENT_ERROR_PATH, { method: "POST", body }));
  expect(taken.status).toBe(200);
  const long = new URLSearchParams({ ...report, stack: "x".repeat(16 * 1024) });
  const refused = await server.fetch(new Request(TEST_ADDRESS + CLIENT_ERROR_PATH, { method: "POST", body: long }));
  expect(refused.status).toBe(413);

  const read = (path: string, Accept = "text/html") =>
    server.fetch(new Request(TEST_ADDRESS + path, { headers: { Accept } }));
  expect(await (await read("/outbox")).text()).toContain("&lt;b&gt;123456&lt;/b&gt;");
  expect(await (await read("/reports")).text()).toContain("&lt;script&gt;");
  expect(await (await read("/outbox", "application/json")).json()).toMatchObject([
    { to: "ada@example.org", subject: "Your code", text: "<b>123456</b>" },
  ]);
  const { other: _, ...kept } = report;
  expect(await (await read("/reports", "application/json")).json()).toEqual([{ received: server.clock.now, ...kept }]);
});

it("simulates the faults that a test requests", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const list = () => device.send("accounts_get", {});

  server.faults.set({ kind: "rotation", times: 2 }, { kind: "refusal", proc: "load" });
  for (let repeat = 0; repeat < 2; repeat++) {
    const answer = await list();
    expect([answer.status, answer.headers.get(HEADERS.sessionRetry)]).toEqual([503, "1"]);
    expect(await answer.json()).toEqual({ code: "session_rotation_retry" });
  }
  expect(await (await list()).json()).toEqual({ success: "true", users: [] });
  expect(await device.post("load", {})).toEqual({ success: "false", error: expect.any(String) });

  server.faults.set({ kind: "maintenance" });
  expect([(await list()).status, await (await list()).json()]).toEqual([503, { code: "maintenance" }]);
  server.faults.set({ kind: "outdated" });
  expect([(await list()).status, await (await list()).json()]).toEqual([409, { code: "client_update_required" }]);

  server.faults.set({ kind: "lost", proc: "register", times: 1 });
  await expect(device.register("ada")).rejects.toThrow("lost");
  await device.post("login", { email: "ada@example.org", pass: "ada's password" });
  expect((await device.post("accounts_get", {})).users).toHaveLength(1);
});

it("logs slow requests by name, without their content", async () => {
  class SlowPasswords extends Passwords {
    override async hash(password: string): Promise<string> {
      await new Promise((resolve) => setTimeout(resolve, 150));
      return super.hash(password);
    }
  }
  const lines: string[] = [];
  const passwords = new SlowPasswords(TEST_PASSWORD_COST);
  await new TestDevice(testServer({ passwords, report: (line) => lines.push(line) })).register("ada");
  expect(lines).toEqual([expect.stringMatching(/^register took \d+ ms\.$/)]);
});
