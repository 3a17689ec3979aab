/** How encryption starts with a visit of the manager page */
import type { SettingsParts } from "../core/ui/index.ts";
import { isAccountHash } from "../server/last-account/index.ts";
import { requestServices } from "../server/requests/index.ts";
import { AppState, encryptUnsavedTexts, installCipher, onAccountChange } from "../server/state/index.ts";
import { conversionLock } from "./conversion/conversion-lock.ts";
import { loadConversionView } from "./conversion/load-view.ts";
import { encryptionHooks } from "./encryption-hooks.ts";
import { describeCapacityFailure } from "./items/capacity-report.ts";
import { accountCipher } from "./keys/account-cipher.ts";
import { preloadKeys } from "./keys/account-keys.ts";
import { onSecurityMarker } from "./keys/encryption-state.ts";
import { enableFeaturesAgain, followFeatureChoices } from "./switching/unencrypted-features.ts";

/** Sets the page's cipher before any account loads, and follows conversions. */
export function startEncryption(visit: AbortSignal): void {
  installCipher(accountCipher);
  const account = AppState.bookmarks.url!().split("/").at(-1);
  if (isAccountHash(account)) preloadKeys(account);
  encryptionHooks.askForKey = async (...question) => (await import("./dialogs/ask-for-key.ts")).askForKey(...question);
  requestServices().describeCapacityFailure = describeCapacityFailure;
  onAccountChange("encryption", ({ step }) => (step === "converting" ? showConversion(visit) : undefined), visit);
  onAccountChange("encryption", ({ step }) => void (step === "key-changed" && followUpEncryption()), visit);
  followFeatureChoices(visit);
  // Until the account's other windows know about the encryption, they may store unsaved texts in plain text.
  const encryptPlain = ({ newValue }: StorageEvent) =>
    void (newValue?.includes('"isSealed":false') && encryptUnsavedTexts());
  window.addEventListener("storage", encryptPlain, { signal: visit });
  // The account's other windows immediately ask the server for its new state.
  onSecurityMarker((hash) => hash === AppState.bookmarks.hash && AppState.bookmarks.proc?.sync.pingUpdate?.(), visit);
}

/** Completes a change of the account's key on this device, even if it was made elsewhere. */
export function followUpEncryption(): void {
  void encryptUnsavedTexts();
  enableFeaturesAgain();
}

/** The lines for encryption in the settings */
export async function encryptionSettings(): Promise<SettingsParts> {
  const { securityRows } = await import("./switching/security-rows.ts");
  return { rows: securityRows };
}

/** Resolves when the conversion has ended. */
async function showConversion(visit: AbortSignal): Promise<void> {
  if (AppState.bookmarks.conversion?.phase === "done") return;
  const view = await loadConversionView();
  if (visit.aborted) return;
  // This page has requested the change. Its answer will open the view.
  if (conversionLock.isHeld && !view.isOpen) return;
  await view.open();
  await view.closed;
}
