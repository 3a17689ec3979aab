/**
 * Sharing folders and visiting those that others share. `publish/`: the box in which folders get an address for others, and ways to hand
 * addresses on; `visitors/`: public collections and kiosks as their visitors see them; `settings-pages/`: what administrators choose on a
 * collection's own page; `background/`: the picture behind the lists. Requests for access lie beside them.
 */
export type { AccessRequestAnswer } from "../../shared/protocol/index.ts";
export * from "./public-access-request.ts";
