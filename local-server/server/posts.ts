/**
 * Parses the forms of requests. No other request is served in the meantime, and anybody can have an account, so forms
 * that would take seconds are refused.
 */
import type { HonoRequest } from "hono";
import type { Post } from "../call/index.ts";

/** Pages send at most two dozen fields. */
const MAX_FIELDS = 200;
/** The maximum length of a field's header, which contains its name and possibly that of a file */
const MAX_HEAD_LENGTH = 2048;

/**
 * The header may contain several types separated by commas, of which the last one counts. A form with files has this
 * single type.
 */
const WITH_FILES = /^multipart\/form-data;[^,]*$/i;

const [PLUS, SPACE] = Buffer.from("+ ");

/** The fields, or undefined if there are too many */
function readUrlEncoded(body: Buffer): URLSearchParams | undefined {
  // In long texts, `URLSearchParams` takes a hundred times as long for a plus sign as for a space.
  for (let at = 0; at < body.length; at++) if (body[at] === PLUS) body[at] = SPACE!;
  const text = body.toString();
  return text.split("&", MAX_FIELDS + 1).length > MAX_FIELDS ? undefined : new URLSearchParams(text);
}

/** Checks that a form has few parts with short headers. Its first line is the boundary between them. */
function isSimple(body: Buffer): boolean {
  const border = body.subarray(0, Math.max(body.indexOf("\r\n"), 0));
  if (!border.length) return false;
  let parts = 0;
  for (let at = 0; at >= 0; at = body.indexOf(border, at + border.length)) {
    const head = body.subarray(at + border.length, at + border.length + MAX_HEAD_LENGTH);
    if (++parts > MAX_FIELDS || !(head.includes("\r\n\r\n") || head.indexOf("--") === 0)) return false;
  }
  return true;
}

/**
 * Returns the request with its body, or undefined if the body is too long. It is read to the end anyway, because
 * browsers would miss the answer, but not kept, because many at once would fill the memory.
 */
export async function withLimitedBody(request: Request, most: number): Promise<Request | undefined> {
  const parts: Uint8Array[] = [];
  let length = 0;
  for await (const part of request.body ?? []) {
    length += part.length;
    if (length <= most) parts.push(part);
  }
  return length <= most ? new Request(request, { body: Buffer.concat(parts) }) : undefined;
}

async function readForm(request: HonoRequest): Promise<FormData | URLSearchParams | undefined> {
  const type = request.header("content-type") ?? "";
  const body = Buffer.from(await request.arrayBuffer());
  if (/^application\/x-www-form-urlencoded/i.test(type)) return readUrlEncoded(body);
  if (!WITH_FILES.test(type) || !isSimple(body)) return undefined;
  return new Response(body, { headers: { "Content-Type": type } }).formData();
}

/** The fields of a request; undefined if its body isn't a form */
export async function readPost(request: HonoRequest): Promise<Post | undefined> {
  const form = await readForm(request).catch(() => undefined);
  if (!form) return undefined;
  const texts = [...form].filter((field): field is [string, string] => typeof field[1] === "string");
  const file = form.get("file");
  return {
    fields: Object.fromEntries(texts),
    // Encrypted files may arrive as text.
    file: typeof file === "string" ? new File([file], "") : (file ?? undefined),
  };
}
