/** Lets the user choose another icon for a link. It is shown immediately, and removed again if it can't be saved. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { ICON_TYPES } from "../../../shared/protocol/index.ts";
import { optimizeUploadIconBlob, PICTURE_TYPES, withErrorMessage } from "../../core/images/index.ts";
import { pickFile } from "../../core/ui/index.ts";
import { callProcedure, createReadGuard } from "../../server/requests/index.ts";
import { isSealedAccount, sealBytes, sealItem } from "../../server/state/index.ts";

/**
 * Resolves when the record has the new icon, or nothing was chosen. Rejects if it can't be saved; the user has then
 * been told.
 */
export async function chooseIcon(record: StackRecord, show: (address: string) => void): Promise<void> {
  const guard = createReadGuard();
  const [file] = await guard.waitView(pickFile({ accept: PICTURE_TYPES }));
  const picture = file && (await guard.waitView(withErrorMessage(optimizeUploadIconBlob)(file)));
  if (!picture) return;
  const address = URL.createObjectURL(picture);
  try {
    show(address);
    await saveIcon(record, picture);
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Saves a picture from `optimizeUploadIconBlob` as a link's icon. Resolves when the record has it. */
export async function saveIcon(record: StackRecord, picture: Blob): Promise<void> {
  const guard = createReadGuard();
  let upload = picture;
  let ete_index = 0;
  if (isSealedAccount()) {
    await guard.waitView(sealItem(record));
    const sealed = await guard.waitView(sealBytes(new Uint8Array(await picture.arrayBuffer())));
    upload = new Blob([sealed.text]);
    ete_index = sealed.ete_index;
  }
  const [file_type] = Object.entries(ICON_TYPES).find(([, type]) => type === picture.type)!;
  const { icon } = await callProcedure(
    "stack_icon",
    { stack_id: record.stack_id, file_type, ...(ete_index && { ete_index }) },
    { file: upload, sync: "user", appliesEvents: true, failureCategory: "bookmark-save" },
  );
  record.icon = icon;
}
