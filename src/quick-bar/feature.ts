/** Lets the lists load the menu for several chosen items when somebody first chooses some. */
import { listHooks } from "../lists/index.ts";
import type { SelectionActions } from "./selected-items/selection-actions.ts";

let actions: SelectionActions | undefined;

/** The one menu of the page. */
async function loadSelectionActions(): Promise<SelectionActions> {
  const module = await import("./selected-items/selection-actions.ts");
  actions ??= new module.SelectionActions();
  return actions;
}

/** Starts with a visit of the manager page. */
export function startSelection(): void {
  listHooks.loadSelectionActions = loadSelectionActions;
}
