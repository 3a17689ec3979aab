/**
 * What every server of our pages has to say to them: the address of the account server, and what a page may load.
 * The app scheme of the main process and the account server's own page route both serve pages through this.
 */
import { EMBED_FRAME_ORIGINS, EMBED_PICTURE_ORIGINS, embedFrameOrigins } from "./embed-hosts.ts";
import { playbackProviderKinds } from "./media.ts";

const META = /(<meta name="dovenix-server" content=")[^"]*(")/;

/** The page markup, told which server to talk to. */
export function withServerAddress(html: string, serverAddress: string): string {
  return html.replace(META, (_whole, before: string, after: string) => before + new URL(serverAddress).origin + after);
}

/** The page that shows what was saved of others, in a frame whose content it makes itself. */
const SNAPSHOT_PAGE = /(?:^|[\\/])snapshot\.html$/;

/** The page of a hidden player, which has no account and loads nothing but that player. */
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

/** The content policy of our pages: scripts from their own origin alone, frames from the players that we know. */
export function pagePolicy(serverAddress: string, file = ""): string {
  if (WIDGET_PAGE.test(file)) return WIDGET_POLICY;
  const server = new URL(serverAddress).origin;
  const isSnapshot = SNAPSHOT_PAGE.test(file);
  // A saved page mustn't tell its site whenever somebody looks at it.
  const elsewhere = (sources: string) => (isSnapshot ? "" : ` ${sources}`);
  return [
    "default-src 'none'",
    "script-src 'self'",
    // Screens and modules insert style elements of their own.
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    `img-src 'self' data: blob: ${server}${elsewhere(EMBED_PICTURE_ORIGINS.join(" "))}`,
    // People's bookmarks lead to films anywhere, which play in their details. Some of them come in pieces that a script asks for.
    `connect-src 'self' ${server}${elsewhere("http: https:")}`,
    `media-src 'self' data: blob:${elsewhere("http: https:")}`,
    // How a collection looks on other people's pages.
    isSnapshot ? "frame-src blob:" : `frame-src 'self' ${EMBED_FRAME_ORIGINS.join(" ")}`,
    "worker-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");
}
