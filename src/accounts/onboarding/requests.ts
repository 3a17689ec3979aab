/** How the first steps reach the server: one request after the other, each confirmed before anything counts as chosen. */
import type { PostOf, ProcedureName } from "../../../shared/protocol/index.ts";
import { loadScriptBookmarkSettings } from "../../bookmarks/index.ts";
import { rememberFirstChoices } from "../../encryption/index.ts";
import { type CallAnswer, callProcedure, ProcedureError } from "../../server/requests/index.ts";
import { account, PRIVACY_CHOICES, type PrivacySelections } from "../../server/state/index.ts";

export type CurrencyTest = () => boolean;

/**
 * Posts a procedure of the open account, has the page follow its events, and answers what the server has confirmed: null when it has
 * refused, wasn't reached, or nobody wants to know any more.
 */
export async function postOnboardingRequest<Name extends ProcedureName>(
  proc: Name,
  fields: PostOf<Name>,
  isCurrent: CurrencyTest,
): Promise<CallAnswer<Name> | null> {
  if (!isCurrent()) return null;
  try {
    const answer = await callProcedure(proc, fields, { ofAccount: true, takesEvents: true });
    return isCurrent() ? answer : null;
  } catch (error) {
    if (!(error instanceof ProcedureError)) throw error;
    if (isCurrent()) console.warn("Onboarding request was not confirmed.", proc, error);
    return null;
  }
}

/**
 * Saves what people have chosen about their privacy, each setting once the one before has arrived. Answers whether all of them have:
 * the first that hasn't ends it.
 */
export async function applyPrivacySelections(selections: PrivacySelections, isCurrent: CurrencyTest): Promise<boolean> {
  if (PRIVACY_CHOICES.some((choice) => selections[choice] !== 0 && selections[choice] !== 1)) return false;
  for (const choice of PRIVACY_CHOICES) {
    const value = selections[choice];
    const answer = await postOnboardingRequest(choice, { value, sync: () => account.sync }, isCurrent);
    if (!answer) return false;
    // Its event has come with the answer, unless the page has to catch up first.
    account.settings.config[choice] = value;
  }
  rememberFirstChoices();
  await loadScriptBookmarkSettings(account);
  return isCurrent();
}
