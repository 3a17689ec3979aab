/**
 * Finds out from a stack trace whose script has failed: ours, or one that a browser extension or the console has added
 * to the page.
 */

export type PageLocation = Pick<Location, "protocol" | "host">;

export type ScriptOrigin = "app" | "external-extension" | "mixed" | "unknown";

const EXTENSION = /^(?:chrome|moz|safari|safari-web)-extension:$/;

/** "TypeError: …", the line before the frames. */
const HEADING = /^\w*Error(?::|$)/;
/** "at name (address:1:2)", "at address:1:2" or "name@address:1:2" */
const FRAME = /^(?:at (?:async |.+ \()?|[^@]*@)((?:[a-z][a-z\d+.-]*:\/\/|\/)\S*?):\d+:\d+\)?$/i;

const CONSOLE_CODE = /(?:^|[\s(@])(?:VM\d+|<anonymous>|debugger eval code|eval code|console code)(?=$|[\s:),@])/m;

/** Whose scripts are involved in an error */
export function classifyScriptOrigin(source: unknown, stack: unknown, location?: PageLocation): ScriptOrigin {
  if (!location?.protocol || !location.host) return "unknown";
  if (typeof stack !== "string" || !stack.trim() || stack.length > 4000) return "unknown";
  if (source && (typeof source !== "string" || source.length > 600)) return "unknown";

  const lines = stack.trim().split("\n");
  if (HEADING.test(lines[0]!)) lines.shift();
  // All other lines are frames of built-in code, or parts of a multi-line message.
  const frames = lines.flatMap((line) => FRAME.exec(line.trim())?.[1] ?? []);
  const owners = new Set((source ? [String(source), ...frames] : frames).map((address) => ownerOf(address, location)));
  if (owners.has("app") && owners.has("external-extension")) return "mixed";
  if (!frames.length || owners.has("unknown")) return "unknown";
  return owners.has("app") ? "app" : "external-extension";
}

function ownerOf(address: string, location: PageLocation): ScriptOrigin {
  if (!URL.canParse(address)) return "unknown";
  const { host, protocol } = new URL(address);
  if (protocol === location.protocol && host === location.host) return "app";
  return EXTENSION.test(protocol) && host ? "external-extension" : "unknown";
}

/** Whether the failed code was typed into the console: its stack names no file at all. */
export function isConsoleCode(source: unknown, stack: unknown): boolean {
  const address = String(source ?? "").trim();
  const text = `${address}\n${String(stack ?? "").trim()}`;
  if (address.startsWith("/") || URL.canParse(address)) return false;
  return CONSOLE_CODE.test(text) && !text.split(/\s+/).some(isFileReference);
}

/** Whether a word is a path or an address with a line number */
function isFileReference(word: string): boolean {
  const path = word.indexOf("/");
  return path >= 0 && /:\d/.test(word.slice(path + 2));
}
