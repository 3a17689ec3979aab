/** Sharing folders and visiting those that others share. */
export type { AccessRequestAnswer } from "../../shared/protocol/index.ts";
export * from "./public-access-request.ts";
