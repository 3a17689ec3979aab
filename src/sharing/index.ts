/** Sharing folders and visiting those that others share. */
export * from "./public-access-request.ts";
