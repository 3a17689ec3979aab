import { expect, it } from "vitest";
import { challengeOf, requestIdOf } from "../../shared/protocol/browser-login-proof.ts";
import type { ApprovalAnswer } from "../../shared/protocol/index.ts";
import { usedClients } from "../access/index.ts";
import { TEST_ADDRESS, TestDevice, testServer } from "../server/test-device.ts";
import { APPROVAL_LIFE, requestApproval } from "./approvals.ts";

const verifier = "v".repeat(64);
const closed = { success: "false", failure: "approval_closed" };

async function begun() {
  const server = testServer();
  const browser = new TestDevice(server);
  const hash = await browser.register("ada");
  const application = new TestDevice(server);
  const challenge = await challengeOf(verifier);
  const request = await requestIdOf(challenge);
  expect(await application.post("browser_auth_start", { request, challenge })).toEqual({ success: "true" });
  const approve = (email = "ada@example.org", device = browser) =>
    device.post("extension_auth_approve", { request, confirm: "1", email });
  const poll = (secret = verifier) => application.post("browser_auth_poll", { request, verifier: secret });
  return { server, browser, application, hash, challenge, request, approve, poll };
}

it("signs the application in once a browser has approved it, and only once", async () => {
  const { browser, application, hash, request, approve, poll } = await begun();
  expect(await application.post("extension_auth_status", { request })).toEqual({ login_required: "true" });
  expect(await browser.post("extension_auth_status", { request })).toEqual({ pending: "true" });
  expect(await poll()).toEqual({ success: "false", pending: "true" });
  expect(await approve()).toEqual({ success: "true", approved: "true" });
  expect(await poll("w".repeat(64))).toHaveProperty("code", "malformed");
  expect(await poll()).toMatchObject({ success: "true", hash, token: application.token });
  expect((await application.post("accounts_get", {})).users).toHaveLength(1);
  expect(await poll()).toEqual({ success: "false" });
  // Reloading the page of the approval shows that it was given.
  expect(await browser.post("extension_auth_status", { request })).toEqual({ success: "true", approved: "true" });
});

it("accepts an approval only for an account that is signed in there, and only the first one", async () => {
  const { server, browser, application, request, approve, poll } = await begun();
  await new TestDevice(server).register("eve");
  expect(await approve("eve@example.org")).toEqual({ choose_account: "true" });
  expect(await approve("ada@example.org", application)).toEqual({ login_required: "true" });
  const unconfirmed = { request, email: "ada@example.org" } as never;
  expect(await browser.post("extension_auth_approve", unconfirmed)).toHaveProperty("code", "malformed");
  expect(await poll()).toHaveProperty("pending");

  await approve();
  await browser.register("bob");
  expect(await approve("bob@example.org")).toEqual(closed);
  expect(await poll()).toHaveProperty("name", "ada");
});

it("deletes a request after five minutes, and accepts none that isn't derived from its challenge", async () => {
  const { server, browser, application, challenge, request, approve, poll } = await begun();
  server.clock.now += APPROVAL_LIFE;
  expect([await approve(), await poll()]).toEqual([closed, { success: "false" }]);
  expect(await browser.post("extension_auth_status", { request })).toEqual(closed);
  const foreign = { request: "r".repeat(43), challenge };
  expect(await application.post("browser_auth_start", foreign)).toHaveProperty("code", "malformed");
});

it("answers the approvals of programs at their own addresses", async () => {
  const server = testServer();
  const ada = { proc: "register", name: "ada", email: "ada@example.org", pass: "ada's password" };
  const post = (path: string, fields: Record<string, string>, cookie = "") =>
    server.fetch(
      new Request(TEST_ADDRESS + path, {
        method: "POST",
        headers: { Origin: TEST_ADDRESS, Cookie: cookie },
        body: new URLSearchParams(fields),
      }),
    );
  const [cookie] = (await post("/accounts", ada)).headers.get("set-cookie")!.split(";");
  const ask = async (path: string, fields: Record<string, string>) =>
    (await (await post(path, fields, cookie)).json()) as ApprovalAnswer;

  for (const kind of ["cli", "raycast", "mcp"] as const) {
    const request = kind.padEnd(40, "x");
    requestApproval(server.database, kind, request, server.clock.now);
    expect(await ask("/accounts", { proc: "extension_auth_status", request })).toEqual(closed);
    expect(await ask(`/${kind}/auth-status`, { request })).toEqual({ pending: "true" });
    const approved = { success: "true", approved: "true" };
    expect(await ask(`/${kind}/auth-approve`, { request, confirm: "1", email: ada.email })).toEqual(approved);
    expect(await ask(`/${kind}/auth-status`, { request })).toEqual(approved);
  }
  expect(usedClients(server.database, 1)).toEqual(["cli", "mcp", "raycast"]);
});
