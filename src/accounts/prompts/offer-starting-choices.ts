/** Has the ways to start loaded for accounts that are offered some. All others only pay for the question. */
import { account, onAccountChange } from "../../server/state/index.ts";
import { wantsStartingChoices } from "./starting-rules.ts";

/** Begins when the lists are there, and ends with the visit. */
export function offerStartingChoices(visit: AbortSignal): void {
  let isLoaded = false;
  const load = async (isForced = false) => {
    if (isLoaded || !(isForced || wantsStartingChoices(account))) return;
    isLoaded = true;
    const { mountStartingChoices } = await import("./starting-choices.ts");
    if (!visit.aborted) mountStartingChoices(visit, isForced);
  };
  const follow = () => void load().catch((error) => console.error("The ways to start could not be loaded.", error));
  follow();
  // Somebody may delete all that they have.
  onAccountChange("items", follow, visit);
  account.resetOnboarding = () => load(true);
  visit.addEventListener("abort", () => {
    account.resetOnboarding = undefined;
  });
}
