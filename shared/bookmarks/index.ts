/** Bookmarks: their records, the tree, and the rules for their fields */
export {
  assertBookmarkBatch,
  assertBookmarkFields,
  BookmarkStorageLimitError,
  lengthInChunk,
  sealedLimit,
  trimPageDataForSave,
  validateBookmarkField,
} from "./bookmark-field-rules.ts";
export { type BookmarkTotals, bookmarkTotals, hasMoreItemsThan } from "./bookmark-totals.ts";
export { codePointSlice, cutToEncodedLength } from "./code-point-text.ts";
export { MAX_ROW_BYTES, maxChunkBytes, maxEncryptedChunkBytes, maxEncryptedFieldBytes } from "./field-size-limits.ts";
export {
  type AppFolderLinkTarget,
  buildAppFolderUrl,
  buildFolderLinkHash,
  decodeFolderToken,
  encodeFolderId,
  type FolderLinkHash,
  parseAppFolderUrl,
  parseFolderLinkHash,
  replaceLocationHash,
  resolveAppFolderUrl,
} from "./folder-links.ts";
export {
  assertDestination,
  assertMoveKeepsTree,
  childrenInOrder,
  clampPlace,
  type ItemMove,
  type ItemPlace,
  insertItem,
  type LocatedItem,
  locateStackItem,
  moveItem,
  moveItems,
  removeItem,
} from "./placement.ts";
export {
  applyQuickBarOriginChange,
  clearQuickBarOrigin,
  getQuickBarOrigin,
  isQuickBarOriginChange,
  resolveQuickBarOrigin,
} from "./quick-bar-origins.ts";
export {
  defaultScriptBookmarkSettings,
  isScriptUrl,
  normalizeScriptBookmarkSettings,
  type ScriptBookmarkSettings,
  scriptBookmarkDecision,
} from "./script-bookmark-policy.ts";
export {
  ACCOUNT_WIDE_REASONS,
  isActualPage,
  type PreparedIcon,
  SITE_DATA_FAILED,
  SITE_DATA_WAITING,
  type SiteData,
  type SiteDataProgress,
} from "./site-data.ts";
export {
  FOLDER,
  isPublicItem,
  LINK,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackChildren,
  type StackEntry,
  type StackKind,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "./stack-record.ts";
export {
  appendTag,
  EMOJI_TAGS,
  type EmojiTag,
  emojiForTag,
  mediaPlayerTagOf,
  normalizeTag,
  replaceTagAtCaret,
  tagMatchesPrefix,
  tagOrEmoji,
  tagTokenAtCaret,
  tagTokenKeys,
  tokenizeTags,
  uniqueTagTokens,
  writeTags,
} from "./tag-text.ts";
export { hasUrlScheme, isNotPlainHttp, looksLikeUrl, parseTypedUrl, trimInvisible } from "./typed-url.ts";
export { isWebAddress, replaceUrlProtocol, webAddress } from "./web-address.ts";
