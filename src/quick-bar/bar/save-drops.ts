/**
 * Saves what a drop has changed in the account: creating, moving and removing shortcuts, and copying them into the
 * lists. `SaveQueue` runs these functions.
 */
import { childrenInOrder, LINK, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { markErrorHandled } from "../../core/notices/index.ts";
import { canMoveInto, openInternalFolderLink, titleOf } from "../../lists/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { account, folderAppLink, isOn, settingValue } from "../../server/state/index.ts";
import { type Destination, moveStackItem, placeIn, type WantedMove } from "../../server/sync/index.ts";
import { copyItems } from "../copying/copy-items.ts";
import { askForMove } from "../selected-items/place-selection.ts";
import { newItem, type QuickBarItem } from "./bar-items.ts";
import type { IsCurrent } from "./save-queue.ts";
import { folderOf } from "./shortcut-look.ts";

/** The action when a shortcut is dropped on the lists */
export type DropAction = "move" | "copy" | "link";

/** Moves a shortcut to another position on the bar. */
export function reorderShortcut({ stack_id }: StackRecord, destination: Destination): Promise<void> {
  return move({ stack_id, from: QUICK_BAR_ID, ...destination });
}

/** Creates a shortcut from an item that was dropped on the bar, which already shows it as `item`. */
export async function saveItem(
  item: QuickBarItem,
  record: StackRecord,
  destination: Destination,
  isCurrent: IsCurrent,
): Promise<void> {
  const created =
    record.is_url === LINK
      ? (await copyItems([record], destination))[0]
      : await addLinkTo(record, placeIn(childrenInOrder(account.stack, QUICK_BAR_ID), destination), isCurrent);
  // Update the same object, so that the entry keeps its element.
  if (created && isCurrent()) Object.assign(item, newItem(created));
}

/**
 * Copies a shortcut into the lists and keeps it on the bar. A shortcut to a folder moves or copies the folder itself,
 * unless a link is created.
 */
export async function moveOrCopyShortcut(
  record: StackRecord,
  destination: Destination,
  action: DropAction,
  isCurrent: IsCurrent,
): Promise<void> {
  const folder = action === "link" ? null : folderOf(record);
  if (folder && !folder.record) openInternalFolderLink(record.value, record);
  else if (!folder?.record) await copyItems([record], destination);
  else if (!canMoveInto(folder.record, destination.parent_id)) return;
  else if (action === "copy") await copyItems([folder.record], destination);
  else await moveFolder(folder.record, destination, isCurrent);
}

/** Resolves when the shortcut was removed, here or elsewhere. */
export async function removeShortcut({ stack_id }: QuickBarItem): Promise<void> {
  try {
    await account.proc.sync.removeItems!([stack_id], { parentId: QUICK_BAR_ID });
  } catch (error) {
    throw error instanceof ProcedureError ? markErrorHandled(error) : error;
  }
}

async function moveFolder(folder: StackRecord, destination: Destination, isCurrent: IsCurrent): Promise<void> {
  const { parent_id: from, stack_id } = folder;
  const mustConfirm = isOn(settingValue("moveConfirmation"));
  if (mustConfirm && !(await askForMove(1))) return;
  if (isCurrent()) await move({ stack_id, from, ...destination });
}

/** The user is told if this fails. */
async function move(wanted: WantedMove): Promise<void> {
  try {
    await moveStackItem(wanted);
  } catch (error) {
    throw markErrorHandled(error);
  }
}

async function addLinkTo(record: StackRecord, orderId: number, isCurrent: IsCurrent): Promise<StackRecord | false> {
  const added = await account.addBookmark(folderAppLink(record.stack_id), QUICK_BAR_ID, {
    forceType: "link",
    nickname: titleOf(record),
    orderId,
    preserveMetadata: true,
    rejectOnError: true,
    isCurrent,
  });
  return added && "bookmark" in added ? added.bookmark : added;
}
