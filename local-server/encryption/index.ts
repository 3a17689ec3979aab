/** Changing the encryption of an account */
export type { AttachedTexts } from "./attached-texts.ts";
export { currentConversion, securityFlags } from "./conversion.ts";
export { encryptionProcedures } from "./encryption.ts";
export { eraseDeletedPlainText } from "./ending.ts";
