/** The server: from a request to the handler of its procedure */
export type { Fault } from "./faults.ts";
export { createServer } from "./server.ts";
