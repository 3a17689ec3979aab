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

it("sends nothing about a session where there is no store", async () => {
  vi.stubGlobal("dovenixDesktop", undefined);
  answer = () => new Response("", { headers: { "X-Dovenix-Session": "stray" } });
  await send();
  expect(Object.keys(await send()).filter((name) => name.includes("Session"))).toEqual([]);
});

it("moves a plain token into the store, once", async () => {
  localStorage.setItem(KEY, "old/1");
  expect(await send()).toMatchObject({ "X-Dovenix-Session": "old%2F1", "X-Dovenix-Native-Session": "1" });
  expect(stored).toBe("old/1");
  expect(localStorage.getItem(KEY)).toBeNull();

  localStorage.setItem(KEY, "older");
  becomeOld();
  expect(await SessionStore.read()).toBe("old/1");
  expect(localStorage.getItem(KEY)).toBeNull();
});

it("takes the renewed token of any answer of the server's, and shows it to nobody else", async () => {
  answer = () => new Response("", { status: 500, headers: { "X-Dovenix-Session": "renewed" } });
  await send();
  expect(stored).toBe("renewed");
  answer = () => new Response("", { headers: { "X-Dovenix-Session": "planted" } });
  const elsewhere = await send("https://elsewhere.example/bookmarks/");
  expect(Object.keys(elsewhere).filter((name) => name.includes("Session"))).toEqual([]);
  expect(await SessionStore.read()).toBe("renewed");
});

it("asks the store only when another window's renewal could have outdated the copy in memory", async () => {
  await Promise.all([send(), send(), send()]);
  expect(bridge.getProtectedValue).toHaveBeenCalledOnce();
  stored = "by another window";
  expect((await send())["X-Dovenix-Session"]).toBe("renewed");
  becomeOld();
  expect((await send())["X-Dovenix-Session"]).toBe("by%20another%20window");

  // The same after a long wait between the making of a request and its sending.
  stored = "meanwhile";
  const preRequest = () => vi.setSystemTime(Date.now() + SESSION_TRUSTED_FOR + 1);
  await request({ url: `${accountEndpoint}/a`, post: { proc: "modify" }, preRequest });
  expect(sent.at(-1)!["X-Dovenix-Session"]).toBe("meanwhile");
});

it("signs in and out with what the store holds, whatever other windows did a moment ago", async () => {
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

it("lets a token that arrives during a read win over it", async () => {
  const reading = SessionStore.read();
  await SessionStore.write("newest");
  expect(await reading).toBe("newest");
  expect(stored).toBe("newest");
});

it("stays signed in until the application ends when the store refuses the token", async () => {
  bridge.setProtectedValue.mockRejectedValueOnce(new Error("locked"));
  await SessionStore.write("in memory");
  becomeOld();
  expect((await send())["X-Dovenix-Session"]).toBe("in%20memory");
  expect(services.reportClientError).toHaveBeenCalledOnce();
  await SessionStore.write("in memory");
  expect(stored).toBe("in memory");
});
