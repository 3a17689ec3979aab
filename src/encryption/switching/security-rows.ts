/** The lines for encryption on the Security page of the settings: the switch, storing the key, and changing it */
import { q } from "../../core/q/index.ts";
import { lang, relativeTime } from "../../core/texts/index.ts";
import { addButtonRow, addSwitchRow, fill, installXyselect, type SettingsRow } from "../../core/ui/index.ts";
import { account, isPublicPage, isSealedAccount, onAccountChange } from "../../server/state/index.ts";
import { hasRememberedKey, rememberedKeyDaysLeft } from "../keys/account-keys.ts";
import { askToForgetKey, askToRememberKey } from "./remember-key.ts";
import { displayEncryptionState } from "./shown-state.ts";
import { changeEncryptionKey, requestEncryptionToggle } from "./switch-encryption.ts";

/** Changing a key is recommended after 90 days, in seconds. */
const KEY_AGE = 90 * 86_400;

function daysLeftText(days: number): string {
  if (days === 1) return lang("[[1 day left =encdl1]]");
  return days ? fill(lang("[[{count} days left =encdls]]"), { count: days }) : "";
}

function keyAgeText(changed = 0): string {
  if (!changed) return "";
  return fill(lang("[[Last changed: {changed}. Recommended change: {recommended}. =g0e5ou]]"), {
    changed: relativeTime(changed),
    recommended: relativeTime(changed + KEY_AGE),
  });
}

function mount(holder: HTMLElement, signal: AbortSignal): void {
  installXyselect();
  const encryption = addSwitchRow(holder, "endToEndSlider", {
    name: "[[Encrypt everything =encrow]]",
    hint: "[[Only your key opens your bookmarks. If you lose it, you lose them. =encroh]]",
  });
  q(encryption).xyselect({ cols: 2, done: (place) => requestEncryptionToggle(place === 1, signal) });
  const remember = addSwitchRow(holder, "endToEndRememberSlider", {
    name: "[[Remember the key on this device =encrem]]",
  });
  q(remember).xyselect({ cols: 2, done: (place) => void (place === 1 ? askToRememberKey() : askToForgetKey()) });
  const rememberRow = remember.closest<HTMLElement>(".settingsRow")!;
  const daysLeft = rememberRow.querySelector(".settingsHint")!;
  const change = addButtonRow(
    holder,
    { name: "[[Encryption key =enckrw]]" },
    { label: "[[Change … =encchg]]", press: changeEncryptionKey },
  );
  change.hint.classList.add("e2ee-passphrase-age");

  // Set silently, because the user hasn't moved the switches.
  const set = (element: HTMLElement, isOn: boolean) => q(element).xyselect("value", isOn ? 1 : 0, true);
  const show = async () => {
    const isSealed = isSealedAccount();
    set(encryption, isSealed);
    rememberRow.hidden = !isSealed;
    change.row.hidden = !isSealed;
    change.hint.textContent = keyAgeText(account.key_changed);
    if (!isSealed) return;
    const days = await rememberedKeyDaysLeft();
    set(remember, days > 0 || (await hasRememberedKey()));
    daysLeft.textContent = daysLeftText(days);
  };
  displayEncryptionState(show, signal);
  holder.addEventListener("activated", show, { signal });
  // Don't await this, because saves wait for the listeners.
  onAccountChange("encryption", () => void show(), signal);
}

export const securityRows: readonly SettingsRow[] = [
  {
    page: "security",
    group: "encryption",
    place: 10,
    isShown: () => !isPublicPage() && account.featureFlags["featureFlagE2ee"] === true,
    mount,
  },
];
