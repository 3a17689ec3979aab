/** Handlers for requests from pages */
export { registerMediaMessages } from "./media-requests.ts";
export { registerPageRequests } from "./page-requests.ts";
