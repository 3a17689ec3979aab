/**
 * Arrow keys on everything that isn't a row: the buttons in the header and in panel heads, and the controls of the
 * settings.
 */
import { ARROW_KEYS } from "../../core/focus/index.ts";
import { focusFirstItem } from "../panels/folder-panel.ts";
import { focusRow } from "./row-keys.ts";

const CONTROL = ":is(.captureFocus, dovenix-color-picker):not(.menuItem, .hidden, :disabled, [inert], [inert] *)";
const RING_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Tab"]);

/** The row that last had the focus, and its neighbors at that time, in case it has been removed from its list since */
let lastRows: (Element | null)[] = [];

/** Remembers the focused row, until the visit ends. */
export function followRows(visit: AbortSignal): void {
  const note = ({ target }: FocusEvent) => {
    if (!(target instanceof HTMLElement && target.matches("#menuStack .menuItem"))) return;
    lastRows = [target, target.nextElementSibling, target.previousElementSibling];
  };
  window.addEventListener("focusin", note, { signal: visit });
  visit.addEventListener("abort", () => {
    lastRows = [];
  });
}

/** Handles an arrow key on a control: the focus moves in its direction. */
export function handleControlKey(event: KeyboardEvent, control: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
  const place = control.closest<HTMLElement>("#header, #menuStack > .menuList");
  if (altKey || ctrlKey || metaKey || shiftKey || !place || !key.startsWith("Arrow")) return;
  event.preventDefault();
  const isPanel = place.matches(".menuList");
  // The details of a link are a column of fields, so up and down move between them.
  const isColumn = place.matches(".bookmark");
  if (key === "ArrowDown" && !isColumn) {
    if (isPanel) focusFirstItem(place);
    else focusLists();
  } else if (key === "ArrowUp" && !isColumn) {
    if (isPanel) document.querySelector<HTMLElement>("#searchAll")?.focus();
  } else {
    const controls = controlsIn(place);
    const isForth = key === "ArrowRight" || key === "ArrowDown";
    const next = controls[controls.indexOf(control) + (isForth ? 1 : -1)];
    // The first control leads back to the row that opened the panel.
    (next ?? (isForth ? null : openerOf(place)))?.focus();
  }
}

/** Returns the row from which a panel was opened. */
export function openerOf(panel: Element): HTMLElement | null | undefined {
  return panel.previousElementSibling?.querySelector<HTMLElement>(".menuItem.selected");
}

/** In the open settings, Tab and the arrow keys cycle through the controls, and Escape closes the settings. */
export function handleSettingsKey(event: KeyboardEvent, target: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
  const ring = controlsIn(document.querySelector("#settingsSlider"));
  // In a text field, these keys move the caret.
  const isInText = target.matches("input, textarea") && key !== "Tab";
  if (altKey || ctrlKey || metaKey || isInText || !ring.length) return;
  if (key === "Escape" && !repeat) {
    // On the button of a menu, this may be a second press that was meant to close the menu.
    if (!target.ariaHasPopup) document.querySelector<HTMLElement>("#settingClose")?.click();
    return;
  }
  if (!RING_KEYS.has(key)) return;
  event.preventDefault();
  const isBack = shiftKey || key === "ArrowUp" || key === "ArrowLeft";
  const place = ring.indexOf(target);
  ring.at(place < 0 ? 0 : (place + (isBack ? -1 : 1)) % ring.length)?.focus();
}

/** Returns the focus to the row that last had it, or to a neighbor if that row is gone. */
export function focusLists(): void {
  const row = lastRows.find((each) => each?.matches(".menuItem") && each.checkVisibility());
  if (row) focusRow(row as HTMLElement);
  else focusFirstItem();
}

function controlsIn(place: Element | null): HTMLElement[] {
  return [...(place?.querySelectorAll<HTMLElement>(CONTROL) ?? [])]
    .flatMap((control) =>
      control.shadowRoot ? [...control.shadowRoot.querySelectorAll<HTMLElement>("button, [tabindex]")] : control,
    )
    .filter((control) => control.checkVisibility({ visibilityProperty: true }));
}
