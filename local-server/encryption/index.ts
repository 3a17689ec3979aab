/** What others may use of `local-server/encryption/`. */
export { encryptionProcedures } from "./encryption.ts";
