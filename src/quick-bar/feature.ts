/** The quick bar comes once the lists are there, the menu for several chosen items when somebody first chooses some. */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { hasIconToConvert, ownItems, wholeTreeOpen } from "../encryption/index.ts";
import { listHooks } from "../lists/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import {
  account,
  isEncryptionProcessing,
  isPublicPage,
  isSealedAccount,
  onAccountChange,
} from "../server/state/index.ts";
import { copyHooks } from "./copying/copy-items.ts";
import type { SelectionActions } from "./selected-items/selection-actions.ts";

let actions: SelectionActions | undefined;

/** The one menu of the page. */
async function loadSelectionActions(): Promise<SelectionActions> {
  const module = await import("./selected-items/selection-actions.ts");
  actions ??= new module.SelectionActions();
  return actions;
}

/** Whether the chosen items look for a place. */
export function isPlacingItems(): boolean {
  return actions?.isPlacing ?? false;
}

/** What is marked in the list of the chosen items, while that is shown. */
export function markedItems(): StackRecord[] {
  const panel = actions?.selectedItems;
  return panel?.isOpen ? [...actions!.selectionFor(panel.ids()).values()] : [];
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

/** Seals what came into an encrypted account in the clear: copies as they are made, and what earlier windows have left. */
export function startCopySecurity(visit: AbortSignal): void {
  if (isPublicPage()) return;
  copyHooks.secureCopies = secure;
  const secureRest = async () => {
    await wholeTreeOpen();
    if (visit.aborted || !isSealedAccount() || isEncryptionProcessing(account)) return;
    await secure(ownItems(account.stack).filter((record) => !record.ete_index || hasIconToConvert(record)));
  };
  // A conversion takes all items that it knows. Nobody waits here for saves.
  onAccountChange("encryption", ({ step }) => void (step === "key-changed" && secureRest()), visit);
  void secureRest();
}

async function secure(items: readonly StackRecord[]): Promise<void> {
  if (!items.length) return;
  const guard = createReadGuard();
  const { copyTransfer } = await import("./copy-security/copy-transfer.ts");
  if (guard.isCurrent()) copyTransfer().queueCopyTransfer(items);
}
