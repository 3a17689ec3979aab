/**
 * The private schemes of the application. Chromium can't open unknown schemes, so a page at "scheme://host/path" is
 * actually loaded from "https://host.scheme.localhost/path", where the scheme's handler answers every request.
 * Everything that enters or leaves the main process is converted by the two functions here.
 */
import type { CustomScheme } from "electron";

export type SchemeHandler = (request: Request) => Response | Promise<Response>;

const handlers = new Map<string, SchemeHandler>();
/** Schemes whose pages have their own origin */
const schemes = new Set<string>();
let patterns: { shown: RegExp; standIn: RegExp } | undefined;

function findPatterns(): { shown: RegExp; standIn: RegExp } | undefined {
  if (!patterns && schemes.size > 0) {
    const names = [...schemes].map((name) => name.replace(/[.+]/g, "\\$&")).join("|");
    patterns = {
      shown: new RegExp(`\\b(${names})://([a-z0-9-]+)`, "gi"),
      standIn: new RegExp(`\\bhttps://([a-z0-9-]+)\\.(${names})\\.localhost`, "gi"),
    };
  }
  return patterns;
}

/** Replaces private origins by their stand-ins, for everything that is sent to Chromium. */
export function toStandIn(text: string): string {
  const found = findPatterns();
  return found ? text.replace(found.shown, "https://$2.$1.localhost") : text;
}

/** Replaces stand-ins by the private origins, for everything that the main process reads. */
export function fromStandIn(text: string): string {
  const found = findPatterns();
  return found ? text.replace(found.standIn, "$2://$1") : text;
}

/** Returns the handler for an address in the form that the main process uses. */
export function findSchemeHandler(address: string): SchemeHandler | undefined {
  return handlers.get(address.slice(0, address.indexOf(":")).toLowerCase());
}

export const protocol = {
  registerSchemesAsPrivileged(customSchemes: CustomScheme[]): void {
    for (const { scheme, privileges } of customSchemes) {
      if (!privileges?.standard || !privileges.secure) {
        throw new Error(`The Chromium runtime only serves standard, secure schemes, and "${scheme}" isn't one.`);
      }
      schemes.add(scheme.toLowerCase());
    }
    patterns = undefined;
  },
  handle(scheme: string, handler: SchemeHandler): void {
    if (handlers.has(scheme)) throw new Error(`The scheme "${scheme}" already has a handler.`);
    if (!schemes.has(scheme)) {
      throw new Error(`The Chromium runtime serves only schemes that were registered as privileged, not "${scheme}".`);
    }
    handlers.set(scheme, handler);
  },
};
