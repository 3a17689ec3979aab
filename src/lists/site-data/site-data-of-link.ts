/** Gets the site data of a single link: asks the server to read its page, and fills in what the link lacks. */
import {
  ACCOUNT_WIDE_REASONS,
  isSoundPage,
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
  applyPreparedProxyIcons,
  applyProxySyncResult,
  applySuggestion,
  notePending,
  proxyFieldsToApply,
  showChanged,
  takeMissing,
  takeOver,
} from "./apply-site-data.ts";
import { backgroundProxyActivityGate } from "./list-activity.ts";
import { isBackgroundProxyCandidate } from "./site-data-candidates.ts";
import { askAboutLink, LinkRefused } from "./site-data-request.ts";

/** The account gets no site data for any of its links. */
export class SiteDataRefused extends Error {}

/** And won't before somebody turns it on again. */
export class SiteDataTurnedOff extends SiteDataRefused {}

/** The titles of new links, guessed from their addresses, while the server is still at their pages. */
const guessedTitles = new WeakMap<StackRecord, string>();

/** Before the server is asked again for the page of a new link, in milliseconds. */
const LEAST_WAIT = 1000;

type PageAnswer = Extract<AnswerOf<"process_web">, { success: "true" }>;

/** Resolves when nobody does anything. Rejects when the account has been left. */
type Idle = () => Promise<void>;

/**
 * Gets a link's site data, or has the link watched while the server is at its page. Nothing changes on the screen while
 * people are busy there. Rejects with a `LinkRefused` or a `SiteDataRefused` when there is none.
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
 * Has the server give a new link the title of its page, in place of the one that was guessed from its address, and whatever
 * else it lacks. Shown at once: the link's row may be waiting for it.
 */
export async function fillNewLink(record: StackRecord): Promise<void> {
  const guard = createReadGuard();
  const { description, nickname, stack_id, web_data_id = 0 } = record;
  // The work in the background leaves it alone: it would take the guessed title for the link's own.
  notePending(record, { stack_id, web_data_id, status: "waiting" });
  const noted = record._proxyPending;
  const forgetNote = () => {
    if (record._proxyPending === noted) delete record._proxyPending;
  };
  if (account.key_check) return fillSealedLink(record).finally(forgetNote);
  const { data, isCurrent } = await filledByServer(record, () => guard.isCurrent()).finally(forgetNote);
  if (!isCurrent()) return;
  if (data._proxy_pending) {
    guessedTitles.set(record, nickname);
    const { available_at_unix = 0 } = data._proxy_pending;
    // Whoever has just made the link looks at it: the next regular question would come late.
    const askAgain = () => guard.isCurrent() && account.proc.sync.pingUpdate?.({ force: true });
    setTimeout(askAgain, Math.max(LEAST_WAIT, available_at_unix * 1000 - Date.now()));
  }
  if (!data._proxy_applied) return;
  takeOver(record, {
    ...data._proxy_applied,
    // Somebody may have typed others since.
    ...(record.nickname !== nickname && { nickname: record.nickname }),
    ...(record.description !== description && { description: record.description }),
  });
  await showChanged(record);
}

/** The same on an encrypted account, where the page does it. */
async function fillSealedLink(record: StackRecord): Promise<void> {
  const { nickname } = record;
  const details = await prepareWebsiteDetails(record);
  if (!details || !isSoundPage(details)) return;
  const lacking = proxyFieldsToApply(record, details);
  // Unless somebody has typed another one since.
  const isGuessed = details.title !== "" && record.nickname === nickname;
  await saveWebsiteDetails(record, details, isGuessed ? ["title", ...lacking] : lacking);
  await showChanged(record);
}

/** Takes over what has become of a page that was followed. One that answers late names its link as well as others do. */
export async function takeFollowedPage(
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

/** In a public collection the server fills the link itself. */
async function fromCollection(record: StackRecord, isOpen: () => boolean): Promise<void> {
  const { answer, data, isCurrent } = await filledByServer(record, isOpen);
  if (!isCurrent()) return;
  if (data._proxy_applied) {
    const { stack_id, web_data_id = 0 } = record;
    await applyProxySyncResult(record, { stack_id, web_data_id, status: "complete", data }, isCurrent);
  } else if (!data._proxy_pending) throw new LinkRefused(`The page can't be read: ${data._proxy_error}.`);
  if (isTurnedOff(answer)) throw new SiteDataTurnedOff();
}

/** Has the server read a link's page and write what it finds into the link, or has the link watched until then. */
async function filledByServer(record: StackRecord, isOpen: () => boolean) {
  const { stack_id, value, web_data_id = 0 } = record;
  const isCurrent = () => isOpen() && record.value === value && record.web_data_id === web_data_id;
  const read = await readPage({ stack_id, web_data_id });
  // What the server has changed for us is no news from another window.
  await account.proc.sync.generalUpdate?.(read.answer);
  if (read.data._proxy_pending && isCurrent()) followPage(record, read.data._proxy_pending);
  return { ...read, isCurrent };
}

/** On an encrypted account the page seals what is found, and saves it. */
async function fromPrivateFetch(record: StackRecord, idle: Idle): Promise<void> {
  const details = await prepareWebsiteDetails(record);
  if (!details) {
    // Nobody keeps for the page that there was nothing: it would ask again whenever people rest.
    const { stack_id, web_data_id = 0 } = record;
    notePending(record, { stack_id, web_data_id, status: "failed" });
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
  if (!progress) throw new LinkRefused("The server knows nothing of the link.");
  const { reason = "", status } = progress;
  if (SITE_DATA_FAILED.includes(status)) {
    if (ACCOUNT_WIDE_REASONS.includes(reason)) throw new SiteDataRefused(reason);
    // It never gets better, and would be asked about whenever people rest.
    if (reason === "address_refused") notePending(record, progress);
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
    // There is nothing that the link lacks.
    const answer = await askAboutLink("process_web_parsed", { stack_id });
    record.parse_date = Math.floor(Date.now() / 1000);
    await account.proc.sync.generalUpdate?.(answer);
    return;
  }
  const answer = await applySuggestion(record, fields);
  await idle();
  takeMissing(record, answer.applied);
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
  if (!data) throw new LinkRefused("The server has read nothing.");
  return { answer, data };
}

function isTurnedOff({ proxy_disabled }: PageAnswer): boolean {
  return proxy_disabled === "true";
}

/** Notes how far the server is with a page. While it is there, the sync engine asks for it and brings the data. */
export function followPage(record: StackRecord, progress: SiteDataProgress): void {
  if (SITE_DATA_WAITING.includes(progress.status)) account.proc.sync.watchProxy?.(record, progress);
  notePending(record, progress);
}

/** Fills a new link as adding asks for it: at once where that disturbs nobody, otherwise while nobody is busy. */
export function loadSiteData(record: StackRecord, suggestOnly: boolean, onDone: () => void): void {
  // A title that was given stays.
  const isFilledNow = !suggestOnly && canUsePrivateProxy() && isBackgroundProxyCandidate(record);
  const filled = isFilledNow ? fillNewLink(record) : Promise.resolve();
  filled
    .catch((error: unknown) => console.warn(`No site data for the new item ${record.stack_id}.`, error))
    .finally(onDone);
}
