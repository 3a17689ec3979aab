/**
 * Keyboard navigation in the lists: arrows move through rows and folders, letters filter, Enter opens. One listener
 * handles every key press that no other code has handled before, and decides in a fixed order who gets it. Installed
 * for each visit of the manager page.
 */
import { focusedElement, type TextField, takesText, topmostModal } from "../../core/focus/index.ts";
import { clientPlatformSlug } from "../../core/preferences/index.ts";
import { commandLetter } from "../../core/shortcuts/index.ts";
import { onDesktopOverlayHiding } from "../../desktop/index.ts";
import { account } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { closeCurrentList } from "../opening/reveal.ts";
import { focusFirstItem } from "../panels/folder-panel.ts";
import { folderPanels, listOf } from "../panels/panels.ts";
import { filterOf } from "../rows/list-filter.ts";
import { handleSearchKey } from "../search/list-search.ts";
import { handleSelectionKey } from "../selection/selection-actions.ts";
import { focusLists, followRows, handleControlKey, handleSettingsKey, openerOf } from "./control-keys.ts";
import { focusRow, handleRowKey, nextTarget } from "./row-keys.ts";
import { leavesText } from "./text-edges.ts";
import { endTypeAhead, endTypeAheadExcept, handleTypedKey } from "./type-ahead.ts";

/** While the focus is in one of these, all keys belong to it. */
const REGIONS =
  "#searchDetails, .reset-kbd, .editMode, select, [contenteditable]:not([contenteditable='false']), :popover-open";
/** Ctrl+F works here too, so that people can go straight from the details to the next search. */
const DETAILS = ".linkDetails";
const FOLDER_FIELD = "dovenix-folder-navigator";
const BUTTON = "button, summary, a:not(.menuItem)";
/** These only modify another key. */
const MODIFIERS: ReadonlySet<string> = new Set(["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock", "Dead"]);
/** These scroll a list that has the focus itself, after a click outside its rows. */
const SCROLLING: ReadonlySet<string> = new Set(["ArrowUp", "ArrowDown", "PageUp", "PageDown", "Home", "End", " "]);
/** These lead back to the previous list. */
const BACK: ReadonlySet<string> = new Set(["ArrowLeft", "Backspace", "Escape"]);

/** Handles the keyboard until the visit ends. */
export function installKeyboardNavigation(visit: AbortSignal): void {
  const options = { signal: visit };
  window.addEventListener("keydown", followKey, options);
  followRows(visit);
  window.addEventListener(
    "keyup",
    (event) => {
      noteModifiers(event);
      account.strKeyDown = false;
    },
    options,
  );
  // A key that is released in another window sends no "keyup" here.
  window.addEventListener("blur", ({ target }) => target === window && noteModifiers({}), options);
  // On click instead of mousedown, because the user may be dragging an item into a filtered list.
  const followClick = ({ target }: MouseEvent) => {
    const panel = target instanceof Element && target.closest("#menuStack > .menuList");
    if (panel) endTypeAheadExcept(panel);
  };
  window.addEventListener("click", followClick, options);
  visit.addEventListener("abort", onDesktopOverlayHiding(endTypeAhead));
}

function noteModifiers({ altKey = false, metaKey = false, shiftKey = false }: Partial<KeyboardEvent>): void {
  Object.assign(account, { boolAltDown: altKey, boolMetaDown: metaKey, boolShiftDown: shiftKey });
}

function followKey(event: KeyboardEvent): void {
  const { defaultPrevented, isComposing, key } = event;
  noteModifiers(event);
  account.strKeyDown = key;
  // When a field is filled in automatically, browsers and password managers report a key press without a key.
  if (!key || defaultPrevented || isComposing || MODIFIERS.has(key) || topmostModal()) return;
  const target = focusedElement();
  if (!(target instanceof HTMLElement)) return;
  // The window is the compact player, which covers the lists.
  if (document.body.classList.contains("media-desktop-compact")) {
    listHooks.handleMediaSurfaceKey?.(event, target);
    return;
  }
  const isText = takesText(target);
  if (!account.disableShortcuts && target.closest(DETAILS) && handleFindKey(event, isText)) return;
  if (isTakenByOthers(event, target) || handleFindKey(event, isText)) return;
  // Search results may still be open behind the settings.
  const isInSettings = account.settingsOpen && target.id !== "searchAll";
  if (!isInSettings && handleSearchKey(event)) return;
  if (account.settingsOpen) handleSettingsKey(event, target);
  else if (isText) followFieldKey(event, target as TextField);
  else followListKey(event, target);
}

/** Offers a key to everything that has priority over the lists. */
function isTakenByOthers(event: KeyboardEvent, target: HTMLElement): boolean {
  const { key, repeat } = event;
  const { disableShortcuts, boolSearchOpen, settingsOpen } = account;
  if (!disableShortcuts && listHooks.handleQuickBarKey?.(event)) return true;
  if (target.closest("#multiSelectWidget") && handleSelectionKey(event)) return true;
  if (target.closest(REGIONS)) {
    // In the folder field, Escape leaves the details, because there is nothing to close.
    if (key === "Escape" && !disableShortcuts && target.closest(FOLDER_FIELD)) leaveDetails(target);
    return true;
  }
  if (listHooks.handleClipboardKey?.(event) || handleSelectionKey(event) || disableShortcuts) return true;
  if ((key === "Enter" || key === " ") && target.matches(BUTTON)) {
    // Holding a key down presses a button only once.
    if (repeat) event.preventDefault();
    return true;
  }
  if (listHooks.handleAddHelperKey?.(event)) return true;
  // The space belongs to what is being typed over a list, such as "new york", and doesn't pause the player.
  if (key === " " && document.querySelector("#menuStack .menuList.filtered")) return false;
  return Boolean(!boolSearchOpen && !settingsOpen && listHooks.handleMediaSurfaceKey?.(event, target));
}

/** Text fields handle their own keys, except those that leave the field. */
function followFieldKey(event: KeyboardEvent, field: TextField): void {
  const { altKey, ctrlKey, key, metaKey } = event;
  const isNewItem = field.matches(".new");
  if (leavesText(key, field)) {
    const row = isNewItem && key === "ArrowUp" ? nextTarget(field, false) : null;
    if (row) {
      event.preventDefault();
      focusRow(row);
    } else if (!isNewItem) handleControlKey(event, field);
  } else if (isNewItem && !field.value && BACK.has(key) && !(altKey || ctrlKey || metaKey)) {
    const panel = field.closest<HTMLElement>(".menuList")!;
    if (key === "ArrowLeft" || !filterOf(panel)) goBack(event, field);
    else {
      // First return to the filtered rows.
      (nextTarget(field, false) ?? listOf(panel)).focus({ preventScroll: true });
      handleTypedKey(event, panel);
    }
  } else if (key === "Escape") leaveDetails(field);
}

/** Returns the focus from a field in a bookmark's details to its row, or to a neighbor if that row is gone. */
function leaveDetails(field: Element): void {
  const details = field.closest("#menuStack > .menuList.bookmark");
  if (!details) return;
  const row = openerOf(details);
  if (row) focusRow(row);
  else focusLists();
}

/**
 * Ctrl, Alt or Command with F focuses the search field. In a text field, only the system's own shortcut does: the
 * others may type or edit there.
 */
function handleFindKey(event: KeyboardEvent, isText: boolean): boolean {
  const { altKey, code, ctrlKey, metaKey } = event;
  const inText = clientPlatformSlug() === "desktop-mac" ? metaKey : ctrlKey && !altKey;
  const isMeant = isText ? inText : altKey || ctrlKey || metaKey;
  const field = document.querySelector<HTMLInputElement>("#searchAll");
  if (code !== "KeyF" || !isMeant || account.settingsOpen || !field?.checkVisibility()) return false;
  event.preventDefault();
  field.focus();
  field.select();
  return true;
}

/** Handles a key for the focused row or, if nothing has the focus, for the row that had it last. */
function followListKey(event: KeyboardEvent, target: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey } = event;
  const isCommand = altKey || ctrlKey || metaKey;
  const isList = target.matches("#menuStack .listPH");
  if (!target.matches("#menuStack .menuItem") && !isList && target !== document.body) {
    if (BACK.has(key) && key !== "ArrowLeft" && !isCommand) goBack(event, target);
    else handleControlKey(event, target);
    return;
  }
  // Nothing on the page is worth selecting as text.
  if (isCommand && commandLetter(event) === "a") event.preventDefault();
  if (isList && SCROLLING.has(key)) return;
  const row = target.matches(".menuItem") ? target : document.querySelector<HTMLElement>("#menuStack .menuItem.focus");
  const panel = (isList ? target : row)?.closest<HTMLElement>(".menuList") ?? folderPanels().at(-1);
  if (!panel || handleTypedKey(event, panel) || (row && handleRowKey(event, row))) return;
  if (BACK.has(key) && !isCommand) goBack(event, panel);
  else if (!row && key.startsWith("Arrow")) {
    event.preventDefault();
    if (isList) focusFirstItem(panel);
    else focusLists();
  }
}

/**
 * Closes what is open to the right. Backspace is ignored while it is held down: it has probably just deleted a text.
 */
function goBack(event: KeyboardEvent, element: Element): void {
  event.preventDefault();
  if (!event.repeat || event.key === "ArrowLeft") closeCurrentList(element);
}
