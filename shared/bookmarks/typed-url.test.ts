import { expect, it } from "vitest";
import { isScriptUrl, normalizeScriptBookmarkSettings, scriptBookmarkDecision } from "./script-bookmark-policy.ts";
import { hasUrlScheme, isNotPlainHttp, parseTypedUrl } from "./typed-url.ts";

it("completes addresses and leaves other texts unchanged", () => {
  const completed = { isUrl: true, protocolOmitted: true };
  const complete = { isUrl: true, protocolOmitted: false };
  const none = { isUrl: false, protocolOmitted: false };
  const cases: [typed: string, value: string, result: typeof none][] = [
    ["two words", "two words", none],
    ["example.org and more", "example.org and more", none],
    ["localhost", "localhost", none],
    ["one..two", "one..two", none],
    [".one", ".one", none],
    ["", "", none],
    ["https://a b", "https://a%20b", complete],
    ["https:///example.org//x", "https://example.org//x", complete],
    ["ftp:/example.org", "ftp://example.org", complete],
    ["file:///home/ann", "file:///home/ann", complete],
    ["//ab", "https://ab", completed],
    ["//example.org/a b", "https://example.org/a%20b", completed],
    ["///example.org", "https://example.org", completed],
    ["Example.org", "https://Example.org", completed],
    ["\u200Bhttps://example.org/a\u200E", "https://example.org/a", complete],
    ["Bread\u200B", "Bread\u200B", none],
    ["localhost:3000/x", "https://localhost:3000/x", completed],
    ["javascript:alert(1, 2)", "javascript:alert(1, 2)", complete],
    ["mailto:ann@example.org", "mailto:ann@example.org", complete],
    ["data:image/png;base64,AA//", "data:image/png;base64,AA//", complete],
  ];
  for (const [typed, value, result] of cases) expect(parseTypedUrl(typed), typed).toEqual({ value, ...result });
  expect(parseTypedUrl(null)).toEqual({ value: "", ...none });
});

it("recognizes complete and secure addresses", () => {
  const schemes = ["HTTPS://x", "about:blank", "About:blank", "mailto:x", "data:", "javascript:x"].map(hasUrlScheme);
  expect(schemes).toEqual([true, true, false, false, false, true]);
  expect(["HTTP://x", "ftp://x", "", "javascript:x"].map(isNotPlainHttp)).toEqual([false, true, true, false]);
});

it("recognizes hidden scripts, and never runs them automatically", () => {
  const scripts = [" javascript:alert(1)", "JAVASCRIPT:x", "java\tscript:x", "\u0001\njavascript:", 7, null];
  expect(scripts.map(isScriptUrl)).toEqual([true, true, true, true, false, false]);
  expect(["vbscript:x", "https://x/javascript:y"].map(isScriptUrl)).toEqual([false, false]);

  const url = "javascript:x";
  const verdict = (options: Partial<Parameters<typeof scriptBookmarkDecision>[0]>) => {
    const { allowed, reason } = scriptBookmarkDecision({ url, ...options });
    return [allowed, reason];
  };
  expect(verdict({ url: "https://x", automatic: true })).toEqual([true, "not-script"]);
  expect(verdict({ enabled: true, automatic: true })).toEqual([false, "own-automatic"]);
  expect(verdict({ enabled: true, publicCollection: true })).toEqual([true, "public-enabled"]);
  expect(verdict({})).toEqual([false, "own-disabled"]);

  expect(normalizeScriptBookmarkSettings({ publicEnabled: "1" })).toEqual({ ownEnabled: false, publicEnabled: true });
  expect(normalizeScriptBookmarkSettings({ ownEnabled: 0, enabled: 1 }).ownEnabled).toBe(false);
  expect(normalizeScriptBookmarkSettings("broken")).toEqual({ ownEnabled: false, publicEnabled: false });
});
