import { expect, it } from "vitest";
import { matchesPattern } from "./web-request.ts";

it.each([
  ["<all_urls>", "dovenix-desktop://app/", true],
  ["http://*/*", "http://127.0.0.1:4790/accounts?a=1", true],
  ["http://*/*", "https://example.org/", false],
  ["*://*.example.org/*", "https://example.org/", true],
  ["*://*.example.org/*", "https://deep.sub.example.org:8080/a", true],
  ["*://*.example.org/*", "https://badexample.org/", false],
  ["https://example.org/w/*", "https://example.org/v/1", false],
  ["https://example.org:8080/*", "https://example.org/", false],
  ["https://*/*", "https://evil.org/https://example.org/", true],
  ["https://example.org/*", "https://evil.org/https://example.org/", false],
])("matches the pattern %s with %s: %s", (pattern, address, fits) => {
  expect(matchesPattern(pattern, address)).toBe(fits);
});

it("rejects a text that isn't a pattern", () => {
  expect(() => matchesPattern("example.org", "")).toThrow("Invalid url pattern");
});
