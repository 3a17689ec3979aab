/** The quick bar is loaded once the lists are there, the menu for selected items when the user first selects some. */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { hasIconToConvert, ownItems, wholeTreeDecrypted } from "../encryption/index.ts";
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

/** The only menu of the page */
async function loadSelectionActions(): Promise<SelectionActions> {
  const module = await import("./selected-items/selection-actions.ts");
  actions ??= new module.SelectionActions();
  return actions;
}

/** Whether the user is choosing a position for the selected items */
export function isPlacingItems(): boolean {
  return actions?.isPlacing ?? false;
}

/** The items marked in the list of selected items, while that is open */
export function markedItems(): StackRecord[] {
  const panel = actions?.selectedItems;
  return panel?.isOpen ? [...actions!.selectionFor(panel.ids()).values()] : [];
}

/** Starts with a visit of the manager page. */
export function startSelection(): void {
  listHooks.loadSelectionActions = loadSelectionActions;
}

/** Shows the shortcuts of the loaded account until the visit ends. */
export async function startQuickBar(visit: AbortSignal): Promise<void> {
  if (isPublicPage() || !account.featureFlags["leftBar"]) return;
  const { QuickBar } = await import("./bar/quick-bar.ts");
  await wholeTreeDecrypted();
  if (!visit.aborted) new QuickBar(visit);
}

/** Encrypts items that came into an encrypted account as plain text: new copies, and those left by earlier windows. */
export function startCopySecurity(visit: AbortSignal): void {
  if (isPublicPage()) return;
  copyHooks.secureCopies = secure;
  const secureRemaining = async () => {
    await wholeTreeDecrypted();
    if (visit.aborted || !isSealedAccount() || isEncryptionProcessing(account)) return;
    await secure(ownItems(account.stack).filter((record) => !record.ete_index || hasIconToConvert(record)));
  };
  // A conversion processes all items it knows. Don't await saves here.
  onAccountChange("encryption", ({ step }) => void (step === "key-changed" && secureRemaining()), visit);
  void secureRemaining();
}

async function secure(items: readonly StackRecord[]): Promise<void> {
  if (!items.length) return;
  const guard = createReadGuard();
  const { copyTransfer } = await import("./copy-security/copy-transfer.ts");
  if (guard.isCurrent()) copyTransfer().queueCopyTransfer(items);
}
