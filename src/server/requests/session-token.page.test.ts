import { afterAll, beforeEach, expect, it, vi } from "vitest";
import { accountEndpoint, serverAddress } from "../../core/addresses/endpoint.ts";
import { request } from "./request.ts";
import { installTestServices, services } from "./request-fixture.ts";
import { SESSION_TRUSTED_FOR, SessionStore } from "./session-token.ts";

const KEY = "dovenix_native_session";

let stored: string | null = null;
const bridge = {
  getProtectedValue: vi.fn(async () => stored),
  setProtectedValue: vi.fn(async (_name: string, value: string) => {
    stored = value;
  }),
};
const sent: Record<string, string>[] = [];
let answer = () => new Response("ok");

async function send(url = `${accountEndpoint}/a`, proc = "modify"): Promise<Record<string, string>> {
  await request({ url, post: { proc } });
  return sent.at(-1)!;
}

function becomeOld(): void {
  vi.setSystemTime(Date.now() + SESSION_TRUSTED_FOR);
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() });
  becomeOld();
  installTestServices();
  vi.stubGlobal("dovenixDesktop", bridge);
  vi.spyOn(globalThis, "fetch").mockImplementation(async (_address, init) => {
    sent.push(init!.headers as Record<string, string>);
    return answer();
  });
  answer = () => new Response("ok");
});

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.removeItem(KEY);
});

it("sends no session headers if there is no protected storage", async () => {
  vi.stubGlobal("dovenixDesktop", undefined);
  answer = () => new Response("", { headers: { "X-Dovenix-Session": "stray" } });
  await send();
  expect(Object.keys(await send()).filter((name) => name.includes("Session"))).toEqual([]);
});

it("moves an unencrypted token into the protected storage once", async () => {
  localStorage.setItem(KEY, "old/1");
  expect(await send()).toMatchObject({ "X-Dovenix-Session": "old%2F1", "X-Dovenix-Native-Session": "1" });
  expect(stored).toBe("old/1");
  expect(localStorage.getItem(KEY)).toBeNull();

  localStorage.setItem(KEY, "older");
  becomeOld();
  expect(await SessionStore.read()).toBe("old/1");
  expect(localStorage.getItem(KEY)).toBeNull();
});

it("stores the renewed token from any answer of the server, and never sends it to other servers", async () => {
  answer = () => new Response("", { status: 500, headers: { "X-Dovenix-Session": "renewed" } });
  await send();
  expect(stored).toBe("renewed");
  answer = () => new Response("", { headers: { "X-Dovenix-Session": "planted" } });
  const elsewhere = await send("https://elsewhere.example/bookmarks/");
  expect(Object.keys(elsewhere).filter((name) => name.includes("Session"))).toEqual([]);
  expect(await SessionStore.read()).toBe("renewed");
});

it("reads the storage only if another window may have renewed the token in memory", async () => {
  await Promise.all([send(), send(), send()]);
  expect(bridge.getProtectedValue).toHaveBeenCalledOnce();
  stored = "by another window";
  expect((await send())["X-Dovenix-Session"]).toBe("renewed");
  becomeOld();
  expect((await send())["X-Dovenix-Session"]).toBe("by%20another%20window");

  // The same applies if a long time passes between creating and sending a request.
  stored = "meanwhile";
  const preRequest = () => vi.setSystemTime(Date.now() + SESSION_TRUSTED_FOR + 1);
  await request({ url: `${accountEndpoint}/a`, post: { proc: "modify" }, preRequest });
  expect(sent.at(-1)!["X-Dovenix-Session"]).toBe("meanwhile");
});

it("always uses the stored token for signing in and out, even if another window has just changed it", async () => {
  await SessionStore.write("own");
  for (const [proc, path] of [
    ["login", "/accounts"],
    ["logout", "/logout/index/acc/a"],
    ["web_feed_password", "/bookmarks/index/acc/a"],
  ]) {
    stored = `newer than ${proc}`;
    expect((await send(serverAddress + path, proc))["X-Dovenix-Session"]).toBe(encodeURIComponent(stored));
  }
});

it("prefers a token that arrives while the storage is being read", async () => {
  const reading = SessionStore.read();
  await SessionStore.write("newest");
  expect(await reading).toBe("newest");
  expect(stored).toBe("newest");
});

it("stays signed in until the application is closed if the token can't be stored", async () => {
  bridge.setProtectedValue.mockRejectedValueOnce(new Error("locked"));
  await SessionStore.write("in memory");
  becomeOld();
  expect((await send())["X-Dovenix-Session"]).toBe("in%20memory");
  expect(services.reportClientError).toHaveBeenCalledOnce();
  await SessionStore.write("in memory");
  expect(stored).toBe("in memory");
});
