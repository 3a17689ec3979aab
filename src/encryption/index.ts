/**
 * Accounts that only their owners can read. `keys/`: the cipher, and which key is which; `items/`: opens a tree, and seals single items;
 * `site-data/`: what the page itself learns of links; `conversion/`: the way to another key; `dialogs/`: keys that people type, choose or
 * make; `switching/`: the flows behind the settings.
 *
 * Whoever only saves or shows texts needs none of it: `server/state` has `sealPost`, `openSealed` and `isSealedAccount`.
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
export { isTreeOpening, openFolder, openTree, wholeTreeOpen } from "./items/open-tree.ts";
export { storeSealedItems } from "./items/seal-open-item.ts";
export {
  forgetRememberedKey,
  hasRememberedKey,
  type KeyChange,
  type KeyChecks,
  rememberedKeyDaysLeft,
  rememberKey,
  restoreRememberedKey,
  takeOverKeys,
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
export { makeKey, parseKeyCheck, proveKeyText, verifyEncryptionKey } from "./keys/key-check.ts";
export { type KeySlot, type RememberedKey, Vault } from "./keys/key-vault.ts";
export { fetchProxyIcon } from "./site-data/proxy-icon.ts";
export {
  fetchWebsiteDetails,
  type PrivateWebsiteDetails,
  prepareWebsiteDetails,
  saveWebsiteDetails,
} from "./site-data/website-details.ts";
export { rememberFirstChoices } from "./switching/open-choices.ts";
