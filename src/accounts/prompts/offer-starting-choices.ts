/** Loads the starting choices only for accounts that should see them. */
import { account, onAccountChange } from "../../server/state/index.ts";
import { wantsStartingChoices } from "./starting-rules.ts";

/** Starts when the lists are there, and ends with the visit. */
export function offerStartingChoices(visit: AbortSignal): void {
  let isLoaded = false;
  const load = async (isForced = false) => {
    if (isLoaded || !(isForced || wantsStartingChoices(account))) return;
    isLoaded = true;
    const { mountStartingChoices } = await import("./starting-choices.ts");
    if (!visit.aborted) mountStartingChoices(visit, isForced);
  };
  const follow = () => void load().catch((error) => console.error("The starting choices could not be loaded.", error));
  follow();
  // The account may become empty when the user deletes items.
  onAccountChange("items", follow, visit);
  account.resetOnboarding = () => load(true);
  visit.addEventListener("abort", () => {
    account.resetOnboarding = undefined;
  });
}
