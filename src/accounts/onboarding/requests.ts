/** The requests of the onboarding: one after the other, each of them confirmed before a choice counts */
import type { PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { loadScriptBookmarkSettings } from "../../bookmarks/index.ts";
import { rememberOnboardingChoices } from "../../encryption/index.ts";
import { type CallAnswer, callProcedure, ProcedureError } from "../../server/requests/index.ts";
import { account, PRIVACY_CHOICES, type PrivacySelections } from "../../server/state/index.ts";

export type CurrencyTest = () => boolean;

/**
 * Calls a procedure of the open account and applies its events. Resolves with the answer; null if the server has
 * refused or can't be reached, or if the result is no longer needed.
 */
export async function postOnboardingRequest<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  isCurrent: CurrencyTest,
): Promise<CallAnswer<Name> | null> {
  if (!isCurrent()) return null;
  try {
    const answer = await callProcedure(proc, fields, { ofAccount: true, appliesEvents: true });
    return isCurrent() ? answer : null;
  } catch (error) {
    if (!(error instanceof ProcedureError)) throw error;
    if (isCurrent()) console.warn("Onboarding request was not confirmed.", proc, error);
    return null;
  }
}

/**
 * Saves the user's choices about privacy one after the other. Stops at the first one that fails. Returns whether all of
 * them were saved.
 */
export async function applyPrivacySelections(selections: PrivacySelections, isCurrent: CurrencyTest): Promise<boolean> {
  if (PRIVACY_CHOICES.some((choice) => selections[choice] !== 0 && selections[choice] !== 1)) return false;
  for (const choice of PRIVACY_CHOICES) {
    const value = selections[choice];
    const answer = await postOnboardingRequest(choice, { value, sync: () => account.sync }, isCurrent);
    if (!answer) return false;
    // The answer contained the event for this, unless the page has to catch up first.
    account.settings.config[choice] = value;
  }
  rememberOnboardingChoices();
  await loadScriptBookmarkSettings(account);
  return isCurrent();
}
