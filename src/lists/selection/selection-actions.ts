/** Updates the menu for several selected items. Its code is loaded with the first selection. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { listHooks, type SelectionActions } from "../list-hooks.ts";
import { panelStrip } from "../panels/panels.ts";

let menu: SelectionActions | undefined;
let isLoading = false;

/**
 * Shows, updates or removes the menu. `selection` is the live map, so items that are selected while the menu loads
 * count as well.
 */
export async function updateSelectionActions(selection: ReadonlyMap<number, StackRecord>): Promise<void> {
  if (isLoading || !listHooks.loadSelectionActions) return;
  if (!selection.size) menu?.remove();
  else if (menu && !menu.isClosed) menu.add();
  else await loadMenu(selection, listHooks.loadSelectionActions);
}

/** Lets the menu handle a key. Returns whether it did. */
export function handleSelectionKey(event: KeyboardEvent): boolean {
  return Boolean(menu?.handleKey?.(event) || menu?.handlePlacementKey?.(event));
}

/** Whether the user is choosing a place for the selected items. Until then, some keys have another meaning. */
export function isPlacingSelection(): boolean {
  return Boolean(menu?.isPlacing);
}

async function loadMenu(
  selection: ReadonlyMap<number, StackRecord>,
  load: () => Promise<SelectionActions>,
): Promise<void> {
  panelStrip().style.setProperty("--chosen-word", JSON.stringify(lang("[[selected =lstcho]]")));
  const container = document.createElement("div");
  const loader = document.createElement("span");
  loader.className = "loader";
  container.append(loader);
  document.body.append(container);
  isLoading = true;
  try {
    menu = await load();
  } catch (error) {
    container.remove();
    throw error;
  } finally {
    isLoading = false;
    loader.remove();
  }
  menu.selection = selection;
  menu.mount(container);
  if (selection.size) menu.add();
  else menu.close();
}
