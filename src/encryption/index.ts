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

export { changeEncryption, type EncryptionChange, EncryptionUnchanged } from "./conversion/change-encryption.ts";
export { conversionLock } from "./conversion/conversion-lock.ts";
export { hasIconToConvert, ownItems } from "./conversion/conversion-queue.ts";
export type { EncryptionConversionView } from "./conversion/conversion-view.ts";
export { convertItemIcon } from "./conversion/icon-conversion.ts";
export { loadConversionView } from "./conversion/load-view.ts";
export type {
  EncryptionChoice,
  EncryptionChoiceOptions,
  EncryptionChoiceResult,
} from "./dialogs/choice-dialog.ts";
export { loadEncryptionChoice } from "./dialogs/load-choice-dialog.ts";
export { type ConvertedTextContent, type EncryptionHooks, encryptionHooks } from "./encryption-hooks.ts";
export { encryptionSettings, followUpEncryption, startEncryption } from "./feature.ts";
export { convertedItem } from "./items/converted-item.ts";
export { decryptFolder, decryptTree, isTreeDecrypting, wholeTreeDecrypted } from "./items/decrypt-tree.ts";
export { storeSealedItems } from "./items/seal-plain-item.ts";
export {
  applyKeyChange,
  forgetRememberedKey,
  hasRememberedKey,
  type KeyChange,
  type KeyChecks,
  rememberedKeyDaysLeft,
  rememberKey,
  restoreRememberedKey,
} from "./keys/account-keys.ts";
export { clearLocalAccountData } from "./keys/clear-account-data.ts";
export {
  accountKeyHash,
  blobToBytes,
  bytesToBlob,
  type DerivedKey,
  deriveEncryptionKey,
  encryptValue,
} from "./keys/end-to-end-crypto.ts";
export { etee } from "./keys/field-cipher.ts";
export { keyMatchingCheck, makeKey, parseKeyCheck, verifyEncryptionKey } from "./keys/key-check.ts";
export { type KeySlot, type RememberedKey, Vault } from "./keys/key-vault.ts";
export { fetchProxyIcon } from "./site-data/proxy-icon.ts";
export {
  fetchWebsiteDetails,
  type PrivateWebsiteDetails,
  prepareWebsiteDetails,
  saveWebsiteDetails,
} from "./site-data/website-details.ts";
export { rememberOnboardingChoices } from "./switching/unencrypted-features.ts";
