/** The items in the bookmark trees of accounts */
export { captureProcedures } from "./captured-page.ts";
export { iconProcedures, renewOldPictures, storeItemIcon } from "./icons.ts";
export { importProcedures } from "./import-bookmarks.ts";
export { itemProcedures } from "./items.ts";
export { isSealedText, MIN_SEALED_LENGTH, requireGeneration, requireStorable, sealedFieldsOf } from "./storable.ts";
export { editItem, findItem, insertItem, requireItem } from "./tree.ts";
export { treeBytes } from "./tree-bytes.ts";
