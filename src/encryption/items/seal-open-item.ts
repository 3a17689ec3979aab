/** Seals items that came into an encrypted account as they were elsewhere, such as copies. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { AppState } from "../../server/state/index.ts";
import { convertItemIcon } from "../conversion/icon-conversion.ts";
import { convertedItem } from "./converted-item.ts";

/** Has the server store an open item sealed. Its icon follows. */
export async function sealOpenItem(record: StackRecord): Promise<void> {
  const { ete_index = 0 } = AppState.bookmarks;
  const chunk = JSON.stringify([await convertedItem(record)]);
  await callProcedure("encryptCopiedItems", { chunk, ete_index }, { sync: "user", takesEvents: true });
  record.ete_index = ete_index;
  if (record.icon.startsWith("!")) record.icon = (await convertItemIcon(record)).icon;
}
