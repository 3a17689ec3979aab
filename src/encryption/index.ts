/**
 * End-to-end encryption of accounts
 *
 * - `keys/`: the cipher, and the keys of the account and the device
 * - `items/`: decrypting a whole tree, and encrypting single items
 * - `site-data/`: titles and icons of links, which the page looks up itself
 * - `conversion/`: changing an account to another key
 * - `dialogs/`: entering, choosing and generating keys
 * - `switching/`: turning encryption on and off in the settings
 *
 * To save or show texts, none of this is needed: use `sealPost`, `openSealed` and `isSealedAccount` of `server/state`.
 */
export { changeEncryption } from "./conversion/change-encryption.ts";
export { hasIconToConvert, ownItems } from "./conversion/conversion-queue.ts";
export { convertItemIcon } from "./conversion/icon-conversion.ts";
export type { EncryptionChoiceOptions } from "./dialogs/choice-dialog.ts";
export { loadEncryptionChoice } from "./dialogs/load-choice-dialog.ts";
export { type ConvertedTextContent, encryptionHooks } from "./encryption-hooks.ts";
export { encryptionSettings, followUpEncryption, startEncryption } from "./feature.ts";
export { convertedItem } from "./items/converted-item.ts";
export { decryptFolder, decryptTree, isTreeDecrypting, wholeTreeDecrypted } from "./items/decrypt-tree.ts";
export { storeSealedItems } from "./items/seal-plain-item.ts";
export { applyKeyChange } from "./keys/account-keys.ts";
export { encryptValue } from "./keys/end-to-end-crypto.ts";
export { etee } from "./keys/field-cipher.ts";
export { keyMatchingCheck, makeKey } from "./keys/key-check.ts";
export { Vault } from "./keys/key-vault.ts";
export { fetchProxyIcon } from "./site-data/proxy-icon.ts";
export { fetchWebsiteDetails, prepareWebsiteDetails, saveWebsiteDetails } from "./site-data/website-details.ts";
export { rememberOnboardingChoices } from "./switching/unencrypted-features.ts";
