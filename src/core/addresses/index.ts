/** The addresses of the page, the server and other sites */
export { resolveAppUrl } from "./app-url.ts";
export { accountEndpoint, isServerAddress, lacksNetwork, needsNetwork, pageOrigin, serverAddress } from "./endpoint.ts";
export { type OutsidePlace, outsideLink } from "./outside-links.ts";
