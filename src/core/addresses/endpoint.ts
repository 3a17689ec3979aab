/**
 * The addresses of the page and of the server. They are settings of the build, and added to the page when it is served.
 */

/** The page's own origin: the app scheme, the https address that replaces it, or the account server's. */
export const pageOrigin: string =
  location.origin === "null" ? `${location.protocol}//${location.host}` : location.origin;

/** The account server's address, without a trailing slash. */
export const serverAddress: string = (
  document.querySelector<HTMLMetaElement>('meta[name="dovenix-server"]')?.content || pageOrigin
).replace(/\/+$/, "");

/** Whether the server can only be reached with a network. `npm start` runs one on this computer. */
export const needsNetwork: boolean = new URL(serverAddress).hostname !== "127.0.0.1";

/** Whether the server can't be reached, because there is no network */
export function lacksNetwork(): boolean {
  return needsNetwork && !navigator.onLine;
}

/** The base of all account endpoints; each is named by the account's hash. */
export const accountEndpoint = `${serverAddress}/bookmarks/index/acc`;

/** Whether an address belongs to the account server. The session is sent to no other. */
export function isServerAddress(address: string): boolean {
  const server = new URL(serverAddress);
  const target = new URL(address, document.baseURI);
  return target.protocol === server.protocol && target.host === server.host;
}
