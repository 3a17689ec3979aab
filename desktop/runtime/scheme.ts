/**
 * The private schemes of the application. Chromium opens no unknown scheme, so a page at "scheme://host/path" really
 * lives at "https://host.scheme.localhost/path", where every request is answered by the scheme's handler. Everything that
 * enters or leaves the main process passes through the two translations here.
 */
import type { CustomScheme } from "electron";

export type SchemeHandler = (request: Request) => Response | Promise<Response>;

const handlers = new Map<string, SchemeHandler>();
/** Schemes whose pages have an origin of their own. */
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

/** Puts the stand-in origins in place of the private ones: for whatever goes to Chromium. */
export function toStandIn(text: string): string {
  const found = findPatterns();
  return found ? text.replace(found.shown, "https://$2.$1.localhost") : text;
}

/** Puts the private origins back: for whatever the main process reads. */
export function fromStandIn(text: string): string {
  const found = findPatterns();
  return found ? text.replace(found.standIn, "$2://$1") : text;
}

/** The handler that answers for an address as the main process sees it. */
export function findSchemeHandler(address: string): SchemeHandler | undefined {
  return handlers.get(address.slice(0, address.indexOf(":")).toLowerCase());
}

export const protocol = {
  registerSchemesAsPrivileged(customSchemes: CustomScheme[]): void {
    for (const { scheme, privileges } of customSchemes) {
      if (!privileges?.standard || !privileges.secure) {
        throw new Error(`The Chromium runtime serves standard, secure schemes alone, and "${scheme}" isn't one.`);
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
