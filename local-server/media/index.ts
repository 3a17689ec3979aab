/** What others may use of `local-server/media/`. */
export { mediaConsentProcedures } from "./consent.ts";
