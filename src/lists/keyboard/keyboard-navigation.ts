/**
 * The lists by keyboard: arrows go through rows and folders, letters filter, Enter opens. One listener hears every key that
 * nobody else has taken on its way, and asks in a fixed order whose it is. Started with each visit of the manager page.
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
import { takeSearchKey } from "../search/list-search.ts";
import { takeSelectionKey } from "../selection/selection-actions.ts";
import { focusLists, followRows, openerOf, takeControlKey, takeSettingsKey } from "./control-keys.ts";
import { focusRow, nextTarget, takeRowKey } from "./row-keys.ts";
import { leavesText } from "./text-edges.ts";
import { endTyping, takeTypedKey } from "./type-ahead.ts";

/** Whoever stands in them has all keys for themselves. */
const REGIONS =
  "#searchDetails, .reset-kbd, .editMode, select, [contenteditable]:not([contenteditable='false']), :popover-open";
/** Whoever has tagged or moved a bookmark there goes on to the next search. */
const DETAILS = ".linkDetails";
const BUTTON = "button, summary, a:not(.menuItem)";
/** They are pressed on the way to another key. */
const MODIFIERS: ReadonlySet<string> = new Set(["Shift", "Control", "Alt", "AltGraph", "Meta", "CapsLock", "Dead"]);
/** They scroll a list that was clicked beside its rows. */
const SCROLLING: ReadonlySet<string> = new Set(["ArrowUp", "ArrowDown", "PageUp", "PageDown", "Home", "End", " "]);
/** They lead back. */
const BACK: ReadonlySet<string> = new Set(["ArrowLeft", "Backspace", "Escape"]);

/** Gives the keyboard to the lists until the visit ends. */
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
  // The release of a key is heard by whoever has the focus then.
  window.addEventListener("blur", ({ target }) => target === window && noteModifiers({}), options);
  visit.addEventListener("abort", onDesktopOverlayHiding(endTyping));
}

function noteModifiers({ altKey = false, metaKey = false, shiftKey = false }: Partial<KeyboardEvent>): void {
  Object.assign(account, { boolAltDown: altKey, boolMetaDown: metaKey, boolShiftDown: shiftKey });
}

function followKey(event: KeyboardEvent): void {
  const { defaultPrevented, isComposing, key, keyCode } = event;
  noteModifiers(event);
  account.strKeyDown = key;
  // 229 stands for every key that an input method takes.
  if (defaultPrevented || isComposing || keyCode === 229 || MODIFIERS.has(key) || topmostModal()) return;
  const target = focusedElement();
  if (!(target instanceof HTMLElement)) return;
  // The window is the small player: nobody sees the lists below it, or means them.
  if (document.body.classList.contains("media-desktop-compact")) {
    listHooks.handleMediaSurfaceKey?.(event, target);
    return;
  }
  const isText = takesText(target);
  if (!account.disableShortcuts && target.closest(DETAILS) && takeFindKey(event, isText)) return;
  if (isTakenByOthers(event, target) || takeFindKey(event, isText)) return;
  // Results may still show behind the settings.
  const isInSettings = account.settingsOpen && target.id !== "searchAll";
  if (!isInSettings && takeSearchKey(event)) return;
  if (account.settingsOpen) takeSettingsKey(event, target);
  else if (isText) followFieldKey(event, target as TextField);
  else followListKey(event, target);
}

/** Offers a key to everybody who comes before the lists. */
function isTakenByOthers(event: KeyboardEvent, target: HTMLElement): boolean {
  const { key, repeat } = event;
  const { disableShortcuts, boolSearchOpen, settingsOpen } = account;
  if (!disableShortcuts && listHooks.handleQuickBarKey?.(event)) return true;
  if (target.closest("#multiSelectWidget") && takeSelectionKey(event)) return true;
  if (target.closest(REGIONS)) return true;
  if (listHooks.handleClipboardKey?.(event) || takeSelectionKey(event) || disableShortcuts) return true;
  if ((key === "Enter" || key === " ") && target.matches(BUTTON)) {
    // A button that is held is pressed once.
    if (repeat) event.preventDefault();
    return true;
  }
  if (listHooks.handleAddHelperKey?.(event)) return true;
  // Somebody writes "new york" over a list, and doesn't mean the music.
  if (key === " " && document.querySelector("#menuStack .menuList.filtered")) return false;
  return Boolean(!boolSearchOpen && !settingsOpen && listHooks.handleMediaSurfaceKey?.(event, target));
}

/** Fields keep their keys, up to those that lead out of them. */
function followFieldKey(event: KeyboardEvent, field: TextField): void {
  const { altKey, ctrlKey, key, metaKey } = event;
  const isNewItem = field.matches(".new");
  const details = field.closest("#menuStack > .menuList.bookmark");
  if (leavesText(key, field)) {
    const row = isNewItem && key === "ArrowUp" ? nextTarget(field, false) : null;
    if (row) {
      event.preventDefault();
      focusRow(row);
    } else if (!isNewItem) takeControlKey(event, field);
  } else if (isNewItem && !field.value && BACK.has(key) && !(altKey || ctrlKey || metaKey)) {
    const panel = field.closest<HTMLElement>(".menuList")!;
    if (key === "ArrowLeft" || !filterOf(panel)) goBack(event, field);
    else {
      // First back to what the letters over the list have found.
      (nextTarget(field, false) ?? listOf(panel)).focus({ preventScroll: true });
      takeTypedKey(event, panel);
    }
  } else if (details && key === "Escape") {
    const row = openerOf(details);
    if (row) focusRow(row);
  }
}

/** Ctrl, Alt or Command with F leads to the search field. From a text only the one does that means nothing in texts. */
function takeFindKey(event: KeyboardEvent, isText: boolean): boolean {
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

/** A key for the lists: for the row with the focus, or when nobody has it, for the one that had it last. */
function followListKey(event: KeyboardEvent, target: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey } = event;
  const isCommand = altKey || ctrlKey || metaKey;
  const isList = target.matches("#menuStack .listPH");
  if (!target.matches("#menuStack .menuItem") && !isList && target !== document.body) {
    if (BACK.has(key) && key !== "ArrowLeft" && !isCommand) goBack(event, target);
    else takeControlKey(event, target);
    return;
  }
  // The page's text is nothing to select.
  if (isCommand && commandLetter(event) === "a") event.preventDefault();
  if (isList && SCROLLING.has(key)) return;
  const row = target.matches(".menuItem") ? target : document.querySelector<HTMLElement>("#menuStack .menuItem.focus");
  const panel = (isList ? target : row)?.closest<HTMLElement>(".menuList") ?? folderPanels().at(-1);
  if (!panel || takeTypedKey(event, panel) || (row && takeRowKey(event, row))) return;
  if (BACK.has(key) && !isCommand) goBack(event, panel);
  else if (!row && key.startsWith("Arrow")) {
    event.preventDefault();
    if (isList) focusFirstItem(panel);
    else focusLists();
  }
}

/** Closes what is open to the right. Whoever holds Backspace has just deleted a text, and means no more than that. */
function goBack(event: KeyboardEvent, element: Element): void {
  event.preventDefault();
  if (!event.repeat || event.key === "ArrowLeft") closeCurrentList(element);
}
