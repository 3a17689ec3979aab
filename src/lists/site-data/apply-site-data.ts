/** Adds what the server has read from web pages to their links, and updates the lists and panels that show them. */
import {
  isActualPage,
  locateStackItem,
  type SiteData,
  type SiteDataProgress,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import type { AnswerOf } from "../../../shared/protocol/index.ts";
import { account, isPublicPage, type SyncAnswer } from "../../server/state/index.ts";
import { refreshPanelsOf } from "../panels/panel-kinds.ts";
import { updateLists } from "../rows/row.ts";
import { backgroundProxyActivityGate } from "./list-activity.ts";
import { askAboutLink, LinkRefused } from "./site-data-request.ts";

export type SiteDataField = "title" | "icon" | "description";

/** Number of prepared icons that are applied per frame */
const ICONS_PER_FRAME = 20;

const NOT_APPLIED = "Proxy completion could not be applied.";

/** The fields that a link lacks and its web page provides; none for error pages */
export function proxyFieldsToApply(record: StackRecord, data?: SiteData): SiteDataField[] {
  if (!data || !isActualPage(data)) return [];
  const { has_description, has_icon, has_title } = data._proxy_quality!;
  const lacking = {
    title: has_title && (data.nickname || data.title) && !record.nickname,
    icon: has_icon && data.icon && !record.icon,
    description: has_description && data.description && !record.description,
  };
  return (["title", "icon", "description"] as const).filter((field) => lacking[field]);
}

/** Applies the server's progress with a link's web page, or its result. Rejects if that isn't possible. */
export async function applyProxySyncResult(
  record: StackRecord,
  result: SiteDataProgress & { data?: SiteData },
  isCurrent = () => true,
): Promise<void> {
  if (!isCurrent()) return;
  const { data, ...progress } = result;
  if (progress.status !== "complete") {
    setPendingProgress(record, progress);
    return;
  }
  if (!data || data._proxy_error) throw new Error("Incomplete proxy completion.");
  if (isPublicPage()) {
    if (!data._proxy_applied) throw new Error("Collection proxy completion was not applied by the server.");
    await backgroundProxyActivityGate.waitForIdle();
    if (!isCurrent()) return;
    applyFields(record, data._proxy_applied);
    delete record._proxySuggestion;
  } else {
    const fields = proxyFieldsToApply(record, data);
    if (fields.length) {
      const answer = await applySuggestion(record, fields).catch((cause: unknown) => {
        throw cause instanceof LinkRefused ? new Error(NOT_APPLIED, { cause }) : cause;
      });
      if (!isCurrent()) return;
      applyMissingFields(record, answer.applied);
      await account.proc.sync.generalUpdate?.(answer);
      if (fields.some((field) => !record[field === "title" ? "nickname" : field])) {
        throw new Error(NOT_APPLIED);
      }
    }
    record._proxySuggestion = { ...data, _missingIconOnly: true };
  }
  setPendingProgress(record, progress);
  await showChanged(record);
}

/** Notes the server's progress together with the address that it refers to. */
export function setPendingProgress(record: StackRecord, progress: SiteDataProgress): void {
  record._proxyPending = { ...progress, value: record.value, web_data_id: Number(record.web_data_id) };
}

/** Makes the server set fields of a link, provided that they are still empty and its address hasn't changed. */
export function applySuggestion(record: StackRecord, fields: readonly SiteDataField[]) {
  return askAboutLink("apply_proxy_suggestion", {
    stack_id: record.stack_id,
    fields: fields.join(),
    missing_only: "1",
    expected_web_data_id: record.web_data_id,
    expected_value: record.value,
  });
}

/** Applies fields that the server has changed to a link. The link keeps its own icon. */
export function applyFields(record: StackRecord, applied: Partial<StackRecord>): void {
  Object.assign(record, applied, record.icon && { icon: record.icon });
}

/** The same for fields that were empty when the page was requested, because the user may have typed a title since. */
export function applyMissingFields(record: StackRecord, applied: Partial<StackRecord>): void {
  const { description, nickname } = record;
  applyFields(record, { ...applied, ...(nickname && { nickname }), ...(description && { description }) });
}

/** Updates a changed link in the lists and in the open details. */
export async function showChanged(record: StackRecord): Promise<void> {
  await updateLists(record);
  await refreshPanelsOf(record);
}

/** Gives links the icons that the server has stored for them. Resolves with the number of changed links. */
export async function applyPreparedProxyIcons(
  answer: SyncAnswer & Pick<Extract<AnswerOf<"prepare_proxy_icons">, { success: "true" }>, "results">,
): Promise<number> {
  await account.proc.sync.generalUpdate?.(answer);
  let changed = 0;
  for (const [index, { icon, parse_date, stack_id, status }] of answer.results.entries()) {
    // Wait for the next frame; hidden pages have none.
    if (index && index % ICONS_PER_FRAME === 0) await new Promise((resolve) => setTimeout(resolve));
    const record = locateStackItem(account.stack, stack_id)?.item;
    if (!record || (status !== "complete" && status !== "no_valid_icon")) continue;
    if (parse_date) record.parse_date = parse_date;
    if (!icon || record.icon) continue;
    record.icon = icon;
    changed++;
    await updateLists(record);
  }
  return changed;
}
