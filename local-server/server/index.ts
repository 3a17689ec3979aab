/** What others may use of `local-server/server/`. */
export type { Fault } from "./faults.ts";
export { createServer } from "./server.ts";
