/*
 * Passes errors to a reporter whose `fetch` is a mock, then decodes the form body of the recorded
 * request to compare its fields. The first group checks what a report contains and how its size is
 * limited, the second which errors are dropped without a request. Options given with a single
 * report take precedence over those the reporter was created with, which is how cases switch the
 * mode, the server address or `fetch`.
 */
import { describe, expect, it, vi } from "vitest";
import { StorageAreaError } from "../errors/storage-failure.ts";
import { type ClientErrorOptions, type ClientErrorReport, createClientErrorReporter } from "./reporter.ts";

const PAGE = { protocol: "dovenix-desktop:", host: "app" };
const OURS = "at open (dovenix-desktop://app/assets/index-1f.js?v=2:10:5)";
const OURS_PLAIN = "at dovenix-desktop://app/assets/index-1f.js:10:5";
const EXTENSION = "at content (chrome-extension://abcdef/content.js:1:20)";

/** Sends a report to a server that records it. */
async function report(details: ClientErrorReport, options: ClientErrorOptions = {}) {
  const send = vi.fn<typeof fetch>(async () => new Response("{}"));
  const reporter = createClientErrorReporter({
    mode: "send",
    apiUrl: "https://server.test/",
    appVersion: "1.2.3",
    buildMedium: "desktop",
    location: PAGE,
    fetch: send,
  });
  const taken = await reporter.reportClientError(details, options);
  // Without a request there is no first call, so `address` is undefined. The tests of ignored
  // errors rely on this.
  const [address, init] = send.mock.calls[0] ?? [];
  const body = String(init?.body ?? "");
  return { taken, address, init, body, post: Object.fromEntries(new URLSearchParams(body)) };
}

function failure(message: string, stack: string): Error {
  // Replaces the engine's own stack, so that the frames are the same wherever the tests run.
  return Object.assign(new TypeError(message), { stack: `TypeError: ${message}\n    ${stack}` });
}

describe("error report", () => {
  it("contains where an error arose, without hosts, queries and local folders", async () => {
    // The position in `OURS` follows a query and is cut off with it, leaving
    // "/assets/index-1f.js". `OURS_PLAIN` has no query, so ":10:5" stays part of its path.
    const error = failure("Could not load https://shop.test/basket?user=ada", `${OURS}\n    ${OURS_PLAIN}`);
    const { address, init, post, taken } = await report({ error });
    expect(taken).toBe(true);
    expect(address).toBe("https://server.test/client-errors");
    expect(init).toMatchObject({ method: "POST", keepalive: true });
    expect(post).toEqual({
      kind: "error",
      message: "Could not load /basket",
      script_origin: "app",
      source: "/assets/index-1f.js",
      line: "10",
      column: "5",
      stack: "TypeError: Could not load /basket\n    at open (/assets/index-1f.js)\n    at /assets/index-1f.js:10:5",
      app_version: "1.2.3",
      build_medium: "desktop",
    });
    const given = await report({
      message: "Own words",
      error,
      source: "file:///home/ada/x/page.js",
      line: "7",
      column: -3,
    });
    // Given details win over those found in the stack, but the column -3 is unusable, so the
    // stack's 5 takes its place. Of the file address, only the name remains, as the folders may
    // contain the user's name.
    expect(given.post).toMatchObject({ message: "Own words", source: "/page.js", line: "7", column: "5" });
  });

  // A message may have 500 bytes: "a" and 166 euro signs of three bytes each make 499, and another
  // sign would not fit. A run of control characters becomes one space, while a tab is kept. The
  // address with two ports can't be parsed, so its host is cut off by pattern, and nothing remains
  // between the two spaces.
  it.each([
    ["a text", { error: "broken" }, "broken"],
    ["an error without a message", { error: new RangeError() }, "RangeError"],
    ["nothing", {}, "An error without a message"],
    ["control characters", { message: " a\u0000\u0007b\tc " }, "a b\tc"],
    ["half a character", { message: "a\ud83d" }, "a\ufffd"],
    ["many characters", { message: `a${"€".repeat(600)}` }, `a${"€".repeat(166)}`],
    ["a port that isn't one", { message: "x https://shop.test:80:10:5 y" }, "x  y"],
  ])("has a message for %s", async (_name, details, message) => {
    expect((await report(details)).post["message"]).toBe(message);
  });

  it("is sent even if the error's properties can't be read", async () => {
    const error = new Proxy(new Error("hidden"), {
      get() {
        throw new Error("no entry");
      },
    });
    expect((await report({ error, message: "seen" })).post["message"]).toBe("seen");
  });

  it("is at most 4,000 characters long", async () => {
    // The limit applies to the encoded body. Clipped to 2,000 bytes, the stack still holds 666
    // pairs of "/é", and each pair takes nine characters when encoded, almost 6,000 in all. The
    // stack is therefore emptied, which leaves room for the diagnostics.
    const long = await report({ message: "m", stack: "/é".repeat(900), startup_diagnostics: { stage: "render" } });
    expect(long.post["stack"]).toBe("");
    expect(long.post["startup_diagnostics"]).toBe('{"stage":"render"}');
    // Encoded, the message takes 1,500 characters, the source 897 and the stack 1,460. Only 143 of
    // the 4,000 remain for field names and the other values, so here the diagnostics are left out
    // and the stack stays whole.
    const full = await report({
      message: "é".repeat(250),
      source: `/${"é".repeat(149)}`,
      stack: "a".repeat(1460),
      startup_diagnostics: { stage: "render" },
    });
    expect(full.post["stack"]).toHaveLength(1460);
    expect(full.post).not.toHaveProperty("startup_diagnostics");
  });

  it("includes only known entries of the startup diagnostics", async () => {
    // Numbers that are too large are capped, whereas a negative number, free text, a file name
    // with a path and an unknown key are dropped.
    const { post } = await report({
      startup_diagnostics: {
        loader: "redirect",
        ready: "typed by somebody",
        attempts: 1e12,
        completed: -1,
        online: true,
        active_file: "index.1f3c.js",
        failed_file: "../secret.1f.js",
        password: "x",
      },
    });
    expect(JSON.parse(post["startup_diagnostics"]!)).toEqual({
      loader: "redirect",
      attempts: 86_400_000,
      online: true,
      active_file: "index.1f3c.js",
    });
  });
});

describe("ignored errors", () => {
  const quota = new DOMException("full", "QuotaExceededError");
  const denied = "Failed to read the 'localStorage' property from 'Window': Access is denied for this document.";

  it.each<[string, ClientErrorReport, ClientErrorOptions?]>([
    ["a canceled request", { message: "x", error: { code: "bookmark_request_canceled" } }],
    ["another reporting mode", { message: "x" }, { mode: "quiet" }],
    ["no server address", { message: "x" }, { apiUrl: "" }],
    ["a full storage", { error: quota }],
    ["a full storage, recognized by its message", { message: "Uncaught (in promise) QuotaExceededError: full" }],
    ["a full storage area", { error: new StorageAreaError("localStorage", "set", quota) }],
    ["a forbidden storage", { error: new DOMException(denied, "SecurityError") }],
    ["a forbidden storage, recognized by its message", { message: `Uncaught SecurityError: ${denied}` }],
    ["an error in an extension", { error: failure("x", EXTENSION) }, { filterExternalExtensions: true }],
    ["an error in the console", { error: failure("x", "at <anonymous>:1:7") }, { filterExternalExtensions: true }],
  ])("%s", async (_name, details, options) => {
    // The undefined address shows that no request was made at all, not merely that the server
    // refused one.
    expect(await report(details, options)).toMatchObject({ taken: false, address: undefined });
  });

  it("tells extension and console errors apart from similar ones", async () => {
    const filter = { filterExternalExtensions: true };
    expect((await report({ error: failure("x", EXTENSION) })).post["script_origin"]).toBe("external-extension");
    expect((await report({ error: failure("x", "at <anonymous>:1:7") })).post["script_origin"]).toBe("unknown");
    // One frame of our own is enough to have the error sent despite the filter.
    const mixed = await report({ error: failure("x", `${OURS}\n    ${EXTENSION}`) }, filter);
    expect(mixed.post["script_origin"]).toBe("mixed");
    const elsewhere = await report({ error: failure("x", "at https://other.test/a.js:1:2") }, filter);
    expect(elsewhere.post["script_origin"]).toBe("unknown");
    // A full localStorage is ignored, but the same failure in indexedDB is reported, with the
    // storage details put before the message.
    const storage = await report({ error: new StorageAreaError("indexedDB", "set", quota) });
    expect(storage.post["message"]).toMatch(/^\[Storage: indexedDB set quota, QuotaExceededError] Storage operation/);
    // A localStorage failure with another cause than lack of space or denied access is reported as
    // well.
    expect((await report({ error: new StorageAreaError("localStorage", "get", new Error()) })).taken).toBe(true);
  });
});

it("returns false if the server refuses the report or can't be reached", async () => {
  expect((await report({}, { fetch: async () => new Response("", { status: 500 }) })).taken).toBe(false);
  // A rejected `fetch` must resolve to false too, because callers don't handle a rejection of the
  // reporter itself.
  expect((await report({}, { fetch: () => Promise.reject(new TypeError("offline")) })).taken).toBe(false);
});
