/** The quick bar, and what can be done with several chosen items. */
export { type CopyHooks, type CopyOptions, copyHooks, copyItems } from "./copying/copy-items.ts";
export { isPlacingItems, markedItems, startCopySecurity, startQuickBar, startSelection } from "./feature.ts";
