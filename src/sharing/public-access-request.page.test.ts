/*
 * Runs saving, loading and sending an access request against real localStorage, with the server
 * call replaced by a mock. The storage tests change the clock or the stored text and then check
 * both the result and that nothing is left behind. The sending test invokes the callbacks passed
 * to `request` one at a time, to see how each settles the promise.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { request } from "../server/requests/request.ts";
import {
  loadPublicAccessRequest,
  type PublicAccessRequestState,
  savePublicAccessRequest,
  sendPublicAccessRequest,
} from "./index.ts";

// Replaces only `request`; the module's other exports stay real.
vi.mock(import("../server/requests/request.ts"), async (original) => ({ ...(await original()), request: vi.fn() }));

const wanted = { apiUrl: "https://server.test/w/ab12", returnUrl: "/w/ab12?x#y", role: "write" } as const;
const minutes = (count: number) => count * 60_000;

beforeEach(() => {
  localStorage.clear();
  // Only Date is faked, so the time moves just when a test sets it, while real timers keep
  // running.
  vi.useFakeTimers({ toFake: ["Date"] });
});
afterEach(() => vi.useRealTimers());

it("stores a request for half an hour", async () => {
  const saved = await savePublicAccessRequest(wanted);
  vi.setSystemTime(Date.now() + minutes(29));
  expect(await loadPublicAccessRequest()).toEqual(saved);
  // 29 + 1 minutes make the age exactly 1,800,000 ms. The check requires `created` to be later
  // than now minus that span, so the request has expired at this very moment and loading removes
  // it.
  vi.setSystemTime(Date.now() + minutes(1));
  expect([await loadPublicAccessRequest(), localStorage.length]).toEqual([null, 0]);
});

it.each([
  ["another role", { role: "admin" }],
  ["no address to return to", { returnUrl: "" }],
  ["invalid JSON", "{"],
  ["no content", null],
])("discards a stored request with %s", async (_case, change) => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  await savePublicAccessRequest(wanted);
  const [key = ""] = Object.keys(localStorage);
  const stored = JSON.parse(localStorage.getItem(key)!) as PublicAccessRequestState;
  // For the null case this is null, so the text "null" is stored: valid JSON without a request in
  // it.
  const isRecord = typeof change === "object" && change;
  localStorage.setItem(key, typeof change === "string" ? change : JSON.stringify(isRecord && { ...stored, ...change }));
  expect([await loadPublicAccessRequest(), localStorage.length]).toEqual([null, 0]);
  // Only the broken JSON warns. The other cases parse and then fail validation silently.
  expect(warn.mock.calls).toEqual(change === "{" ? [["Could not parse public access request state."]] : []);
  warn.mockRestore();
});

it("resolves with the answer, and rejects with any other result", async () => {
  // Prepares the mock for one call, which hands its parameters to `finish`. It resolves with
  // undefined, so only the callback chosen there settles the promise under test.
  const end = (finish: (params: Parameters<typeof request>[0]) => unknown) =>
    vi.mocked(request).mockImplementationOnce(async (params) => {
      await finish(params);
      return undefined;
    });
  end(({ post, success }) => success?.(JSON.stringify(post)));
  const fields = { proc: "web_feed_request_access", role: "write", email: "" };
  expect(await sendPublicAccessRequest(wanted)).toEqual(fields);
  end(({ success }) => success?.("<html>"));
  await expect(sendPublicAccessRequest(wanted)).rejects.toMatchObject({ name: "SyntaxError", rawResponse: "<html>" });
  end(({ failure }) => failure?.("no", 500));
  await expect(sendPublicAccessRequest(wanted)).rejects.toEqual({ rawResponse: "no", status: 500 });
  end(({ onDiscard }) => onDiscard?.());
  await expect(sendPublicAccessRequest(wanted)).rejects.toHaveProperty("code", "bookmark_request_canceled");
});
