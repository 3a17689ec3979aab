/** Keeps the menu for several chosen items in step with the choice. Its code is loaded when somebody first chooses. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { listHooks, type SelectionActions } from "../list-hooks.ts";
import { panelStrip } from "../panels/panels.ts";

let menu: SelectionActions | undefined;
let isLoading = false;

/** Shows, refreshes or removes the menu. The map is the live one: what is chosen while the menu loads counts. */
export async function updateSelectionActions(selection: ReadonlyMap<number, StackRecord>): Promise<void> {
  if (isLoading || !listHooks.loadSelectionActions) return;
  if (!selection.size) menu?.remove();
  else if (menu && !menu.isClosed) menu.add();
  else await loadMenu(selection, listHooks.loadSelectionActions);
}

/** Offers the menu a key. Answers whether it has taken it. */
export function takeSelectionKey(event: KeyboardEvent): boolean {
  return Boolean(menu?.handleKey?.(event) || menu?.handlePlacementKey?.(event));
}

/** Whether a place is being sought for the chosen items: until it is found, some keys mean that. */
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
