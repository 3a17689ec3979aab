/**
 * The quick bar, and what can be done with several chosen items. `bar/`: shortcuts at the window's edge; `shortcut-popup/`: what one of
 * them leads to; `selected-items/`: the menu for several chosen items; `copying/`: the one way to copy items; `copy-security/`: seals
 * copies that came into an encrypted account in the clear.
 */
export { type CopyHooks, type CopyOptions, copyHooks, copyItems } from "./copying/copy-items.ts";
export { isPlacingItems, markedItems, startCopySecurity, startQuickBar, startSelection } from "./feature.ts";
