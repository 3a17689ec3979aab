/** What others may use of `src/core/addresses/`. */
export { resolveAppUrl } from "./app-url.ts";
export { accountEndpoint, isServerAddress, pageOrigin, serverAddress } from "./endpoint.ts";
export { type OutsidePlace, outsideLink } from "./outside-links.ts";
