/**
 * The open panels and their elements. The panel of a folder contains rows; a panel with the class "bookmark" contains
 * none.
 */
import type { PanelStrip } from "../strip/index.ts";
import { closeAllContents, closeContent } from "./panel-kinds.ts";

let height: number | undefined;

/** Returns the height of every row in pixels, as set in the styles. */
export function rowHeight(): number {
  height ??= Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue("--row-height"));
  return height;
}

/** Returns the strip of the current screen. Every screen with lists has one. */
export function panelStrip(): PanelStrip {
  return document.querySelector<PanelStrip>("#menuStack")!;
}

export function isFolderPanel(panel: Element): boolean {
  return panel.matches(".menuList:not(.bookmark)");
}

export function folderPanels(): HTMLElement[] {
  return panelStrip().panels.filter(isFolderPanel);
}

/** Returns the panel with the rows of a folder, undefined if the folder isn't open. */
export function panelOfFolder(folderId: number): HTMLElement | undefined {
  return folderPanels().find((panel) => panelId(panel) === folderId);
}

/** Returns the panel at a point of the window. `elementsFromPoint` would be slow with long lists. */
export function panelAt(x: number, y: number): HTMLElement | undefined {
  const strip = panelStrip();
  const isAt = (element: HTMLElement) => {
    const { bottom, left, right, top } = element.getBoundingClientRect();
    return x >= left && x < right && y >= top && y < bottom;
  };
  return isAt(strip) ? strip.panels.find(isAt) : undefined;
}

/** Returns the id of the folder, link or document in a panel. */
export function panelId(panel: Element): number {
  return Number(panel.getAttribute("parent_id"));
}

/** Returns the panel to the right of another one. */
export function panelAfter(panel: HTMLElement): HTMLElement | undefined {
  const { panels } = panelStrip();
  return panels[panels.indexOf(panel) + 1];
}

/** Closes every panel to the right of another one, starting with the nearest. */
export function closePanelsAfter(panel: HTMLElement): void {
  const strip = panelStrip();
  for (const later of strip.panels.slice(strip.panels.indexOf(panel) + 1)) {
    closeContent(later);
    strip.removePanel(later);
  }
}

/** Removes all panels. Called when an account is opened or closed. */
export function clearPanels(): void {
  closeAllContents();
  panelStrip().clear();
}

/** Returns the element that contains a panel's rows. */
export function listOf(panel: Element): HTMLElement {
  return panel.querySelector<HTMLElement>(":scope > .listPH")!;
}

/** The element after a panel's last row: the field for new items, or its placeholder */
export function newItemSlot(panel: Element): HTMLElement | null {
  return listOf(panel).querySelector<HTMLElement>(":scope > .new");
}

export function rowsIn(panel: Element): HTMLElement[] {
  return [...listOf(panel).querySelectorAll<HTMLElement>(":scope > .menuItem")];
}

/** Returns an item's row in a panel, undefined if it isn't built yet. */
export function rowIn(panel: Element, stackId: number): HTMLElement | undefined {
  return (listOf(panel).getElementsByClassName(`stack_id_${stackId}`)[0] as HTMLElement) ?? undefined;
}

export function rowId(row: Element): number {
  return Number(row.getAttribute("stack_id"));
}

/** Returns every row of an item on the page. */
export function rowsOfItem(stackId: number): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`#menuStack .menuItem.stack_id_${stackId}`)];
}

/** Marks the row whose folder, link or document is open to the right. Without a row, removes the mark. */
export function markOpenRow(panel: HTMLElement, row?: HTMLElement): void {
  for (const open of listOf(panel).querySelectorAll(":scope > .menuItem.selected")) setRowOpen(open, false);
  if (row) setRowOpen(row, true);
}

export function setRowOpen(row: Element, isOpen: boolean): void {
  row.classList.toggle("selected", isOpen);
  if (row.ariaExpanded !== null) row.ariaExpanded = String(isOpen);
  else row.ariaCurrent = isOpen ? "true" : null;
}
