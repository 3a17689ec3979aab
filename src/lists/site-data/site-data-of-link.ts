/** Gets the site data for a single link: asks the server to read its web page, and fills in what is missing. */
import {
  ACCOUNT_WIDE_REASONS,
  isActualPage,
  SITE_DATA_FAILED,
  SITE_DATA_WAITING,
  type SiteData,
  type SiteDataProgress,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import type { AnswerOf } from "../../../shared/protocol/index.ts";
import { prepareWebsiteDetails, saveWebsiteDetails } from "../../encryption/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account, canUsePrivateProxy, isPublicPage } from "../../server/state/index.ts";
import { updateLists } from "../rows/row.ts";
import {
  applyFields,
  applyMissingFields,
  applyPreparedProxyIcons,
  applyProxySyncResult,
  applySuggestion,
  proxyFieldsToApply,
  setPendingProgress,
  showChanged,
} from "./apply-site-data.ts";
import { backgroundProxyActivityGate } from "./list-activity.ts";
import { isBackgroundProxyCandidate } from "./site-data-candidates.ts";
import { askAboutLink, LinkRefused } from "./site-data-request.ts";

/** The account doesn't get site data for any of its links. */
export class SiteDataRefused extends Error {}

/** The user has switched this off, so trying again is useless. */
export class SiteDataTurnedOff extends SiteDataRefused {}

/** The titles of new links that were guessed from their addresses, while the server is still reading their pages */
const guessedTitles = new WeakMap<StackRecord, string>();

/** The minimum time before asking the server again for the page of a new link, in milliseconds */
const MIN_WAIT = 1000;

type PageAnswer = Extract<AnswerOf<"process_web">, { success: "true" }>;

/** Resolves when the user is inactive. Rejects if the account was closed. */
type Idle = () => Promise<void>;

/**
 * Loads the data of a link's web page, or watches the link while the server reads the page. Nothing changes on the
 * screen while the user is active. Rejects with a `LinkRefused` or a `SiteDataRefused` if there are none.
 */
export async function processRecordInBackground(record: StackRecord): Promise<void> {
  const guard = createReadGuard();
  const idle = async () => {
    await backgroundProxyActivityGate.waitForIdle();
    guard.requireCurrent();
  };
  if (isPublicPage()) await fromCollection(record, () => guard.isCurrent());
  else if (account.key_check) await fromPrivateFetch(record, idle);
  else await fromAccount(record, idle);
}

/**
 * Makes the server replace the guessed title of a new link by that of its web page, and complete its other fields. The
 * result is shown immediately, because the link's row may be waiting for it. `turn` resolves when this may begin.
 */
async function fillNewLink(record: StackRecord, turn?: Promise<void>): Promise<void> {
  const guard = createReadGuard();
  const { description, nickname, stack_id, web_data_id = 0 } = record;
  // This makes the background work skip the link. It would otherwise regard the guessed title as the user's own.
  setPendingProgress(record, { stack_id, web_data_id, status: "waiting" });
  const noted = record._proxyPending;
  const forgetNote = () => {
    if (record._proxyPending === noted) delete record._proxyPending;
  };
  await turn;
  if (!guard.isCurrent()) return;
  if (account.key_check) return fillSealedLink(record).finally(forgetNote);
  const { data, isCurrent } = await filledByServer(record, () => guard.isCurrent()).finally(forgetNote);
  if (!isCurrent()) return;
  if (data._proxy_pending) {
    guessedTitles.set(record, nickname);
    const { available_at_unix = 0 } = data._proxy_pending;
    // The user is probably looking at the new link, so don't wait for the next regular ping.
    const requestChanges = () => guard.isCurrent() && account.proc.sync.pingUpdate?.({ force: true });
    setTimeout(requestChanges, Math.max(MIN_WAIT, available_at_unix * 1000 - Date.now()));
  }
  if (!data._proxy_applied) return;
  applyFields(record, {
    ...data._proxy_applied,
    // The user may have typed other texts since.
    ...(record.nickname !== nickname && { nickname: record.nickname }),
    ...(record.description !== description && { description: record.description }),
  });
  await showChanged(record);
}

/** Does the same on an encrypted account, where the page has to encrypt the data. */
async function fillSealedLink(record: StackRecord): Promise<void> {
  const { nickname } = record;
  const details = await prepareWebsiteDetails(record);
  if (!details || !isActualPage(details)) return;
  const lacking = proxyFieldsToApply(record, details);
  // Unless the user has typed another title since
  const isGuessed = details.title !== "" && record.nickname === nickname;
  await saveWebsiteDetails(record, details, isGuessed ? ["title", ...lacking] : lacking);
  await showChanged(record);
}

/** Applies the result for a watched page. Even late results name their link. */
export async function applyFollowedPage(
  record: StackRecord,
  result: SiteDataProgress & { data?: SiteData },
  isCurrent: () => boolean,
): Promise<void> {
  const isGuessed = guessedTitles.get(record) === record.nickname;
  if (isGuessed && result.status === "complete" && isCurrent()) {
    guessedTitles.delete(record);
    await fillNewLink(record);
    if (!isCurrent()) return;
  }
  await applyProxySyncResult(record, result, isCurrent);
}

/** In a public collection, the server itself fills in the link. */
async function fromCollection(record: StackRecord, isOpen: () => boolean): Promise<void> {
  const { answer, data, isCurrent } = await filledByServer(record, isOpen);
  if (!isCurrent()) return;
  if (data._proxy_applied) {
    const { stack_id, web_data_id = 0 } = record;
    await applyProxySyncResult(record, { stack_id, web_data_id, status: "complete", data }, isCurrent);
  } else if (!data._proxy_pending) throw new LinkRefused(`The page can't be read: ${data._proxy_error}.`);
  if (isTurnedOff(answer)) throw new SiteDataTurnedOff();
}

/** Makes the server read the web page and update the link, or watches the link until then. */
async function filledByServer(record: StackRecord, isOpen: () => boolean) {
  const { stack_id, value, web_data_id = 0 } = record;
  const isCurrent = () => isOpen() && record.value === value && record.web_data_id === web_data_id;
  const read = await readPage({ stack_id, web_data_id });
  // These changes were made for this window, and aren't news.
  await account.proc.sync.generalUpdate?.(read.answer);
  if (read.data._proxy_pending && isCurrent()) followPage(record, read.data._proxy_pending);
  return { ...read, isCurrent };
}

/** On an encrypted account, the page encrypts the data and saves it. */
async function fromPrivateFetch(record: StackRecord, idle: Idle): Promise<void> {
  const details = await prepareWebsiteDetails(record);
  if (!details) {
    // Remember that there was nothing, or the page would be requested again during every pause.
    const { stack_id, web_data_id = 0 } = record;
    setPendingProgress(record, { stack_id, web_data_id, status: "failed" });
    throw new LinkRefused("There are no website details.");
  }
  await idle();
  await saveWebsiteDetails(record, details, proxyFieldsToApply(record, details));
  await idle();
  await updateLists(record);
}

async function fromAccount(record: StackRecord, idle: Idle): Promise<void> {
  const { parent_id, stack_id, web_data_id } = record;
  const prepared = await askAboutLink("prepare_proxy_icons", {
    source: "background",
    stack_ids: JSON.stringify([stack_id]),
  });
  const [progress] = prepared.results;
  if (!progress) throw new LinkRefused("The server doesn't know the link.");
  const { reason = "", status } = progress;
  if (SITE_DATA_FAILED.includes(status)) {
    if (ACCOUNT_WIDE_REASONS.includes(reason)) throw new SiteDataRefused(reason);
    // This will never succeed, and would be repeated during every pause.
    if (reason === "address_refused") setPendingProgress(record, progress);
    throw new LinkRefused(reason);
  }
  if (SITE_DATA_WAITING.includes(status)) {
    followPage(record, progress);
    return;
  }
  await idle();
  await applyPreparedProxyIcons(prepared);

  const { answer: read, data } = await readPage({ stack_id, parent_id, web_data_id }, { no_apply: "1" });
  if (isTurnedOff(read)) throw new SiteDataTurnedOff();
  if (data._proxy_pending) {
    followPage(record, data._proxy_pending);
    return;
  }
  if (data._proxy_error) throw new LinkRefused(`The page can't be read: ${data._proxy_error}.`);
  await idle();
  const fields = proxyFieldsToApply(record, data);
  if (!fields.length) {
    // The link isn't missing anything.
    const answer = await askAboutLink("process_web_parsed", { stack_id });
    record.parse_date = Math.floor(Date.now() / 1000);
    await account.proc.sync.generalUpdate?.(answer);
    return;
  }
  const answer = await applySuggestion(record, fields);
  await idle();
  applyMissingFields(record, answer.applied);
  await showChanged(record);
  await account.proc.sync.generalUpdate?.(answer);
}

async function readPage(
  link: object,
  options: { no_apply?: "1" } = {},
): Promise<{ answer: PageAnswer; data: SiteData }> {
  const buffer = JSON.stringify([link]);
  const answer = await askAboutLink("process_web", { ...options, proxy_source: "background", buffer });
  const [data] = answer.stacks;
  if (!data) throw new LinkRefused("The server hasn't read any web page.");
  return { answer, data };
}

function isTurnedOff({ proxy_disabled }: PageAnswer): boolean {
  return proxy_disabled === "true";
}

/**
 * Notes the server's progress with a web page. While the server is reading it, the sync engine watches it and delivers
 * the data.
 */
export function followPage(record: StackRecord, progress: SiteDataProgress): void {
  if (SITE_DATA_WAITING.includes(progress.status)) account.proc.sync.watchProxy?.(record, progress);
  setPendingProgress(record, progress);
}

/**
 * Resolve when the next new links may be filled. The server reads only two pages of an account at the same time. Further
 * requests would wait there, and occupy the few connections that the browser also needs for saving.
 */
const turns = [Promise.resolve(), Promise.resolve()];

/** Loads the data of a new link: immediately if that disturbs nobody, otherwise when the user is inactive. */
export function loadSiteData(record: StackRecord, suggestOnly: boolean, onDone: () => void): void {
  // Keep a title that the user has chosen.
  const isFilledNow = !suggestOnly && canUsePrivateProxy() && isBackgroundProxyCandidate(record);
  if (!isFilledNow) {
    onDone();
    return;
  }
  const filled = fillNewLink(record, turns.shift())
    .catch((error: unknown) => console.warn(`No site data for the new item ${record.stack_id}.`, error))
    .finally(onDone);
  turns.push(filled);
}
