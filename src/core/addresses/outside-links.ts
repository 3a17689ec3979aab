/**
 * Places outside of our own site: shops that have our programs, a film about the extension, profiles, and sites with reviews. A
 * build names them by variables of the environment, such as DOVENIX_LINK_CHROME; without one there is no link.
 */
import { isWebAddress } from "../../../shared/bookmarks/index.ts";

export type OutsidePlace =
  | "CHROME"
  | "FIREFOX"
  | "EDGE"
  | "SAFARI"
  | "IOS"
  | "ANDROID"
  | "RAYCAST"
  | "FACEBOOK"
  | "EXTENSION_VIDEO"
  | "REVIEW_G2"
  | "REVIEW_CAPTERRA"
  | "REVIEW_TRUSTPILOT";

/** The address of a place, if this build has one. */
export function outsideLink(place: OutsidePlace): string | undefined {
  const address: unknown = import.meta.env[`DOVENIX_LINK_${place}`];
  return typeof address === "string" && isWebAddress(address) ? address : undefined;
}
