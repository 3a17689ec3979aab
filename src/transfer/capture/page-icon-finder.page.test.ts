import { afterEach, expect, it, vi } from "vitest";
import { type IconCandidate, type IconSearchMode, PageIconFinder } from "./page-icon-finder.ts";

/** A picture of this size as a data URL */
function picture(width: number, height = width): string {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  canvas.getContext("2d")!.fillRect(0, 0, width, height);
  return canvas.toDataURL();
}
const BROKEN = "data:image/png;base64,AAAA";
const inline = (source: string, size: [number, number?]): IconCandidate => {
  const [width, height = width] = size;
  return { source, icon: picture(width, height), isInline: true, width, height };
};
const far = (name: string, size?: number): IconCandidate => ({
  source: "link",
  icon: `//${name}/icon.png`,
  ...(size && { width: size, height: size }),
});

afterEach(() => vi.restoreAllMocks());

async function find(modes: IconSearchMode[], candidates: IconCandidate[], fetchProxyIcon?: () => Promise<string>) {
  const finder = new PageIconFinder(candidates, { allowServerProxy: fetchProxyIcon !== undefined, fetchProxyIcon });
  const found = await finder.getIcon(modes);
  if (!found || !("icon" in found)) return found && "passed on";
  return [found.icon.source, found.icon.verifiedWidth ?? found.icon.width];
}

it("prefers the size closest to 128 pixels, scales large pictures down, and replaces the tab's icon only with a better one", async () => {
  const tab = (size: number) => inline("tab-data", [size]);
  const cases: [modes: IconSearchMode[], candidates: IconCandidate[], expected: unknown][] = [
    [["inline"], [inline("a", [180])], ["a", 180]],
    [["inline"], [inline("a", [64])], "passed on"],
    [["inline"], [inline("a", [512]), inline("b", [64])], ["a", 128]],
    [["inline", "tab"], [inline("og-tag", [128])], ["og-tag", 128]],
    [["tab"], [tab(32), inline("a", [120])], ["a", 120]],
    [["tab"], [tab(64), inline("a", [200, 48])], ["tab-data", 64]],
    [["inline", "tab"], [{ source: "a", icon: BROKEN, isInline: true }], false],
    [
      ["inline", "tab"],
      [{ source: "a", icon: BROKEN, isInline: true }, inline("b", [16])],
      ["b", 16],
    ],
    [["proxy", "tab"], [far("a.org")], false],
  ];
  for (const [modes, candidates, expected] of cases) expect(await find(modes, candidates)).toEqual(expected);
  await expect(new PageIconFinder().getIcon()).rejects.toThrow("modes is required");
});

it("loads at most five pictures, doesn't retry a host that has failed, and returns the state of the search", async () => {
  const fetched = vi.spyOn(window, "fetch").mockImplementation(async (address) => {
    const { host } = new URL(String(address));
    if (host === "down.org") throw new TypeError("no");
    if (host === "page.org") return new Response("<h1>Not found</h1>", { headers: { "Content-Type": "text/html" } });
    if (host === "huge.org") return new Response("x", { headers: { "Content-Length": "6000000" } });
    const bytes = Uint8Array.from(atob(picture(64).split(",")[1]!), (character) => character.charCodeAt(0));
    return new Response(bytes, { headers: { "Content-Type": "image/png" } });
  });
  const names = ["down.org", "down.org", "page.org", "huge.org", "a.org", "b.org", "c.org"];
  const finder = new PageIconFinder(names.map((name, index) => far(name, 128 - index)));
  const state = await finder.getIcon(["fetch"]);
  expect(fetched.mock.calls.map(([address]) => new URL(String(address)).host)).toEqual([
    ...["down.org", "page.org", "huge.org", "a.org", "b.org"],
  ]);
  expect(state).toMatchObject({ passoff: true, arrHostsWithErrors: ["down.org", "huge.org"] });

  const fetchProxyIcon = vi.fn(async () => picture(300));
  const next = new PageIconFinder(state as never, { allowServerProxy: true, fetchProxyIcon });
  expect(await next.getIcon(["proxy", "tab"])).toMatchObject({ success: true, icon: { verifiedWidth: 128 } });
  expect(fetchProxyIcon.mock.calls).toEqual([["https://down.org/icon.png"]]);
});

it("requests at most three pictures from the server, and doesn't treat a refusal as a picture", async () => {
  const refused = vi.fn(async () => "data:text/plain;base64,bm8=");
  const candidates = ["a", "b", "c", "d"].map((name) => far(name, 120));
  expect(await find(["proxy", "tab"], [...candidates, inline("tab-data", [16])], refused)).toEqual(["tab-data", 16]);
  expect(refused).toHaveBeenCalledTimes(3);
});
