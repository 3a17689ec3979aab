import { expect, it } from "vitest";
import { readEntrance } from "./read-entrance.ts";

const ID = "a-Z_9".repeat(7);
const at = (path: string, inBrowser = true) => readEntrance(`https://dovenix.test${path}`, inBrowser);

it.each([
  [`/accounts#extension-auth/${ID}`, "extension", ""],
  [`/accounts#extension-auth/${ID}?origin=desktop&hotkey=Ctrl%2BK`, "extension", "desktop"],
  [`/#extension-auth/${ID}?origin=elsewhere`, "extension", ""],
  [`/accounts#cli-auth/${"i".repeat(32)}`, "cli", ""],
  [`/accounts#raycast-auth/${"i".repeat(160)}`, "raycast", ""],
  [`/accounts#mcp-auth/${ID}`, "mcp", ""],
  [`/accounts#cli-auth/${ID}?origin=desktop`, undefined, undefined],
  [`/accounts#cli-auth/${"i".repeat(31)}`, undefined, undefined],
  [`/accounts#cli-auth/${"i".repeat(161)}`, undefined, undefined],
  [`/accounts#cli-auth/${ID}/`, undefined, undefined],
  ["/accounts#public-access", undefined, undefined],
])("recognizes the approval of %s", (path, kind, origin) => {
  const { approval, isPlainBrowser } = at(path);
  expect([approval?.kind, approval?.origin, isPlainBrowser]).toEqual([kind, origin, false]);
  expect(at(path, false).approval).toBeUndefined();
});

it("recognizes the desktop application's shortcut and the request for access in the address", () => {
  expect(at(`/accounts#extension-auth/${ID}?hotkey=Alt%2BSpace`).approval).toMatchObject({
    id: ID,
    hotkey: "Alt+Space",
  });
  expect([at("/accounts#public-access"), at("/accounts#public-access2")].map((one) => one.asksForAccess)).toEqual([
    true,
    false,
  ]);
});

it.each([
  ["/accounts#public-access", true],
  ["/accounts#mcp-auth/x", true],
  ["/accounts#public-access/", false],
  ["/accounts#settings", false],
  ["/accounts", false],
  ["/elsewhere#public-access", false],
  ["https://elsewhere.test/accounts#public-access", false],
])("returns to %s: %s", (path, counts) => {
  const { page, returnAddress } = at(`/browser-login?return=${encodeURIComponent(path)}`);
  expect([returnAddress, page]).toEqual(counts ? [path, "accounts"] : ["", "browserLogin"]);
});

it("has pages for the ways of signing in and for signing in through another browser, which only browsers have", () => {
  expect([at("/sign-in-options?x"), at("/browser-login"), at("/browser-login", false)].map(({ page }) => page)).toEqual(
    ["signInOptions", "browserLogin", "accounts"],
  );
  expect(at(`/browser-login#cli-auth/${ID}`).page).toBe("accounts");
});
