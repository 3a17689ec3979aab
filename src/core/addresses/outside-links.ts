/**
 * Addresses outside our own site: shops that offer our programs, a video about the extension, profiles, and review
 * sites. A build sets them with environment variables such as DOVENIX_LINK_CHROME; without the variable, the link isn't
 * shown.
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

/** The address of an outside link, if this build has one */
export function outsideLink(place: OutsidePlace): string | undefined {
  const address: unknown = import.meta.env[`DOVENIX_LINK_${place}`];
  return typeof address === "string" && isWebAddress(address) ? address : undefined;
}
