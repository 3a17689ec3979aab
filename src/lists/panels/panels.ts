/** The open panels and where things stand in them. A folder's panel holds rows; a panel of the class "bookmark" holds none. */
import type { PanelStrip } from "../strip/index.ts";
import { closeAllContents, closeContent } from "./panel-kinds.ts";

let height: number | undefined;

/** The height of every row, in pixels, as the styles have it. */
export function rowHeight(): number {
  height ??= Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue("--row-height"));
  return height;
}

/** The page's strip. Every screen with lists has one. */
export function panelStrip(): PanelStrip {
  return document.querySelector<PanelStrip>("#menuStack")!;
}

export function isFolderPanel(panel: Element): boolean {
  return panel.matches(".menuList:not(.bookmark)");
}

export function folderPanels(): HTMLElement[] {
  return panelStrip().panels.filter(isFolderPanel);
}

/** The panel that shows a folder's rows, if the folder is open. */
export function panelOfFolder(folderId: number): HTMLElement | undefined {
  return folderPanels().find((panel) => panelId(panel) === folderId);
}

/** The id of the folder, link or document that a panel shows. */
export function panelId(panel: Element): number {
  return Number(panel.getAttribute("parent_id"));
}

/** The panel to the right of another one. */
export function panelAfter(panel: HTMLElement): HTMLElement | undefined {
  const { panels } = panelStrip();
  return panels[panels.indexOf(panel) + 1];
}

/** Closes every panel to the right of another one, the nearest first. */
export function closePanelsAfter(panel: HTMLElement): void {
  const strip = panelStrip();
  for (const later of strip.panels.slice(strip.panels.indexOf(panel) + 1)) {
    closeContent(later);
    strip.removePanel(later);
  }
}

/** Takes all panels away, as an account comes or goes. */
export function clearPanels(): void {
  closeAllContents();
  panelStrip().clear();
}

/** The element that holds a panel's rows. */
export function listOf(panel: Element): HTMLElement {
  return panel.querySelector<HTMLElement>(":scope > .listPH")!;
}

/** What stands behind a panel's last row: the field for new items, or its place. */
export function newItemSlot(panel: Element): HTMLElement | null {
  return listOf(panel).querySelector<HTMLElement>(":scope > .new");
}

export function rowsIn(panel: Element): HTMLElement[] {
  return [...listOf(panel).querySelectorAll<HTMLElement>(":scope > .menuItem")];
}

/** An item's row in a panel, if it is built. */
export function rowIn(panel: Element, stackId: number): HTMLElement | undefined {
  return (listOf(panel).getElementsByClassName(`stack_id_${stackId}`)[0] as HTMLElement) ?? undefined;
}

export function rowId(row: Element): number {
  return Number(row.getAttribute("stack_id"));
}

/** Every row of an item in the page. */
export function rowsOfItem(stackId: number): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`#menuStack .menuItem.stack_id_${stackId}`)];
}

/** Marks the row whose folder, link or document is open beside it; without a row, none is. */
export function markOpenRow(panel: HTMLElement, row?: HTMLElement): void {
  for (const open of listOf(panel).querySelectorAll(":scope > .menuItem.selected")) setRowOpen(open, false);
  if (row) setRowOpen(row, true);
}

export function setRowOpen(row: Element, isOpen: boolean): void {
  row.classList.toggle("selected", isOpen);
  if (row.ariaExpanded !== null) row.ariaExpanded = String(isOpen);
  else row.ariaCurrent = isOpen ? "true" : null;
}
