/** The addresses that a page talks to. They are settings of the build, passed on by whoever serves the page. */

/** The page's own origin: the app scheme, its stand-in, or the account server's. */
export const pageOrigin: string =
  location.origin === "null" ? `${location.protocol}//${location.host}` : location.origin;

/** The account server's address, without a trailing slash. */
export const serverAddress: string = (
  document.querySelector<HTMLMetaElement>('meta[name="dovenix-server"]')?.content || pageOrigin
).replace(/\/+$/, "");

/** Below this address every account has its endpoint, named by its hash. */
export const accountEndpoint = `${serverAddress}/bookmarks/index/acc`;

/** Whether an address belongs to the account server, the only one that may see the session. */
export function isServerAddress(address: string): boolean {
  const server = new URL(serverAddress);
  const target = new URL(address, document.baseURI);
  return target.protocol === server.protocol && target.host === server.host;
}
