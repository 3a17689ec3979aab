import { expect, it } from "vitest";
import { actionsFor, isBrowserOnlyAddress } from "./action-rules.ts";

it("offers the actions that fit an address", () => {
  const cases: [url: string, expected: string][] = [
    ["", ""],
    ["https://example.org/", "open reminder share wayback"],
    ["https://example.org/page", "open reminder share homepage wayback"],
    ["http://example.org?q", "open reminder share homepage wayback"],
    ["https://example.org/#part", "open reminder share homepage wayback"],
    ["https://www.youtube.com/watch?v=1", "open reminder share homepage"],
    ["https://music.youtube.com/x", "open reminder share homepage"],
    ["https://notyoutube.com/x", "open reminder share homepage wayback"],
    ["ftp://example.org/file", "open reminder share"],
    ["javascript:alert(1)", "open reminder share"],
  ];
  for (const [url, expected] of cases) expect([url, [...actionsFor(url, false)].join(" ")]).toEqual([url, expected]);
  expect([...actionsFor("https://dovenix.example/a#~/1", true)]).toEqual(["open", "reminder"]);
});

it("recognizes addresses that browsers don't open from links", () => {
  expect(["about:config", "Chrome://flags", "about:", "https://about:1"].map(isBrowserOnlyAddress)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
