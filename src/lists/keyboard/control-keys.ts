/** Arrow keys on everything that is no row: the buttons of the header and of a panel's head, the controls of the settings. */
import { ARROW_KEYS } from "../../core/focus/index.ts";
import { focusFirstItem } from "../panels/folder-panel.ts";
import { focusRow } from "./row-keys.ts";

const CONTROL = ".captureFocus:not(.menuItem, .hidden, :disabled, [inert], [inert] *)";
const RING_KEYS: ReadonlySet<string> = new Set([...ARROW_KEYS, "Tab"]);

/** The one that had the focus last, however long ago. */
let lastRow: HTMLElement | undefined;

/** Notes in which row people are, until the visit ends. */
export function followRows(visit: AbortSignal): void {
  const note = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && target.matches("#menuStack .menuItem")) lastRow = target;
  };
  window.addEventListener("focusin", note, { signal: visit });
  visit.addEventListener("abort", () => {
    lastRow = undefined;
  });
}

/** Takes an arrow key on a control: it leads where it points. */
export function takeControlKey(event: KeyboardEvent, control: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
  const place = control.closest<HTMLElement>("#header, #menuStack > .menuList");
  if (altKey || ctrlKey || metaKey || shiftKey || !place || !key.startsWith("Arrow")) return;
  event.preventDefault();
  const isPanel = place.matches(".menuList");
  // The details of a link are a column of fields.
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
    // Left of everything lies the row from which the panel was opened.
    (next ?? (isForth ? null : openerOf(place)))?.focus();
  }
}

/** The row from which a panel was opened. */
export function openerOf(panel: Element): HTMLElement | null | undefined {
  return panel.previousElementSibling?.querySelector<HTMLElement>(".menuItem.selected");
}

/** Lets Tab and the arrow keys go round through the controls of the open settings, and closes these with Escape. */
export function takeSettingsKey(event: KeyboardEvent, target: HTMLElement): void {
  const { altKey, ctrlKey, key, metaKey, repeat, shiftKey } = event;
  const ring = controlsIn(document.querySelector("#settingsSlider"));
  // They move the caret.
  const isInText = target.matches("input, textarea") && key !== "Tab";
  if (altKey || ctrlKey || metaKey || isInText || !ring.length) return;
  if (key === "Escape" && !repeat) {
    // Whoever has just closed a menu with it may press it once more.
    if (!target.ariaHasPopup) document.querySelector<HTMLElement>("#settingClose")?.click();
    return;
  }
  if (!RING_KEYS.has(key)) return;
  event.preventDefault();
  const isBack = shiftKey || key === "ArrowUp" || key === "ArrowLeft";
  const place = ring.indexOf(target);
  ring.at(place < 0 ? 0 : (place + (isBack ? -1 : 1)) % ring.length)?.focus();
}

/** Back to the row that somebody has come from. */
export function focusLists(): void {
  if (lastRow?.checkVisibility()) focusRow(lastRow);
  else focusFirstItem();
}

function controlsIn(place: Element | null): HTMLElement[] {
  return [...(place?.querySelectorAll<HTMLElement>(CONTROL) ?? [])].filter((control) =>
    control.checkVisibility({ visibilityProperty: true }),
  );
}
