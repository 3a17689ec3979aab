/** What others may use of `src/core/addresses/`. */
export { resolveAppUrl } from "./app-url.ts";
export { resolveAvatarUrl } from "./avatar-url.ts";
export { accountEndpoint, isServerAddress, pageOrigin, serverAddress } from "./endpoint.ts";
