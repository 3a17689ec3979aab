/**
 * Takes the forms apart that are posted to the server. Nobody else is served meanwhile, and anybody may have an account: what would take
 * seconds is refused.
 */
import type { HonoRequest } from "hono";
import type { Post } from "../call/index.ts";

/** Pages post two dozen at most. */
const MOST_FIELDS = 200;
/** What stands before a field's content: its name, and a file's. */
const LONGEST_HEAD = 2048;

/** A header may name several types, of which the last one counts: a form with files names one. */
const WITH_FILES = /^multipart\/form-data;[^,]*$/i;

const [PLUS, SPACE] = Buffer.from("+ ");

/** Its fields, or nothing when there are too many. */
function readUrlEncoded(body: Buffer): URLSearchParams | undefined {
  // In a long text, `URLSearchParams` takes a hundred times as long for a plus sign as for a space.
  for (let at = 0; at < body.length; at++) if (body[at] === PLUS) body[at] = SPACE!;
  const text = body.toString();
  return text.split("&", MOST_FIELDS + 1).length > MOST_FIELDS ? undefined : new URLSearchParams(text);
}

/** Whether the form has few parts, and all of them short heads. Its first line is what stands between them. */
function isSimple(body: Buffer): boolean {
  const border = body.subarray(0, Math.max(body.indexOf("\r\n"), 0));
  if (!border.length) return false;
  let parts = 0;
  for (let at = 0; at >= 0; at = body.indexOf(border, at + border.length)) {
    const head = body.subarray(at + border.length, at + border.length + LONGEST_HEAD);
    if (++parts > MOST_FIELDS || !(head.includes("\r\n\r\n") || head.indexOf("--") === 0)) return false;
  }
  return true;
}

/**
 * The request with its body, or nothing when that is longer. It is read to its end all the same, or browsers miss the answer, but not
 * kept: some hundred at once would fill the memory.
 */
export async function withShortBody(request: Request, most: number): Promise<Request | undefined> {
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

/** What was posted, or nothing when the body is no form. */
export async function readPost(request: HonoRequest): Promise<Post | undefined> {
  const form = await readForm(request).catch(() => undefined);
  if (!form) return undefined;
  const texts = [...form].filter((field): field is [string, string] => typeof field[1] === "string");
  const file = form.get("file");
  return {
    fields: Object.fromEntries(texts),
    // What was sealed may arrive as a text.
    file: typeof file === "string" ? new File([file], "") : (file ?? undefined),
  };
}
