/** What others may use of `local-server/encryption/`. */
export type { AttachedTexts } from "./attached-texts.ts";
export { currentConversion, securityMarks } from "./conversion.ts";
export { encryptionProcedures } from "./encryption.ts";
export { leaveNoTraces } from "./ending.ts";
