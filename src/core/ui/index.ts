/**
 * The controls that all screens share. Classes and functions work directly; members of `q` exist once their `install…`
 * function has been called.
 *
 * - Popups: `Menu` for actions and choices, `AnchoredPopover` for anything else. `showOnTop` shows an element above the
 *   page, and `showAsNotice` one above everything.
 * - Dialogs: `Dialog`. For a simple question, use `prompt` from `src/core/page-plugins/`.
 * - Settings: `xyselect` (`installXyselect`) is a slider, a switch or a grid, `toggle` (`installToggle`) a button that
 *   stays pressed, and `color-picker/` an element for colors. `settings-rows.ts` creates rows; `settings-parts.ts`
 *   describes how a subsystem adds them.
 */
export { anchorTo } from "./anchor.ts";
export { animateCount } from "./animate-count.ts";
export { onBackdropClick } from "./backdrop-click.ts";
export { installButtonLoader } from "./button-loader.ts";
export { closeButton } from "./close-button.ts";
export { copyTextWithTooltip, showCopiedTooltip } from "./copy-text.ts";
export { Dialog, type DialogOptions } from "./dialog.ts";
export { DropdownSelect } from "./dropdown-select.ts";
export { fill } from "./fill.ts";
export { makeGlyph } from "./glyph.ts";
export { makeElement } from "./make-element.ts";
export { Menu, type MenuItemOptions, type MenuOpening } from "./menu.ts";
export { canMovePreservingState, movePreservingState } from "./move-preserving-state.ts";
export { buildPathButton, createNewFolderNameButton } from "./path-buttons.ts";
export { installFileChooser, pickFile } from "./pick-file.ts";
export { AnchoredPopover, createPopoverFrame, type PopoverOptions } from "./popover.ts";
export { Press } from "./press.ts";
export { saveFile } from "./save-file.ts";
export {
  SETTINGS_PAGE_PLACES,
  type SettingsPage,
  type SettingsPageName,
  type SettingsParts,
  type SettingsRow,
} from "./settings-parts.ts";
export {
  addAccordionRow,
  addButtonRow,
  addSettingsField,
  addSettingsGroup,
  addSettingsRow,
  addSwitchRow,
  addToggleRow,
  makeSettingsButton,
  type SettingsButton,
  type SettingsText,
} from "./settings-rows.ts";
export { drawKeys, makeKeyCap } from "./shortcut-keys.ts";
export { installTextarea } from "./textarea.ts";
export { installToggle } from "./toggle.ts";
export { installBasicTooltip } from "./tooltip.ts";
export { showAsNotice, showOnTop } from "./top-layer.ts";
export { showTypedPassword } from "./typed-password.ts";
export { installXyselect } from "./xyselect.ts";
