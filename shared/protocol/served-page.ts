/**
 * What every server of our pages has to say to them: the address of the account server, and what a page may load.
 * The app scheme of the main process and the account server's own page route both serve pages through this.
 */

const META = /(<meta name="dovenix-server" content=")[^"]*(")/;

/** The page markup, told which server to talk to. */
export function withServerAddress(html: string, serverAddress: string): string {
  return html.replace(META, (_whole, before: string, after: string) => before + new URL(serverAddress).origin + after);
}

/** The page that shows what was saved of others, in a frame whose content it makes itself. */
const SNAPSHOT_PAGE = /(?:^|[\\/])snapshot\.html$/;

/** The content policy of our pages: scripts from their own origin alone, connections to the account server alone. */
export function pagePolicy(serverAddress: string, file = ""): string {
  const server = new URL(serverAddress).origin;
  return [
    "default-src 'none'",
    "script-src 'self'",
    // Screens and modules insert style elements of their own.
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    `img-src 'self' data: blob: ${server}`,
    `connect-src 'self' ${server}`,
    // People's bookmarks lead to films anywhere, which play in their details.
    "media-src 'self' http: https: blob:",
    // How a collection looks on other people's pages.
    SNAPSHOT_PAGE.test(file) ? "frame-src blob:" : "frame-src 'self'",
    "worker-src 'self'",
    "manifest-src 'self'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join("; ");
}
