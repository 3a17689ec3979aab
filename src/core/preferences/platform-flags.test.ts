/*
 * Checks what is concluded from the browser's user agent and the desktop bridge. The flags are
 * computed while their module loads, so each test sets up the globals first and then imports a new
 * copy.
 */
import { afterEach, expect, it, vi } from "vitest";
import { clientPlatformSlug, slugify } from "./client-platform.ts";

const AGENTS = {
  desktopOnMac:
    "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Dovenix/1.0 Chrome/140.0.0.0 Safari/537.36",
  edge: "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36 Edg/140.0.0.0",
  iPhone:
    "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1",
  firefox: "Mozilla/5.0 (X11; Linux x86_64; rv:140.0) Gecko/20100101 Firefox/140.0",
};

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetModules();
});

// The names are in alphabetical order, as the found ones are sorted. An iPhone counts as
// "desktop-mac" because its user agent contains "like Mac OS X".
it.each([
  ["desktopOnMac", ["isChrome"], "desktop-mac"],
  ["edge", ["isEdge"], "desktop-windows"],
  ["iPhone", ["isIOS", "isSafari"], "desktop-mac"],
  ["firefox", ["isFirefox"], ""],
] as const)("recognizes browsers and platforms: %s", async (agent, expected, slug) => {
  vi.stubGlobal("navigator", { userAgent: AGENTS[agent] });
  // With a bridge, `isOutsideDesktop` is false and stays out of the list of true flags.
  vi.stubGlobal("window", { dovenixDesktop: {} });
  const flags = Object.entries(await import("./platform-flags.ts")).filter(([, value]) => value === true);
  expect(flags.map(([name]) => name).sort()).toEqual(expected);
  expect(clientPlatformSlug()).toBe(slug);
});

it("is outside the desktop application if there is no bridge or no window", async () => {
  expect((await import("./platform-flags.ts")).isOutsideDesktop).toBe(true);
  // Without this, the second import would return the same module with its old result.
  vi.resetModules();
  vi.stubGlobal("window", {});
  expect((await import("./platform-flags.ts")).isOutsideDesktop).toBe(true);
});

it("keeps only lower-case letters, digits and hyphens in a slug", () => {
  // The underscore becomes a hyphen, while "M", the space and "!" are dropped.
  expect(slugify("desktop_Mac 2!")).toBe("desktop-ac2");
  expect(slugify(undefined)).toBe("");
});
