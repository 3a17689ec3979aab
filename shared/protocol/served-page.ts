/**
 * What every server of our pages adds to them: the address of the account server, and a content security policy. Used
 * by the app scheme of the main process and by the account server's own pages.
 */
import { EMBED_FRAME_ORIGINS, EMBED_PICTURE_ORIGINS, embedFrameOrigins } from "./embed-hosts.ts";
import { playbackProviderKinds } from "./media.ts";

const META = /(<meta name="dovenix-server" content=")[^"]*(")/;

/** Returns the page's markup with the address of the server that it should use. */
export function withServerAddress(html: string, serverAddress: string): string {
  return html.replace(META, (_whole, before: string, after: string) => before + new URL(serverAddress).origin + after);
}

/** The page that shows snapshots of web pages, in a frame whose content it creates itself */
const SNAPSHOT_PAGE = /(?:^|[\\/])snapshot\.html$/;

/** The page of a hidden player, which has no account and only loads this player */
const WIDGET_PAGE = /(?:^|[\\/])shared-widget\.html$/;

const WIDGET_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "connect-src 'self' http: https:",
  "media-src http: https: blob:",
  `frame-src ${embedFrameOrigins(playbackProviderKinds).join(" ")}`,
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join("; ");

/**
 * Returns the content security policy of our pages: scripts only from their own origin, frames only from known players.
 */
export function pagePolicy(serverAddress: string, file = ""): string {
  if (WIDGET_PAGE.test(file)) return WIDGET_POLICY;
  const server = new URL(serverAddress).origin;
  const isSnapshot = SNAPSHOT_PAGE.test(file);
  // Viewing a snapshot must not send requests to the original site.
  const elsewhere = (sources: string) => (isSnapshot ? "" : ` ${sources}`);
  return [
    "default-src 'none'",
    "script-src 'self'",
    // Screens and modules add their own style elements.
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    `img-src 'self' data: blob: ${server}${elsewhere(EMBED_PICTURE_ORIGINS.join(" "))}`,
    // Bookmarks can lead to videos on any server, which are played in the details view. Some of them are loaded in
    // parts by a script.
    `connect-src 'self' ${server}${elsewhere("http: https:")}`,
    `media-src 'self' data: blob:${elsewhere("http: https:")}`,
    // "'self'" is for the preview in the dialog for embedding a collection.
    isSnapshot ? "frame-src blob:" : `frame-src 'self' ${EMBED_FRAME_ORIGINS.join(" ")}`,
    "worker-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");
}
