/** Where the pictures of accounts and public collections lie. */
import { AVATAR_PATH } from "../../../shared/protocol/index.ts";
import { serverAddress } from "./endpoint.ts";

/** The address of a picture: a bare name lies among the pictures of accounts. "" where there is none. */
export function resolveAvatarUrl(picture: unknown, baseUrl: string = serverAddress): string {
  if (typeof picture !== "string" || !picture) return "";
  if (/^(?:\/|[a-z][a-z\d+.-]*:)/i.test(picture)) return picture;
  return baseUrl.replace(/\/$/, "") + AVATAR_PATH + encodeURIComponent(picture);
}
