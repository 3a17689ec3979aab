/** Sends one save of an item's text to the server. */
import { doubleEncodeURIComponent } from "../../shared/language/index.ts";
import { type AccountSaveGuard, callProcedure, createAccountSaveGuard } from "../server/requests/index.ts";
import {
  AppState,
  canServerReadPages,
  isSealedAccount,
  type SealedPost,
  sealItem,
  sealPost,
} from "../server/state/index.ts";
import { type ItemField, LINK_ADDRESS } from "./item-field.ts";

export interface TextSave {
  /** However often it comes under this name, it happens once. */
  id: string;
  text: string;
  /** The last event whose words it knows: where others have written since, nothing happens. Without it, the last save stays. */
  known?: number | undefined;
}

/** Answers the number of its event, as far as that hasn't come yet, or nothing where others have written since. */
export async function postText(
  field: ItemField,
  { id, known, text }: TextSave,
  { tells }: { tells: boolean },
): Promise<number | undefined> {
  const { name, stackId } = field;
  const { accountSave, sealed } = await seal(field, text);
  const { ete_index, fields } = sealed;
  const posted = {
    request_id: id,
    // To a collection's page, none goes by itself. The answer has to tell the save's own event.
    sync: () => AppState.bookmarks.sync,
    ...(known !== undefined && { known }),
    stack_id: stackId,
    name,
    value: doubleEncodeURIComponent(fields.value),
    ...(ete_index && { ete_index }),
  };
  // Also when somebody has typed on: the event would count as another window's, and bring the old value back.
  const answer = await callProcedure("modify", posted, {
    sync: "user",
    appliesEvents: true,
    ...(tells && { failureCategory: "bookmark-save" }),
    ...(accountSave && { accountSave, url: accountSave.url }),
  });
  if (answer.is_overtaken) return undefined;
  const record = field.value === text ? field.record : undefined;
  if (record && answer.web_data_id !== undefined) record.web_data_id = answer.web_data_id;
  const isReadable = name === "value" && LINK_ADDRESS.test(text) && canServerReadPages();
  if (record && isReadable) AppState.bookmarks.broadcastUrlChanged?.(record);
  const event = answer.updateSync?.find(({ sync_id }) => Number(sync_id) === Number(answer.sync_id));
  return Number(event?.seq ?? 0);
}

/** On an encrypted account the save counts from here on: sealing takes a while, and the account may be left meanwhile. */
async function seal(
  { record }: ItemField,
  value: string,
): Promise<{ sealed: SealedPost<"value">; accountSave?: AccountSaveGuard }> {
  if (!isSealedAccount()) return { sealed: { fields: { value }, ete_index: 0 } };
  const accountSave = createAccountSaveGuard({ prepared: true, isChange: true });
  try {
    if (record) await sealItem(record);
    const sealed = await sealPost({ value });
    accountSave.requireAllowed();
    return { sealed, accountSave };
  } catch (error) {
    accountSave.finish();
    throw error;
  }
}
