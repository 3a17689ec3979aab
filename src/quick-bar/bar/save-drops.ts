/** What a drop means for the account: shortcuts that are made, moved, copied into the lists or removed. `SaveQueue` runs these. */
import { childrenInOrder, LINK, QUICK_BAR_ID, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { markErrorHandled } from "../../core/notices/index.ts";
import { canMoveInto, openInternalFolderLink, titleOf } from "../../lists/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { account, folderAppLink } from "../../server/state/index.ts";
import { type Destination, moveStackItem, placeIn, type WantedMove } from "../../server/sync/index.ts";
import { copyItems } from "../copying/copy-items.ts";
import { askForMove } from "../selected-items/place-selection.ts";
import { newItem, type QuickBarItem } from "./bar-items.ts";
import type { IsCurrent } from "./save-queue.ts";
import { folderOf } from "./shortcut-look.ts";

/** What letting go of a shortcut over the lists does. */
export type DropAction = "move" | "copy" | "link";

/** Gives a shortcut another place on the bar. */
export function reorderShortcut({ stack_id }: StackRecord, destination: Destination): Promise<void> {
  return move({ stack_id, from: QUICK_BAR_ID, ...destination });
}

/** Makes a shortcut of what was dropped onto the bar, which shows it as `item` already. */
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
  // The same entry goes on, with the same element.
  if (created && isCurrent()) Object.assign(item, newItem(created));
}

/** Takes a shortcut into the lists, and leaves it on the bar. One that leads to a folder stands for the folder, unless it is linked. */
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

/** Resolves when the shortcut is gone, here or elsewhere. */
export async function removeShortcut({ stack_id }: QuickBarItem): Promise<void> {
  try {
    await account.proc.sync.removeItems!([stack_id], { parentId: QUICK_BAR_ID });
  } catch (error) {
    throw error instanceof ProcedureError ? markErrorHandled(error) : error;
  }
}

async function moveFolder(folder: StackRecord, destination: Destination, isCurrent: IsCurrent): Promise<void> {
  const { parent_id: from, stack_id } = folder;
  const isAsked = Number(account.settings.config?.["moveConfirmation"]) === 1;
  if (isAsked && !(await askForMove(1))) return;
  if (isCurrent()) await move({ stack_id, from, ...destination });
}

/** People know of what fails here. */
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
