/**
 * What others may use of `src/core/ui/`: the controls that every screen shares. Classes and functions work as they are;
 * members of `q` exist from the moment that their `install…` function has been called.
 *
 * - Whatever hangs from something: `Menu` for actions and choices, `AnchoredPopover` for anything else. Over the page lies
 *   what `showOnTop` shows, notices (`showAsNotice`) last.
 * - Dialogs: `Dialog`; a plain question is the `prompt` of `src/core/page-plugins/`.
 * - Settings: `xyselect` (`installXyselect`) is their slider, switch and grid, `toggle` (`installToggle`) a pressed button,
 *   the element of `color-picker/` a colour; `settings-rows.ts` makes their lines, `settings-parts.ts` says how a subsystem
 *   adds them.
 */
export { anchorTo } from "./anchor.ts";
export { animateCount } from "./animate-count.ts";
export { onBackdropClick } from "./backdrop-click.ts";
export { installButtonLoader } from "./button-loader.ts";
export { closeButton } from "./close-button.ts";
export { copyTextWithTooltip, showCopiedTooltip } from "./copy-text.ts";
export { Dialog, type DialogOptions } from "./dialog.ts";
export { type DropdownOption, DropdownSelect, type DropdownSelectOptions } from "./dropdown-select.ts";
export { fill } from "./fill.ts";
export { makeGlyph } from "./glyph.ts";
export { makeElement } from "./make-element.ts";
export { Menu, type MenuItemOptions, type MenuOpening, type MenuOptions } from "./menu.ts";
export { canMoveAlive, moveAlive } from "./move-alive.ts";
export {
  buildPathButton,
  createNewFolderNameButton,
  type NewNameButtonOptions,
  type PathButtonOptions,
} from "./path-buttons.ts";
export { type ChooserOpened, installFileChooser, type PickFileOptions, pickFile } from "./pick-file.ts";
export { AnchoredPopover, createPopoverFrame, type PopoverFrame, type PopoverOptions } from "./popover.ts";
export { saveFile } from "./save-file.ts";
export {
  SETTINGS_PAGE_PLACES,
  type SettingsGroup,
  type SettingsPage,
  type SettingsParts,
  type SettingsRow,
} from "./settings-parts.ts";
export {
  addAccordionRow,
  addButtonRow,
  addPressRow,
  addSettingsField,
  addSettingsGroup,
  addSettingsRow,
  addSwitchRow,
  makeSettingsButton,
  type SettingsAccordion,
  type SettingsButton,
  type SettingsLine,
  type SettingsText,
} from "./settings-rows.ts";
export { drawKeys, makeKeyCap } from "./shortcut-keys.ts";
export { shouldOpenAbove } from "./should-open-above.ts";
export { installTextarea } from "./textarea.ts";
export { installToggle, type ToggleHandler } from "./toggle.ts";
export { installBasicTooltip, type KeyboardNavigation } from "./tooltip.ts";
export { showAsNotice, showOnTop } from "./top-layer.ts";
export { showTypedPassword } from "./typed-password.ts";
export { installXyselect, type XyselectOptions, type XyselectValue } from "./xyselect.ts";
