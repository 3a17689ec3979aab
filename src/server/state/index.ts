/** The state of the open account and its settings, and types that subsystems share */
export { type AccountChanges, announceAccountChange, onAccountChange } from "./account-changes.ts";
export type { AddBookmarkOptions, AddedInFolders } from "./add-bookmark-types.ts";
export { alterStackOrder } from "./alter-stack-order.ts";
export { appAddress, folderAppLink, isAppFolderLink, resolveAppLink } from "./app-links.ts";
export { AppState, type AppStateRecord } from "./app-state.ts";
export type { BookmarksState, ProcNamespace, ReminderRecord, ViewerWidgetPolicy } from "./bookmarks-state.ts";
export { safeExternalResourceUrl } from "./external-resource.ts";
export type { Feature } from "./feature.ts";
export { incomingItems } from "./incoming-items.ts";
export { startLongTask } from "./long-task.ts";
export {
  account,
  canEditItems,
  isEditingLocked,
  isKioskMode,
  isOn,
  isPublicPage,
  mayChangeLook,
  themeSystemEnabled,
} from "./open-account.ts";
export {
  PRIVACY_CHOICES,
  type PrivacyChoice,
  type PrivacyDialog,
  type PrivacyDialogOptions,
  type PrivacyDialogResult,
  type PrivacySelections,
  privacyHooks,
} from "./privacy-dialog.ts";
export {
  type Cipher,
  forgetKeys,
  installCipher,
  isSealedAccount,
  type LockedAccount,
  missingKeys,
  openSealed,
  openSealedTexts,
  type Plain,
  type SealedPost,
  sealBytes,
  sealItem,
  sealPost,
  type UnlockResult,
  unlock,
  type WhichKey,
} from "./sealing.ts";
export type { SearchOperations, SearchResult } from "./search-types.ts";
export { bindField, bindSlider, bindSwitch, type SliderOptions, type SwitchOptions } from "./setting-controls.ts";
export {
  installSettingSender,
  previewSetting,
  type SendResult,
  type SettingChoice,
  saveSetting,
  saveTogether,
  sendSettings,
  unsavedSettings,
} from "./setting-saver.ts";
export {
  type AnySetting,
  applyCollectionSettings,
  applySettingEvent,
  applySettings,
  confirmedValue,
  followSetting,
  settingPlace,
  settingsLoaded,
  settingValue,
} from "./setting-values.ts";
export type { SharingOperations } from "./sharing-types.ts";
export { canServerReadPages, canUsePrivateProxy, isEncryptionProcessing } from "./site-data-access.ts";
export type {
  AlterStackOrder,
  OpenStack,
  PlaceholderRow,
  RevealOptions,
  StackMenuOperations,
} from "./stack-menu-types.ts";
export type { MoveTicket, SavedMove, SyncAnswer, SyncEngine } from "./sync-types.ts";
export {
  discardUnsaved,
  MAX_SAVE_WAIT,
  onUnsavedDiscarded,
  registerUnsaved,
  retrySavesLater,
  startSaves,
  storeUnsaved,
  type UnsavedHolder,
  type UnsavedOptions,
  unsavedCount,
  waitForSaves,
} from "./unsaved.ts";
export {
  accountDatabaseName,
  deleteUnsavedTexts,
  encryptUnsavedTexts,
  lockUnsavedTexts,
  readUnsavedTexts,
  removeUnsavedText,
  STORE_DELAY,
  storeUnsavedText,
  unsavedTextKey,
  withTextLock,
} from "./unsaved-texts.ts";
