/**
 * Data of the web page behind a link: fills the link's empty fields immediately, and asks the user about the others one
 * by one. A suggestion stays with its record until it is answered.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { saveWebsiteDetails } from "../../encryption/index.ts";
import {
  applyMissingFields,
  applySuggestion,
  askAboutLink,
  processIcon,
  proxyFieldsToApply,
  type SiteDataField,
} from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account, isSealedAccount } from "../../server/state/index.ts";
import { type DetailsView, showRecord, viewsOf } from "../view/index.ts";
import { eventLogOf } from "./notices-of-view.ts";
import { FIELDS, recordField, suggestedFields, suggestedValue } from "./suggested-fields.ts";

type Suggestion = NonNullable<StackRecord["_proxySuggestion"]>;

/** In code points */
const SHOWN_DESCRIPTION = 80;

const LABELS: Record<SiteDataField, string> = {
  title: "[[Page title =dtptit]]",
  icon: "[[Page icon =dtpico]]",
  description: "[[Page description =dtpdsc]]",
};

/** Suggestions that have already filled empty fields. Fields that the user clears afterwards stay empty. */
const filled = new WeakSet<Suggestion>();

const keyOf = (field: SiteDataField) => `proxy_${field}`;

/** Updates the notices of a view with the suggestions in its record. */
export function showProxySuggestion(view: DetailsView, record: StackRecord, flash = true): void {
  const log = eventLogOf(view);
  if (!log) return;
  const { _proxySuggestion: suggestion, web_data_id } = record;
  // The data was read for another address. Encrypted links lose their number when the icon of their page is saved.
  if (web_data_id && suggestion?.web_data_id && suggestion.web_data_id !== web_data_id) delete record._proxySuggestion;
  const current = record._proxySuggestion;
  const offered = current ? suggestedFields(record, current) : [];
  for (const field of FIELDS) {
    if (offered.includes(field)) offer(view, current!, field, flash);
    else log.remove(keyOf(field));
  }
  if (!current) return;
  const missing = filled.has(current) ? [] : proxyFieldsToApply(record, current);
  if (missing.length) {
    filled.add(current);
    void fillMissing(record, missing);
  } else if (!offered.length) delete record._proxySuggestion;
}

function offer(view: DetailsView, suggestion: Suggestion, field: SiteDataField, flash: boolean): void {
  const log = eventLogOf(view)!;
  const key = keyOf(field);
  const value = suggestedValue(suggestion, field);
  const text = field === "icon" ? "" : field === "description" ? shortened(value) : value;
  if (log.has(key)) log.setText(key, text);
  else {
    log.set(key, {
      text,
      flash,
      label: lang(LABELS[field]),
      entryClass: "proxySuggestion",
      ...(field === "icon" && { icon: "" }),
      actions: [
        { label: lang("[[Use =dtuse1]]"), className: "accept", onClick: () => acceptProxyField(view, field) },
        {
          label: lang("[[Dismiss =dtdism]]"),
          className: "iconDismiss",
          onClick: () => dismissProxyField(view.objMenuStack!, field),
        },
      ],
    });
  }
  const picture = field === "icon" ? log.entries.get(key)!.$icon : null;
  if (picture && picture.dataset["icon"] !== value) showSuggestedIcon(picture, value, suggestion, view);
}

function showSuggestedIcon(picture: HTMLImageElement, icon: string, suggestion: Suggestion, view: DetailsView): void {
  picture.dataset["icon"] = icon;
  // Data read by this page itself includes the icon.
  if (icon.startsWith("data:")) {
    picture.src = icon;
    return;
  }
  const withdraw = () => {
    suggestion._proxy_quality!.has_icon = false;
    if (view.objMenuStack?._proxySuggestion === suggestion) showProxySuggestion(view, view.objMenuStack);
  };
  processIcon(icon, picture, undefined, withdraw).catch(withdraw);
}

function shortened(text: string): string {
  const letters = [...text];
  return letters.length > SHOWN_DESCRIPTION ? `${letters.slice(0, SHOWN_DESCRIPTION).join("")}…` : text;
}

async function fillMissing(record: StackRecord, fields: readonly SiteDataField[]): Promise<void> {
  const guard = createReadGuard();
  try {
    if (isSealedAccount()) await saveWebsiteDetails(record, record._proxySuggestion!, fields);
    else {
      const answer = await applySuggestion(record, fields);
      guard.requireCurrent();
      applyMissingFields(record, answer.applied);
      await account.proc.sync.generalUpdate?.(answer);
    }
    guard.requireCurrent();
    showRecord(record);
  } catch (error) {
    // Only logged, because the user hasn't requested this, and the link is unchanged.
    if (codeOf(error) !== REQUEST_CANCELED) console.warn(`Site data of item ${record.stack_id} was not saved.`, error);
  }
}

/** Replaces the user's value of a field with that of the web page. The user's unsaved text is saved first. */
export async function acceptProxyField(view: DetailsView, field: SiteDataField): Promise<void> {
  const record = view.objMenuStack!;
  const suggestion = record._proxySuggestion;
  const name = recordField(field);
  const guard = createReadGuard();
  try {
    if (!suggestion) return;
    if (name !== "icon") {
      for (const open of viewsOf(record.stack_id)) await guard.waitView(open.flushField(name));
    }
    if (isSealedAccount()) await guard.waitView(saveWebsiteDetails(record, suggestion, [field]));
    else {
      const { stack_id } = record;
      const expected_web_data_id = suggestion.web_data_id;
      const question = askAboutLink("apply_proxy_suggestion", { stack_id, fields: field, expected_web_data_id });
      const answer = await guard.waitView(question);
      record[name] = answer.applied[name] ?? record[name];
      record.parse_date = answer.applied.parse_date ?? record.parse_date;
      await account.proc.sync.generalUpdate?.(answer);
      guard.requireCurrent();
    }
    if (name !== "icon") for (const open of viewsOf(record.stack_id)) open.applyValue(name, record[name]);
    suggestion._proxy_quality![`has_${field}`] = false;
    showRecord(record);
  } catch (error) {
    showFailure(error);
  }
}

export function showFailure(error: unknown): void {
  const text = lang("[[Website details could not be saved. Try again. =e2ep01]]");
  hard_message(text, { priority: "P0", category: "bookmark-save", error });
}

/** Keeps the link's own value. After the last answer, the server discards its data of the web page. */
export async function dismissProxyField(record: StackRecord, field: SiteDataField): Promise<void> {
  const suggestion = record._proxySuggestion;
  if (!suggestion?._proxy_quality) return;
  suggestion._proxy_quality[`has_${field}`] = false;
  const isLast = !suggestedFields(record, suggestion).length;
  if (isLast) delete record._proxySuggestion;
  for (const view of viewsOf(record.stack_id)) showProxySuggestion(view, record);
  if (!isLast || isSealedAccount()) return;
  const guard = createReadGuard();
  try {
    const answer = await askAboutLink("process_web_parsed", { stack_id: record.stack_id });
    guard.requireCurrent();
    record.parse_date = Math.floor(Date.now() / 1000);
    await account.proc.sync.generalUpdate?.(answer);
  } catch (error) {
    if (codeOf(error) !== REQUEST_CANCELED)
      console.warn("A suggestion could not be dismissed, and will appear again.", error);
  }
}

/** Discards the suggestions of a web page. */
export function clearProxySuggestion(record: StackRecord): void {
  delete record._proxySuggestion;
  for (const view of viewsOf(record.stack_id)) showProxySuggestion(view, record);
}
