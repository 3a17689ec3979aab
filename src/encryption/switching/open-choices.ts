/**
 * What an account without a key has unless somebody turns it off, and one with a key only if somebody wants it: site data and players.
 * The choices that are made for a key end with it. Without them, new bookmarks would stay without titles, icons and players.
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

const OPEN_CHOICES = ["proxy", "mediaEmbed"] as const;
type OpenChoice = (typeof OPEN_CHOICES)[number];

function isOn(name: OpenChoice): boolean {
  return String(settingValue(name) ?? 1) !== "0";
}

export function openChoices(): readonly OpenChoice[] {
  return OPEN_CHOICES.filter(isOn);
}

function turnedOff(): readonly OpenChoice[] {
  const names = String(settingValue("offForEncryption") ?? "").split(",");
  return OPEN_CHOICES.filter((name) => names.includes(name));
}

/** Remembers which of these were turned off for a key that is about to be chosen, and answers them. */
export function rememberTurnedOff(wereOn: readonly OpenChoice[]): readonly OpenChoice[] {
  const names = wereOn.filter((name) => !isOn(name));
  if (names.join() !== turnedOff().join()) void saveSetting("offForEncryption", names.join(), { tells: false });
  return names;
}

/** The key is there. A window that has started before it was may have turned them on again. */
export function keepTurnedOff(names: readonly OpenChoice[]): void {
  if (!isSealedAccount()) return;
  const areOn = names.filter(isOn);
  if (areOn.length) saveTogether(new Map(areOn.map((name) => [name, 0])));
  rememberTurnedOff(names);
}

/** The first choices of a new account are made: for the key that it begins with, or for good. */
export function rememberFirstChoices(): void {
  rememberTurnedOff(isSealedAccount() ? OPEN_CHOICES : []);
}

/** Turns them on again, unless the account has a key or is on its way. */
export function turnOnAgain(): void {
  const names = turnedOff();
  if (!names.length || isPublicPage() || isSealedAccount() || isEncryptionProcessing(account)) return;
  for (const name of names) if (!isOn(name)) void saveSetting(name, 1);
  void saveSetting("offForEncryption", "", { tells: false });
}

/** What somebody chooses while the account has a key stays. */
export function followOpenChoices(visit: AbortSignal): void {
  const keepChoice = ({ isSaved, isTogether, name }: AccountChanges["settings"], isOwn: boolean) => {
    const names = turnedOff();
    if (!isOwn || isSaved || isTogether || !isSealedAccount() || !names.some((each) => each === name)) return;
    void saveSetting("offForEncryption", names.filter((each) => each !== name).join(), { tells: false });
  };
  onAccountChange("settings", keepChoice, visit);
}
