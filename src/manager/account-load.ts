/**
 * Loads the account or public collection at the page's address and decides what to show: its lists, or something else
 * first, such as a question, another page or an error.
 */
import { type AnswerOf, isYes, type LoadAnswer } from "../../shared/protocol/index.ts";
import { forgetAccount } from "../accounts/logout/index.ts";
import { reportCaughtError } from "../core/error-reports/index.ts";
import { clientPlatformSlug } from "../core/preferences/index.ts";
import { forward, routeInPlace } from "../core/routing/index.ts";
import type { LanguageChoice } from "../core/texts/index.ts";
import { isAccountHash, rememberAccount } from "../server/last-account/index.ts";
import { callProcedure, ProcedureError } from "../server/requests/index.ts";
import {
  account,
  isEncryptionProcessing,
  isOn,
  missingKeys,
  startLongTask,
  unlock as unlockAccount,
  type WhichKey,
} from "../server/state/index.ts";
import { forgetModality, waitingModality } from "../server/waiting/index.ts";
import { switchAccount } from "./account-box.ts";
import { applyAccountLanguage, saveAccountLanguage } from "./account-language.ts";
import { applyLoadedLists, offerPendingActions, openLoadedAccount, showFirstList } from "./apply-loaded-lists.ts";
import { AccountReader, holdClicks } from "./early-look.ts";
import { isTimeToAsk, knowsApplication } from "./feedback-rule.ts";
import { endLoading, showLoadFailure, showLoading } from "./load-state.ts";
import { managerHooks } from "./manager-hooks.ts";
import { optional } from "./optional.ts";

type Reply = AnswerOf<"load">;
type EndTurn = ReturnType<typeof startLongTask>;

/** Why there is no answer */
type Failure = "unreachable" | "failed";

const NO_STEPS = "The first steps of the account could not be taken.";

/** Loads and shows the account. After an error, the page shows the reason and offers to try again. */
export async function loadAccountLists(visit: AbortSignal): Promise<void> {
  showLoading();
  const ended = new AbortController();
  try {
    await load(visit, ended.signal);
  } catch (error) {
    if (visit.aborted) return;
    reportCaughtError(error);
    console.error("The account could not be shown.", error);
    showLoadFailure("failed");
  } finally {
    ended.abort();
  }
}

async function load(visit: AbortSignal, ended: AbortSignal): Promise<void> {
  const modality = await waitingModality();
  visit.throwIfAborted();
  let earlyLook: Promise<EarlyLook | undefined> | undefined;
  const endTurn = startLongTask();
  const reply = await requestAccount(modality || clientPlatformSlug(), endTurn, (beginning) => {
    if (!mayLookEarly(beginning)) return;
    earlyLook = lookEarly(beginning, endTurn, visit, ended);
    // The error is handled when the whole answer has arrived.
    earlyLook.catch(() => {});
  });
  const early = await earlyLook;
  await endTurn();
  visit.throwIfAborted();
  if (typeof reply === "string") {
    showLoadFailure(reply);
    return;
  }
  if (!("stack" in reply)) {
    await handleRefusal(reply, visit);
    return;
  }
  account.hash = reply.hash;
  const language = early?.language ?? (await applyAccountLanguage(reply.settings));
  visit.throwIfAborted();
  if (modality) forgetModality();
  await open(reply, visit, early?.release);
  if (language.shouldPersistSettings && reply.layout !== "public") saveAccountLanguage(language.record.language);
}

async function requestAccount(
  modality: string,
  endTurn: EndTurn,
  look: (beginning: LoadAnswer) => void,
): Promise<Reply | Failure> {
  const reader = new AccountReader(look, endTurn);
  try {
    const fields = { from_extension: 1, modality } as const;
    const readText = (response: Response) => reader.read(response);
    return reader.complete(await callProcedure("load", fields, { ofAccount: true, readText }));
  } catch (error) {
    if (error instanceof ProcedureError) return error.status === 0 ? "unreachable" : "failed";
    throw error;
  }
}

/** Whether the account's lists can be shown without a question first */
function mayLookEarly(beginning: LoadAnswer): boolean {
  const { onboarding } = managerHooks;
  return (
    beginning.layout === "user" &&
    !isEncryptionProcessing(beginning) &&
    !onboarding?.isNeeded(beginning) &&
    !(isTimeToAsk(beginning) && onboarding?.isFeedbackDue(beginning.settings.onboard))
  );
}

interface EarlyLook {
  language: LanguageChoice;
  /** Makes the list usable. Returns whether the user has already opened something. */
  release(): boolean;
}

/** Shows the first list while the rest of the account is still loading, unless the account asks for its key. */
async function lookEarly(
  beginning: LoadAnswer,
  endTurn: EndTurn,
  visit: AbortSignal,
  ended: AbortSignal,
): Promise<EarlyLook | undefined> {
  account.hash = beginning.hash;
  if ((await missingKeys(beginning)).length) return undefined;
  visit.throwIfAborted();
  const language = await applyAccountLanguage(beginning.settings);
  // Reading the beginning has taken a whole step, and the next two steps take as long.
  await endTurn();
  visit.throwIfAborted();
  await openLoadedAccount(beginning, visit);
  await endTurn();
  visit.throwIfAborted();
  const release = holdClicks(AbortSignal.any([visit, ended]));
  await showFirstList(beginning.stack, undefined, visit);
  return { language, release };
}

/** Handles a refusal of the server, which may say what to do instead. */
async function handleRefusal(refusal: Exclude<Reply, LoadAnswer>, visit: AbortSignal): Promise<void> {
  const { confirm_email, email = "", forward_to, moved_to, not_found } = refusal;
  if (isYes(confirm_email)) {
    const { confirmEmail } = managerHooks;
    if (!confirmEmail) {
      showLoadFailure("failed");
      return;
    }
    if (await ask(visit, () => confirmEmail(email, account.url()))) await loadAccountLists(visit);
    else switchAccount();
  } else if (isYes(not_found)) {
    const hash = account.url().split("/").at(-1);
    // Otherwise every start would end here, and the account's keys would remain on the device.
    if (isAccountHash(hash)) await forgetAccount(hash);
    routeInPlace("/error/collection404");
  } else if (moved_to) forward(`/${moved_to}`);
  else if (forward_to) forward(forward_to);
  else {
    const { showPublicRefusal } = await import("./public-refusal.ts");
    visit.throwIfAborted();
    if (await showPublicRefusal(refusal, () => void loadAccountLists(visit), visit)) endLoading();
    else showLoadFailure("failed");
  }
}

/**
 * Shows an account that needs nothing else first. `release`: its first list is already visible. Each time the account
 * is opened, the user is asked or told at most one thing.
 */
async function open(answer: LoadAnswer, visit: AbortSignal, release?: () => boolean): Promise<void> {
  const { onboarding } = managerHooks;
  const isConverting = isEncryptionProcessing(answer);
  const isPublic = answer.layout === "public";
  const isFirstRun = !isPublic && onboarding?.isNeeded(answer) === true;
  const isAsked =
    !isPublic &&
    !isFirstRun &&
    !isConverting &&
    knowsApplication(answer) &&
    onboarding?.isFeedbackDue(answer.settings.onboard) === true;
  if (!isPublic) rememberAccount(answer.hash);
  if (isAsked) {
    await optional("Nobody could be asked for feedback.", () => ask(visit, () => onboarding!.askForFeedback(answer)));
    visit.throwIfAborted();
  }
  const missing = await missingKeys(answer);
  if (!(await unlock(answer, missing, visit))) return;
  if (missing.length && isConverting) {
    // Another device has changed the encryption while the user was looking for the key.
    await loadAccountLists(visit);
    return;
  }
  // An account can be used without the onboarding, which is then offered again at the next start.
  const steps = isFirstRun ? await optional(NO_STEPS, () => onboarding!.begin(answer)) : undefined;
  visit.throwIfAborted();
  if (steps) await ask(visit, () => steps.runBeforeBookmarks());
  await applyLoadedLists(answer, { isConverting, release }, visit);
  if (steps) await optional(NO_STEPS, () => steps.runAfterBookmarks());
  visit.throwIfAborted();
  if (isPublic) return;
  const isAdding = await offerPendingActions(answer, visit);
  const { new_features } = answer;
  const mayAsk = !(isFirstRun || isAsked || isAdding || isConverting);
  const { startThemes } = managerHooks;
  const hasChosen =
    startThemes &&
    isOn(account.featureFlags["themeSystem"]) &&
    (await optional("The account's theme could not be prepared.", () => startThemes(visit, { mayAsk })));
  visit.throwIfAborted();
  if (!new_features || !mayAsk || hasChosen) return;
  if (onboarding) await optional("What is new could not be told.", () => onboarding.showNewFeatures(new_features));
}

/** Asks for the keys of an encrypted account that this device lacks. Resolves with whether the account may be shown. */
async function unlock(answer: LoadAnswer, missing: readonly WhichKey[], visit: AbortSignal): Promise<boolean> {
  for (const which of missing) {
    visit.throwIfAborted();
    const result = await ask(visit, () => unlockAccount(answer, which));
    if (result.unlocked) continue;
    forward(result.route ?? "/accounts");
    return false;
  }
  return true;
}

/** Waits for the user's answer, without the loading animation. */
async function ask<Result>(visit: AbortSignal, question: () => Promise<Result>): Promise<Result> {
  endLoading();
  const result = await question();
  visit.throwIfAborted();
  return result;
}
