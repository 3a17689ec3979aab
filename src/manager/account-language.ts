/** Shows the page in the language that was chosen last: in the account, on this device or on the website. */
import type { AccountSettings } from "../../shared/protocol/index.ts";
import { chooseLanguageRecord, type LanguageChoice, languageReady, setLanguage } from "../core/texts/index.ts";
import { setDesktopSettings } from "../desktop/index.ts";
import { saveSetting } from "../server/state/index.ts";

const KEEP_NOTHING = { writeLocal: false, writeCookie: false, applyDom: true };

/** Translates the markup of the page into the language of this device. */
export async function showDeviceLanguage(): Promise<void> {
  await setLanguage(await languageReady(), KEEP_NOTHING);
}

/**
 * Uses the account's language, or a newer choice that the account doesn't know yet. If the language can't be loaded,
 * the page continues in English.
 */
export async function applyAccountLanguage(settings: AccountSettings): Promise<LanguageChoice> {
  const choice = chooseLanguageRecord(settings);
  const { language, modified } = choice.record;
  try {
    await setLanguage(choice.record, { applyDom: true });
  } catch (error) {
    reportError(error);
    await setLanguage(undefined, KEEP_NOTHING);
  }
  settings.config = { ...settings.config, language };
  settings._modified = { ...settings._modified, config: { ...settings._modified?.["config"], language: modified } };
  setDesktopSettings({ language, languageModified: modified }).catch((error: unknown) =>
    console.error("The desktop application could not be told the language.", error),
  );
  return choice;
}

/** Saves a choice in the account that was made elsewhere. The device keeps it in any case. */
export function saveAccountLanguage(language: string): void {
  void saveSetting("language", language, { stays: true, reportsFailure: false });
}
