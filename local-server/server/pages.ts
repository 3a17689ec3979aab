/** Serves the built pages from the server's own origin, for ordinary browsers. */
import { readFile } from "node:fs/promises";
import { extname, isAbsolute, join, relative } from "node:path";
import { getMimeType } from "hono/utils/mime";
import { pagePolicy, withServerAddress } from "../../shared/protocol/index.ts";

/** Pages for signing in and approvals must not be shown in frames of other sites. */
const SIGN_IN_PATH = /^\/(?:$|accounts|browser-login|email-login|forgot|login-link|logout|notify|qr-|sign-in-options)/;
const UNFRAMED = { "X-Frame-Options": "DENY" };

const MISSING_FILE_CODES: ReadonlySet<string | undefined> = new Set(["ENOENT", "ENOTDIR", "EISDIR", "ENAMETOOLONG"]);

/** The content of the file at this path; undefined if there is none */
async function readPageFile(folder: string, path: string): Promise<Buffer | undefined> {
  const file = join(folder, path);
  const inside = relative(folder, file);
  if (inside.startsWith("..") || isAbsolute(inside) || path.includes("\0")) return undefined;
  try {
    return await readFile(file);
  } catch (error) {
    if (MISSING_FILE_CODES.has((error as NodeJS.ErrnoException).code)) return undefined;
    throw error;
  }
}

/** Serves a page or one of its files. Paths without an extension are routes of the application. */
export async function servePage(folder: string, path: string, serverAddress: string): Promise<Response> {
  let name: string;
  try {
    name = decodeURIComponent(path);
  } catch {
    return new Response("This address is malformed.", { status: 400 });
  }
  if (!extname(name)) name = "/index.html";
  const content = await readPageFile(folder, name);
  if (!content) {
    const text = name === "/index.html" ? "The pages aren't built yet: run `npm run build`." : "There is no such file.";
    return new Response(text, { status: 404 });
  }
  if (extname(name) === ".html") {
    return new Response(withServerAddress(content.toString(), serverAddress), {
      headers: {
        "Content-Type": "text/html; charset=utf-8",
        "Content-Security-Policy": pagePolicy(serverAddress, name),
        "Cache-Control": "no-cache",
        ...(SIGN_IN_PATH.test(path) && UNFRAMED),
      },
    });
  }
  return new Response(new Uint8Array(content), {
    headers: {
      "Content-Type": getMimeType(name) ?? "application/octet-stream",
      // These file names contain a hash of the content.
      "Cache-Control": name.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-cache",
    },
  });
}
