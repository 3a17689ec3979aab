/**
 * Turning encryption on or off in the settings, or changing the key: asks all necessary questions in order. Until the
 * last one is answered, nothing changes, and the switch returns to its old position.
 */
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ask, askPassword, type Refusal } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, isSealedAccount, privacyHooks } from "../../server/state/index.ts";
import { changeEncryption, EncryptionUnchanged } from "../conversion/change-encryption.ts";
import { EncryptionKeyDialog } from "../dialogs/key-dialog.ts";
import { EncryptionUnlockDialog } from "../dialogs/unlock-dialog.ts";
import { encryptionHooks } from "../encryption-hooks.ts";
import { verifyEncryptionKey } from "../keys/key-check.ts";
import { askAccountPassword, wrongSecretMessage } from "./ask-account-password.ts";
import { showEncryptionState } from "./shown-state.ts";
import {
  enabledUnencryptedFeatures,
  enableFeaturesAgain,
  keepFeaturesDisabled,
  rememberDisabledFeatures,
} from "./unencrypted-features.ts";

/** Within this time, in milliseconds, the switch can be moved back without an effect. */
const TOGGLE_DELAY = 500;
/** With more folders than this, the dialog says that the conversion takes a while. */
const MANY_FOLDERS = 50;

let toggling: ReturnType<typeof setTimeout> | undefined;
let isUnderWay = false;

/**
 * Call this for each movement of the switch. Only the last one has an effect, unless the signal has been aborted by
 * then.
 */
export function requestEncryptionToggle(isOn: boolean, signal: AbortSignal): void {
  clearTimeout(toggling);
  toggling = setTimeout(() => {
    if (!signal.aborted && isOn !== isSealedAccount()) void whole(() => toggle(isOn));
  }, TOGGLE_DELAY);
}

/** Replaces the account's key, after asking for its password and the current key. */
export function changeEncryptionKey(): Promise<void> {
  return whole(async () => {
    const password = await askAccountPassword("[[Enter your account password to change your encryption key. =encpwc]]");
    if (password === undefined) return;
    await EncryptionUnlockDialog.open();
    EncryptionUnlockDialog.dont_show_remember_password();
    EncryptionUnlockDialog.set_custom_submit_button_text(lang("[[Continue =d6a302]]"));
    EncryptionUnlockDialog.show_cancel_button();
    const isProved = await new Promise<boolean>((resolve) => {
      EncryptionUnlockDialog.set_next_success_action(() => resolve(true));
      EncryptionUnlockDialog.set_next_failure_action(() => resolve(false));
    });
    if (isProved) await chooseKey(password);
  });
}

/** Runs only one change at a time. Afterwards, the settings show the actual state. */
async function whole(flow: () => Promise<unknown>): Promise<void> {
  if (isUnderWay) return;
  isUnderWay = true;
  try {
    await flow();
  } finally {
    isUnderWay = false;
    await showEncryptionState();
  }
}

async function toggle(isOn: boolean): Promise<void> {
  if (isOn && !(await account.mayTurnOnEncryption())) return;
  if (!(await confirm(isOn))) return;
  const password = await askAccountPassword(
    isOn
      ? "[[Enter your account password to choose an encryption key. =encpwn]]"
      : "[[Enter your account password to turn encryption off. =encpwo]]",
  );
  if (password === undefined) return;
  if (!isOn) {
    await turnOffEncryption(password);
    return;
  }
  const wereOn = enabledUnencryptedFeatures();
  const isConfirmed = await askAboutPrivacy();
  const turnedOff = rememberDisabledFeatures(wereOn);
  if (isConfirmed) await chooseKey(password);
  keepFeaturesDisabled(turnedOff);
  enableFeaturesAgain();
}

async function confirm(isOn: boolean): Promise<boolean> {
  const hasMany = Object.keys(account.stack).length > MANY_FOLDERS;
  const title = isOn ? "[[Encrypt your data with E2EE? =enctit]]" : "[[Decrypt your data with E2EE? =uuore2]]";
  const message = isOn
    ? "[[Your bookmarks will be encrypted on this device, with a key that only you know. If you lose the key, you lose your bookmarks. =encton]]"
    : "[[Your bookmarks will be permanently decrypted, and our server will be able to read them again. =enctof]]";
  const warning = isOn
    ? "[[Warning: You currently have bookmarks that need to be encrypted. This process may take a while if you have a lot of bookmarks. =gkwa25]]"
    : "[[You have many folders, so this will take a while. =enctwo]]";
  const text = [message, ...(hasMany ? [warning] : [])].map((part) => lang(part)).join(" ");
  const answer = await ask(lang(title), text, [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    { label: lang("[[Continue =d6a302]]"), value: true, primary: true },
  ]);
  return answer === true;
}

/**
 * Before the account gets a key, the user decides what others may still learn. Resolves with whether they want to
 * continue.
 */
async function askAboutPrivacy(): Promise<boolean> {
  const dialog = await privacyHooks.loadPrivacyDialog?.();
  if (!dialog) return true;
  await dialog.open({ e2eeEnabled: true });
  return (await dialog.waitForClose()).action === "forward";
}

/** Resolves when the account has another key or the user has canceled. */
async function chooseKey(password: string): Promise<void> {
  await EncryptionKeyDialog.open(password);
  await EncryptionKeyDialog.closed;
}

/** Turns encryption off after asking for the key again. If the server refuses, nothing changes. */
async function turnOffEncryption(password: string): Promise<void> {
  const canceled = new AbortController();
  const isDone = await askPassword({
    title: lang("[[Your encryption key =encuky]]"),
    text: lang("[[Enter your encryption key to permanently decrypt your bookmarks. =encofk]]"),
    label: lang("[[Decrypt Data =b506cd]]"),
    failure: "[[Encryption could not be turned off. Reload the account. =encofx]]",
    async send(key): Promise<Refusal | undefined> {
      if (!(await verifyEncryptionKey(key))) {
        return { item: "pass", failure: wrongSecretMessage("[[E2EE key =w38vgw]]") };
      }
      try {
        await changeEncryption({ request_id: crypto.randomUUID(), password, signal: canceled.signal });
        return undefined;
      } catch (error) {
        if (codeOf(error) === REQUEST_CANCELED) return undefined;
        if (error instanceof EncryptionUnchanged) {
          return canceled.signal.aborted ? undefined : { failure: error.message };
        }
        throw error;
      }
    },
  });
  if (isDone) return;
  canceled.abort(canceledRequestError());
  // Otherwise, open documents would stay read-only until the server responds.
  void encryptionHooks.unlockTextDocuments?.();
}
