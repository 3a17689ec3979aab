/** Sharing folders and visiting those that others share. */
export type { AccessRequestAnswer } from "../../shared/protocol/procedures.ts";
export * from "./public-access-request.ts";
