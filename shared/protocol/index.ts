/** The protocol between pages and the account server */
export {
  ACCOUNT_SIGNED_OUT,
  type AccountRefusal,
  type AccountRow,
  APPROVAL_CLOSED,
  APPROVAL_PATHS,
  type ApprovalAnswer,
  type ApprovalKind,
  AUTO_FORWARD_PATH,
  type AutoForwardAnswer,
  AVATAR_PATH,
  EMAIL_LOGIN_FAILURES,
  type EmailLoginRefusal,
  type FormRefusal,
  LOGIN_CODE_FAILURES,
  type LoginCodeAnswer,
  type PasswordRefusal,
  type RevokedAnswer,
  type SignedInAnswer,
  type SignInRefusal,
} from "./accounts.ts";
export {
  APP_ORIGIN,
  APP_SCHEME,
  APP_STAND_IN_ORIGIN,
  LOCAL_SERVER_ADDRESS,
  LOCAL_SERVER_PORT,
  WEBSITE_ADDRESS,
} from "./addresses.ts";
export { type Answer, isYes, type Refused, type WriteAnswer } from "./answer.ts";
export type { BackgroundPicture } from "./backgrounds.ts";
export {
  type BitmapFormat,
  type BitmapSize,
  bitmapSize,
  MAX_BACKGROUND_BYTES,
  MAX_BACKGROUND_PIXELS,
} from "./bitmap-size.ts";
export { base64Url, challengeOf, requestIdOf } from "./browser-login-proof.ts";
export {
  COLLECTION_SETTINGS,
  type CollectionScene,
  type CollectionSetting,
  type CollectionSettingName,
  type CollectionSettings,
  collectionField,
  SHARED_LOOK,
  type SharedLook,
} from "./collection-settings.ts";
export {
  type AccessRequestAnswer,
  COLLECTION_PATH,
  type CollectionMember,
  type CollectionRole,
  type LinkedCollection,
  type SplashAnswer,
  type SplashSite,
} from "./collections.ts";
export { compareVersions } from "./compare-versions.ts";
export type { ConvertedItem } from "./converted-item.ts";
export {
  DOCUMENT_ROWS,
  type DocumentCollaboration,
  type DocumentLockExchange,
  type DocumentSaveLease,
  documentCodes,
  documentListStyles,
  documentRowTypes,
  documentSectionTypes,
  type LegacyDocument,
  LOCK_ACTIONS,
  LOCK_LIFE,
  type LoadedDocument,
  type LockProofs,
  MAX_DOCUMENT_ENTRIES,
  MAX_WATCHED_DOCUMENTS,
  type RowDocument,
  type SealedDocumentPatch,
  type SealedDocumentRow,
  type SealedSectionPatch,
  type SectionLock,
  type StoredDocumentRow,
  type TakeoverRequest,
  TITLE_LOCK,
} from "./documents.ts";
export { EMBED_FRAME_ORIGINS, EMBED_HOSTS, type EmbedService, embedOrigin } from "./embed-hosts.ts";
export {
  type AccountKeys,
  type CapacityRefusal,
  type ConversionAction,
  type ConversionRecord,
  type ConversionRefusal,
  ENCRYPTION_CHANGED,
} from "./encryption.ts";
export {
  DEVICE_CODE_CLOSED,
  DEVICE_CODE_LIFE,
  DEVICE_CODE_PATHS,
  type NotificationAnswer,
  RECOVERY_PATHS,
  type RecoveryState,
} from "./entrance.ts";
export { CLIENT_ERROR_PATH, type ClientErrorPost } from "./error-reports.ts";
export type { Field, FieldKind, Fields, LinkToRead } from "./fields.ts";
export { HEADERS } from "./headers.ts";
export { ICON_TYPES, type IconFormat } from "./icons.ts";
export type { BookmarkImportChunkResult, ImportedBookmarkItem, ImportPosition } from "./imported-item.ts";
export { EDITABLE_FIELDS, type EditableField } from "./items.ts";
export {
  EVERY_PROVIDER,
  NO_PROVIDER,
  type PlaybackAction,
  type PlaybackAnswer,
  type PlaybackMode,
  type PlaybackState,
  parseProviderFilter,
  playbackModes,
  playbackProviderKinds,
  sameList,
} from "./media.ts";
export {
  type ConsentAction,
  WIDGET_PROVIDER_KEYS,
  type WidgetChoice,
  type WidgetConsentState,
} from "./media-consent.ts";
export { mergeAreas } from "./merge-areas.ts";
export {
  FEEDBACK_STEPS,
  type FeedbackPromptRecord,
  type NewFeature,
  type ProgressKey,
  SEEN_FEATURES,
} from "./onboarding.ts";
export {
  CLIENT_KINDS,
  type ClientKind,
  type CollectionLoadAnswer,
  FEATURE_FLAGS,
  type LoadAnswer,
  type LoadRefusal,
  type SyncAnswer,
} from "./opening.ts";
export type { Caller, Procedure } from "./procedure.ts";
export {
  type AnswerOf,
  type FieldsOf,
  isForOwner,
  onlyReads,
  type PostOf,
  type ProcedureName,
  procedures,
} from "./procedures.ts";
export {
  REMINDER_NOTE_LENGTH,
  readReminderLink,
  reminderLink,
  type StoredReminder,
} from "./reminders.ts";
export { pagePolicy, withServerAddress } from "./served-page.ts";
export {
  type AccountSettings,
  BLEND_MODES,
  DISPLAY_PROCEDURES,
  type DisplayProcedure,
  type DisplaySetting,
  isPlainSetting,
  type PlainSetting,
  SETTINGS,
  type Setting,
  type SettingGroup,
  type SettingName,
  type SettingValue,
} from "./settings.ts";
export {
  SHARE_PATH_LENGTH,
  type SharePathAnswer,
  sharePath,
  sharePathError,
  type WebFeedShareRecord,
  type WebFeedShares,
} from "./shares.ts";
export type { PageDetails } from "./site-data.ts";
export type { Allowance, CommandLineUsage, VersionLogEntry } from "./status.ts";
export { ENCRYPTION_CHANGE, type NewEvent, type SyncEvent } from "./sync-event.ts";
export type { ThemeSource } from "./theme-sources.ts";
export { MAX_USER_THEMES, type UserThemeManifestRecord, type UserThemeRecord } from "./themes.ts";
