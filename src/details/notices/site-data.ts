/**
 * Makes the server read the web page behind a link, when its details open or when the user requests it after a change
 * of address.
 */
import {
  isActualPage,
  isPublicItem,
  LINK,
  SITE_DATA_WAITING,
  type SiteDataProgress,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { prepareWebsiteDetails, saveWebsiteDetails } from "../../encryption/index.ts";
import { askAboutLink, followPage } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import {
  canServerReadPages,
  canUsePrivateProxy,
  isAppFolderLink,
  isPublicPage,
  isSealedAccount,
} from "../../server/state/index.ts";
import { type DetailsPart, type DetailsView, showRecord, viewsOf } from "../view/index.ts";
import { eventLogOf } from "./notices-of-view.ts";
import { clearProxySuggestion, showFailure, showProxySuggestion } from "./suggestions.ts";

const URL_CHANGED = "url_changed";

/** The minimum delays between requests for an icon, in milliseconds */
const RETRY_DELAYS = [500, 1000, 2000, 4000, 8000, 15_000, 30_000, 60_000];
/** The longest delay that timers support */
const MAX_DELAY = 2_147_483_647;

/** Whether the server can read the web page and store its data itself */
function isOwn({ ete_index, web_data_id = 0 }: StackRecord): boolean {
  return !isPublicPage() && !isSealedAccount() && !ete_index && web_data_id > 0;
}

function canHaveSiteData(record: StackRecord): boolean {
  const isReadable =
    record.is_url === LINK && /^(?:https?:)?\/\//i.test(record.value) && !isAppFolderLink(record.value);
  return isReadable && !record.objWebFeed && !isPublicItem(record) && canUsePrivateProxy();
}

/** Whether an opened link lacks data that its web page may have */
function wantsSiteData(record: StackRecord): boolean {
  const { _proxyPending: pending, _proxySuggestion, icon, parse_date, value, web_data_id } = record;
  const own = isOwn(record);
  const willRetry = own || isSealedAccount();
  if (!canHaveSiteData(record)) return false;
  if (own && !icon) return true;
  const isPending = pending?.value === value && pending.web_data_id === Number(web_data_id);
  return !parse_date && !_proxySuggestion && (!isPending || (willRetry && !SITE_DATA_WAITING.includes(pending.status)));
}

/**
 * Asks the server to read a link's web page, and stores its suggestions in the record. With a selection, an icon is
 * added to a link without one. Resolves with the server's progress if it isn't finished.
 */
async function readPage(
  record: StackRecord,
  isWanted: () => boolean,
  selection?: "open" | "retry",
): Promise<SiteDataProgress | undefined> {
  const { parent_id, stack_id, value, web_data_id } = record;
  const guard = createReadGuard();
  const buffer = JSON.stringify([{ stack_id, parent_id, web_data_id }]);
  const answer = await askAboutLink("process_web", { buffer, no_apply: "1", ...(selection && { selection }) });
  guard.requireCurrent();
  const [data] = answer.stacks;
  const isCurrent = isWanted() && record.value === value && record.web_data_id === web_data_id;
  if (!data || !isCurrent) return undefined;
  if (data._selected_icon && !record.icon) {
    record.icon = data._selected_icon;
    showRecord(record);
  }
  if (data._proxy_pending) {
    followPage(record, data._proxy_pending);
    return data._proxy_pending;
  }
  if (data._proxy_error) return { stack_id, web_data_id: data.web_data_id, status: "failed" };
  if (data._selected_complete || !isActualPage(data)) return undefined;
  record._proxySuggestion = { ...data, _missingIconOnly: selection !== undefined };
  showRecord(record);
  return undefined;
}

/**
 * For an encrypted account, the server reads the web page without storing anything, and this page encrypts the data.
 */
async function loadPrivateSiteData(record: StackRecord): Promise<void> {
  const guard = createReadGuard();
  // The lists may save the icon while the page is being read.
  const _missingIconOnly = !record.icon;
  try {
    const details = await guard.waitView(prepareWebsiteDetails(record));
    if (!details) return;
    await guard.waitView(saveWebsiteDetails(record, details, []));
    // The object must stay the same, because saving more of its data later depends on that.
    record._proxySuggestion = Object.assign(details, { _missingIconOnly });
    for (const view of viewsOf(record.stack_id)) showProxySuggestion(view, record);
  } catch (error) {
    showFailure(error);
  }
}

/**
 * Makes the server read a link's web page again for its new address, and waits for the result until the signal is
 * aborted. Rejects if the server can't be reached, or if the user is waiting and the web page can't be read.
 */
export async function refreshSiteDataSuggestions(record: StackRecord, signal?: AbortSignal): Promise<void> {
  if (!canHaveSiteData(record) || !record.web_data_id) return;
  if (isSealedAccount()) await loadPrivateSiteData(record);
  else {
    const read = async () => {
      const progress = await readPage(record, () => !signal?.aborted);
      // If a site doesn't respond, the server tries again itself, but only after minutes.
      if (signal && progress && progress.status !== "waiting")
        throw new Error(`The server's status is "${progress.status}".`);
      return progress;
    };
    const progress = await read();
    if (signal) await readAgain(progress, signal, read);
  }
  // The address may have changed in the meantime. The user is then asked about the new one.
  if (signal?.aborted) return;
  for (const view of viewsOf(record.stack_id)) eventLogOf(view)?.remove(URL_CHANGED);
}

/**
 * Repeats the request while the server is still reading the web page, at increasing intervals. An answer without
 * progress is the last one.
 */
async function readAgain(
  progress: SiteDataProgress | undefined,
  signal: AbortSignal,
  read: () => Promise<SiteDataProgress | undefined>,
): Promise<void> {
  let latest = progress;
  for (const delay of RETRY_DELAYS) {
    if (!latest || !SITE_DATA_WAITING.includes(latest.status) || signal.aborted) return;
    const { available_at_unix = 0 } = latest;
    await pause(Math.min(Math.max(delay, available_at_unix * 1000 - Date.now()), MAX_DELAY), signal);
    if (signal.aborted || !canServerReadPages()) return;
    latest = await read();
  }
}

/** Reads the web page of an opened link, and repeats that until there is an icon or the details close. */
async function loadSiteData(view: DetailsView, record: StackRecord): Promise<void> {
  const isShown = view.createCurrentTest();
  const own = isOwn(record);
  let progress: SiteDataProgress | undefined;
  // The server completes its own links in the background. Showing that would move all other rows.
  if (!own) view.showReading(true);
  try {
    if (isSealedAccount()) await loadPrivateSiteData(record);
    else progress = await readPage(record, own ? isShown : () => true, own ? "open" : undefined);
  } finally {
    if (isShown()) view.showReading(false);
  }
  if (!own || record.icon) return;
  await readAgain(progress, view.signal, async () => {
    if (!isShown() || record.icon) return undefined;
    const next = await readPage(record, isShown, "retry");
    return record.icon ? undefined : next;
  });
}

/** Resolves after this time, or immediately when the signal is aborted. */
function pause(time: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener("abort", end);
      resolve();
    };
    const timer = setTimeout(end, time);
    signal.addEventListener("abort", end);
  });
}

/** Cancels reading a new address when it changes again. */
const reading = new WeakMap<DetailsView, AbortController>();

/** The address of the link has changed: discards the data of the old web page, and asks about the new one. */
function handleUrlChanged(view: DetailsView, record: StackRecord): void {
  const log = eventLogOf(view);
  if (!log) return;
  clearProxySuggestion(record);
  if (!record.web_data_id || !canServerReadPages()) return;
  reading.get(view)?.abort();
  const fetchPage = async () => {
    try {
      await view.flushField("value");
      // Registered only now, because saving an address in this step cancels earlier reads.
      const ended = new AbortController();
      reading.set(view, ended);
      await refreshSiteDataSuggestions(record, AbortSignal.any([ended.signal, view.signal]));
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      console.warn("The web page at a new address could not be read.", error);
      showHardMessage(lang("[[The page could not be read. Please try again. =dtpgun]]"));
    }
  };
  log.set(URL_CHANGED, {
    label: lang("[[URL changed =x4m169]]"),
    text: lang("[[Use the title, icon and description of the new page? =dturlc]]"),
    entryClass: "proxySuggestion",
    actions: [
      { label: lang("[[Fetch =6dxa6g]]"), className: "accept", onClick: fetchPage },
      { label: lang("[[Dismiss =dtdism]]"), className: "iconDismiss", onClick: () => log.remove(URL_CHANGED) },
    ],
  });
}

/** Reads the web pages of open links that lack data. Call this when the account has just allowed it. */
export function readOpenLinks(): void {
  for (const view of viewsOf()) siteData.begin!(view, view.objMenuStack!);
}

export const siteData: DetailsPart = {
  begin(view, record) {
    if (!view.isEditable || !wantsSiteData(record)) return;
    loadSiteData(view, record).catch((error: unknown) => {
      if (codeOf(error) !== REQUEST_CANCELED) console.warn(`No site data for item ${record.stack_id}.`, error);
    });
  },
  build: (view, record) => showProxySuggestion(view, record, false),
  refresh: (view, record) => showProxySuggestion(view, record),
  handleUrlChanged,
};
