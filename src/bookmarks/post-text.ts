/** Sends one save of an item's text to the server. */
import { doubleEncodeURIComponent } from "../../shared/language/index.ts";
import { type AccountSaveGuard, callProcedure, createAccountSaveGuard } from "../server/requests/index.ts";
import { AppState, isSealedAccount, type SealedPost, sealItem, sealPost } from "../server/state/index.ts";
import { type ItemField, LINK_ADDRESS } from "./item-field.ts";
import type { TextSave } from "./shared-text.ts";

export interface PostedText extends TextSave {
  /**
   * The number of the last event that the text takes into account. If the text has been edited since, the server
   * doesn't apply the save. Without a number, it always does.
   */
  known?: number | undefined;
}

/**
 * Returns the number of the save's event, or 0 if the page has already received that event. Returns undefined if the
 * server hasn't applied the save because of newer edits.
 */
export async function postText(
  field: ItemField,
  { id, known, text }: PostedText,
  { reportsFailure }: { reportsFailure: boolean },
): Promise<number | undefined> {
  const { name, stackId } = field;
  const { accountSave, sealed } = await seal(field, text);
  const { ete_index, fields } = sealed;
  const posted = {
    request_id: id,
    // Pages of public collections don't send this by themselves, but the answer must contain the save's own event.
    sync: () => AppState.bookmarks.sync,
    ...(known !== undefined && { known }),
    stack_id: stackId,
    name,
    value: doubleEncodeURIComponent(fields.value),
    ...(ete_index && { ete_index }),
  };
  // Even if the user has continued typing. Otherwise the event would count as another window's, and restore the old
  // text.
  const answer = await callProcedure("modify", posted, {
    sync: "user",
    appliesEvents: true,
    isRepeatedLater: true,
    ...(reportsFailure && { failureCategory: "bookmark-save" }),
    accountSave,
    url: accountSave.url,
  });
  if (answer.is_overtaken) return undefined;
  const record = field.value === text ? field.record : undefined;
  if (record && name === "value" && LINK_ADDRESS.test(text)) AppState.bookmarks.broadcastUrlChanged?.(record);
  // A new address has a second event, for the number of the link's site data.
  const eventId = Number(answer.sync_ids?.[0] ?? answer.sync_id);
  const event = answer.updateSync?.find(({ sync_id }) => Number(sync_id) === eventId);
  return Number(event?.seq ?? 0);
}

/**
 * Encrypts the text if the account is encrypted. The save is registered first, because the account may be closed before
 * the text can be sent.
 */
async function seal(
  { record }: ItemField,
  value: string,
): Promise<{ sealed: SealedPost<"value">; accountSave: AccountSaveGuard }> {
  const accountSave = createAccountSaveGuard({ prepared: true, isChange: true });
  if (!isSealedAccount()) return { sealed: { fields: { value }, ete_index: 0 }, accountSave };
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
