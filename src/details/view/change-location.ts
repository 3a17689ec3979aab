/** Moves a link to another folder, creating the new folders that the user has named. */
import { childrenInOrder, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import { moveStackItem } from "../../server/sync/index.ts";
import type { AppliedLocation, EditorLocation, LinkDetailsEditor } from "../form/index.ts";
import { showActionNotice } from "../panels/index.ts";
import { folderLocations, forgetFolderLocations, fromFolderFieldId, toFolderFieldId } from "./folder-locations.ts";

/** Resolves with the link's new location. After a failure, the form continues with the folders that were created. */
export async function changeLocation(
  record: StackRecord,
  { newFolderName, parentId: chosenId, virtualFolderNames }: EditorLocation,
  form: LinkDetailsEditor,
): Promise<AppliedLocation> {
  const guard = createReadGuard();
  for (const field of form.textFields) await guard.waitView(field._stackUpdateFlush?.());

  const left = [...virtualFolderNames, newFolderName].map((name) => name.trim()).filter(Boolean);
  const parentId = fromFolderFieldId(chosenId);
  let target = parentId;
  try {
    while (left.length) {
      target = await guard.waitView(makeFolder(left[0]!, target));
      left.shift();
      forgetFolderLocations();
    }
    if (target !== record.parent_id) {
      const order_id = childrenInOrder(account.stack, target).length + 1;
      await moveStackItem({ stack_id: record.stack_id, parent_id: target, order_id });
      guard.requireCurrent();
      showActionNotice(record, lang("[[Bookmark moved =6ad2a4]]"));
    }
  } catch (error) {
    if (target !== parentId && guard.isCurrent()) {
      form.updateLocations(folderLocations()).chooseLocation({ parentId: target, virtualFolderNames: left });
    }
    throw error;
  }
  form.setParentId(target);
  return {
    locations: folderLocations(),
    selectedFolderId: toFolderFieldId(target),
    virtualFolderNames: [],
    newFolderName: "",
  };
}

async function makeFolder(name: string, parentId: number): Promise<number> {
  const added = await account.addBookmark(name, parentId, {
    forceType: "folder",
    nickname: name,
    expectsRow: false,
    rejectOnError: true,
  });
  const id = added && "stack_id" in added ? Number(added.stack_id) : 0;
  if (!(id > 0)) throw new Error("The new folder isn't in the tree.");
  return id;
}
