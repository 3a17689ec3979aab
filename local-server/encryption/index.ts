/** Changing the encryption of an account */
export type { AttachedTexts } from "./attached-texts.ts";
export { currentConversion, securityMarks } from "./conversion.ts";
export { encryptionProcedures } from "./encryption.ts";
export { leaveNoTraces } from "./ending.ts";
