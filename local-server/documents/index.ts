/** What others may use of `local-server/documents/`. */
export { documentProcedures } from "./documents.ts";
