/**
 * The quick bar, and actions on several selected items
 *
 * - `bar/`: the shortcuts at the edge of the window
 * - `shortcut-popup/`: the popup of a shortcut
 * - `selected-items/`: the menu for several selected items
 * - `copying/`: copying items
 * - `copy-security/`: encrypting items that were copied into an encrypted account
 */
export { type CopyOptions, copyItems } from "./copying/copy-items.ts";
export { isPlacingItems, markedItems, startCopySecurity, startQuickBar, startSelection } from "./feature.ts";
