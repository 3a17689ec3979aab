/** Serves the application's pages from its installed files, under the private scheme. */
import { readFile, stat } from "node:fs/promises";
import { basename, extname, join, resolve, sep } from "node:path";
import { protocol } from "electron";
import { pagePolicy, withServerAddress } from "../../shared/protocol/index.ts";
import { DESKTOP_BUNDLED_APP_SCHEME, runtimeConfig } from "../core/index.ts";
import { PAGE_FOLDER } from "../folders.ts";

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".map": "application/json; charset=utf-8",
  ".webmanifest": "application/manifest+json; charset=utf-8",
  ".txt": "text/plain; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".gif": "image/gif",
  ".ico": "image/x-icon",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
};

/** Gives the scheme the same rights as a web origin. Call this before Electron is ready. */
export function registerAppScheme(): void {
  protocol.registerSchemesAsPrivileged([
    {
      scheme: DESKTOP_BUNDLED_APP_SCHEME,
      privileges: { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, codeCache: true },
    },
  ]);
}

async function isFile(path: string): Promise<boolean> {
  return stat(path).then(
    (found) => found.isFile(),
    () => false,
  );
}

/** Returns the file for a decoded path, or undefined. */
async function fileFor(path: string, pageFolder: string): Promise<string | undefined> {
  const wanted = resolve(pageFolder, path.replace(/^\/+/, "") || "index.html");
  if (!wanted.startsWith(pageFolder + sep)) return undefined;
  if (await isFile(wanted)) return wanted;
  // Pages at nested routes request relative scripts and pictures below their route, but these files are at the top
  // level. A path without an extension is a route, for which the main page is served.
  const instead = join(pageFolder, extname(path) ? basename(path) : "index.html");
  return (await isFile(instead)) ? instead : undefined;
}

/** Returns the application's file for a page's request. Only the path of the address is used. */
export async function answerPageRequest(
  address: string,
  serverAddress: string,
  pageFolder: string = PAGE_FOLDER,
): Promise<Response> {
  let path: string;
  try {
    path = decodeURIComponent(new URL(address).pathname);
  } catch {
    return new Response(null, { status: 400 });
  }
  const file = await fileFor(path, pageFolder);
  if (!file) return new Response("Not found", { status: 404 });
  const type = CONTENT_TYPES[extname(file).toLowerCase()] ?? "application/octet-stream";
  const headers = new Headers({ "Content-Type": type, "X-Content-Type-Options": "nosniff" });
  if (extname(file) !== ".html") return new Response(await readFile(file), { headers });
  headers.set("Content-Security-Policy", pagePolicy(serverAddress, file));
  return new Response(withServerAddress(await readFile(file, "utf8"), serverAddress), { headers });
}

/** Registers the handler for the scheme. */
export function registerAppProtocol(): void {
  protocol.handle(DESKTOP_BUNDLED_APP_SCHEME, (request) => answerPageRequest(request.url, runtimeConfig.serverAddress));
}
