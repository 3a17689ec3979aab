/** The answers to what pages ask through the bridge. */
export { registerMediaMessages } from "./media-requests.ts";
export { registerPageRequests } from "./page-requests.ts";
