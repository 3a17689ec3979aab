import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { beforeEach, expect, it, vi } from "vitest";

vi.mock("electron", () => import("../testing/electron.ts"));

const { freshUserData } = await import("../testing/electron.ts");
const { answerPageRequest } = await import("./app-scheme.ts");

const SERVER = "http://127.0.0.1:4790";
let pages: string;

beforeEach(() => {
  const folder = freshUserData();
  pages = join(folder, "desktop-dist");
  const files = {
    "desktop/main.js": "secret",
    "desktop-dist-old/index.html": "secret",
    "desktop-dist/index.html": '<meta name="dovenix-server" content="">',
    "desktop-dist/base.css": "css",
    "desktop-dist/assets/index.js": "js",
    "desktop-dist/assets/font.woff2": "font",
  };
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), content);
  }
});

const request = (path: string) => answerPageRequest(`dovenix-desktop://app${path}`, SERVER, pages);

it.each([
  ["", "text/html; charset=utf-8"],
  ["/?from=tray#top", "text/html; charset=utf-8"],
  ["/w/ab12", "text/html; charset=utf-8"],
  ["/assets", "text/html; charset=utf-8"],
  ["/assets/index.js?v=1", "text/javascript; charset=utf-8"],
  ["/assets/font.woff2", "font/woff2"],
  ["/w/ab12/base.css", "text/css; charset=utf-8"],
])("serves %j as %s", async (path, type) => {
  const response = await request(path);
  expect([response.status, response.headers.get("Content-Type")]).toEqual([200, type]);
});

it.each([
  "/nowhere.png",
  "/..%2fdesktop%2fmain.js",
  "/..%2fdesktop-dist-old%2findex.html",
  "/a/%2e%2e%2f%2e%2e%2fdesktop/main.js",
])("returns 404 for %s", async (path) => {
  const response = await request(path);
  expect([response.status, await response.text()]).toEqual([404, "Not found"]);
});

it("returns 400 if the path can't be decoded", async () => {
  const response = await request("/%E0%A4%A");
  expect([response.status, await response.text()]).toEqual([400, ""]);
});

it("tells documents which server to use, and only allows connections to this one", async () => {
  const response = await request("/accounts");
  expect(await response.text()).toContain(`content="${SERVER}"`);
  expect(response.headers.get("Content-Security-Policy")).toContain(`connect-src 'self' ${SERVER}`);
});
