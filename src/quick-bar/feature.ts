/** The quick bar comes once the lists are there, the menu for several chosen items when somebody first chooses some. */
import { wholeTreeOpen } from "../encryption/index.ts";
import { listHooks } from "../lists/index.ts";
import { account, isPublicPage } from "../server/state/index.ts";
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

/** Shows the shortcuts of the account that has been loaded, until the visit of the manager page ends. */
export async function startQuickBar(visit: AbortSignal): Promise<void> {
  if (isPublicPage() || !account.featureFlags["leftBar"]) return;
  const { QuickBar } = await import("./bar/quick-bar.ts");
  await wholeTreeOpen();
  if (!visit.aborted) new QuickBar(visit);
}
