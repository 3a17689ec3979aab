/**
 * Two features, site data and players, are on by default without a key and off by default with one. When encryption
 * ends, choices that were only made because of it are reverted. Otherwise new bookmarks would have no titles, icons and
 * players.
 */
import {
  type AccountChanges,
  account,
  isEncryptionProcessing,
  isPublicPage,
  isSealedAccount,
  onAccountChange,
  saveSetting,
  saveTogether,
  settingValue,
} from "../../server/state/index.ts";

const UNENCRYPTED_FEATURES = ["proxy", "mediaEmbed"] as const;
type UnencryptedFeature = (typeof UNENCRYPTED_FEATURES)[number];

function isOn(name: UnencryptedFeature): boolean {
  return String(settingValue(name) ?? 1) !== "0";
}

export function enabledUnencryptedFeatures(): readonly UnencryptedFeature[] {
  return UNENCRYPTED_FEATURES.filter(isOn);
}

function turnedOff(): readonly UnencryptedFeature[] {
  const names = String(settingValue("offForEncryption") ?? "").split(",");
  return UNENCRYPTED_FEATURES.filter((name) => names.includes(name));
}

/** Stores which of these features were turned off for a key that is about to be chosen, and returns them. */
export function rememberDisabledFeatures(wereOn: readonly UnencryptedFeature[]): readonly UnencryptedFeature[] {
  const names = wereOn.filter((name) => !isOn(name));
  if (names.join() !== turnedOff().join())
    void saveSetting("offForEncryption", names.join(), { reportsFailure: false });
  return names;
}

/**
 * Call this when the account has its key. A window that was opened before that may have turned the features on again.
 */
export function keepFeaturesDisabled(names: readonly UnencryptedFeature[]): void {
  if (!isSealedAccount()) return;
  const areOn = names.filter(isOn);
  if (areOn.length) saveTogether(new Map(areOn.map((name) => [name, 0])));
  rememberDisabledFeatures(names);
}

/** Remembers the choices of a new account's onboarding, either only for its initial encryption or permanently. */
export function rememberOnboardingChoices(): void {
  rememberDisabledFeatures(isSealedAccount() ? UNENCRYPTED_FEATURES : []);
}

/** Turns the features on again, unless the account has a key or is being converted. */
export function enableFeaturesAgain(): void {
  const names = turnedOff();
  if (!names.length || isPublicPage() || isSealedAccount() || isEncryptionProcessing(account)) return;
  for (const name of names) if (!isOn(name)) void saveSetting(name, 1);
  void saveSetting("offForEncryption", "", { reportsFailure: false });
}

/** Choices made while the account has a key are permanent. */
export function followFeatureChoices(visit: AbortSignal): void {
  const keepChoice = ({ isSaved, isTogether, name }: AccountChanges["settings"], isOwn: boolean) => {
    const names = turnedOff();
    if (!isOwn || isSaved || isTogether || !isSealedAccount() || !names.some((each) => each === name)) return;
    void saveSetting("offForEncryption", names.filter((each) => each !== name).join(), { reportsFailure: false });
  };
  onAccountChange("settings", keepChoice, visit);
}
