/**
 * The language. The page is translated immediately, then the desktop application and the account are notified. Texts
 * written by scripts stay in the old language, so the page is reloaded as soon as nothing would be lost.
 */
import { DEFAULT_LANGUAGE, type LanguageCode, normalizeLanguageCode } from "../../../../shared/language/index.ts";
import { reloadPage } from "../../../core/routing/index.ts";
import { currentLanguage, setLanguage } from "../../../core/texts/index.ts";
import { addSettingsRow, DropdownSelect, makeElement, type SettingsRow } from "../../../core/ui/index.ts";
import { setDesktopSettings } from "../../../desktop/index.ts";
import { mayLeave } from "../../../server/requests/index.ts";
import { followSetting, isPublicPage, saveSetting, sendSettings } from "../../../server/state/index.ts";

/** Each in its own language, so that users find theirs whatever the page's language is */
const LANGUAGES = [
  { value: "en", label: "English" },
  { value: "de", label: "Deutsch" },
  { value: "fr", label: "Français" },
  { value: "es", label: "Español" },
] as const satisfies { value: LanguageCode; label: string }[];

/** Resolves when the page has the new language, and the others have been notified or can't be reached. */
async function changeLanguage(value: string): Promise<void> {
  const language = normalizeLanguageCode(value) || DEFAULT_LANGUAGE;
  const modified = Date.now();
  const save = saveSetting("language", language, { stays: true });
  // If the texts can't be loaded, the page gets the language at its next start.
  await setLanguage({ language, modified }, { applyDom: true }).catch(reportError);
  await setDesktopSettings({ language, languageModified: modified }).catch((error: unknown) =>
    console.error("Could not sync desktop language setting.", error),
  );
  // Don't wait for a server that doesn't respond.
  const isSaved = await Promise.race([save, sendSettings()]);
  if (isSaved && (await mayLeave())) reloadPage();
}

export const languageRow: SettingsRow = {
  page: "config",
  group: "language",
  place: 10,
  isShown: () => !isPublicPage(),
  mount(holder, signal) {
    const loader = makeElement("span", "loader languageChanging hidden");
    const place = makeElement("div");
    place.id = "settingsLanguageDropdown";
    const { name } = addSettingsRow(holder, { name: "[[Language =ymz9ji]]" }, loader, place);
    let changes = 0;
    const dropdown = new DropdownSelect(place, {
      name: "language",
      label: name.textContent,
      options: LANGUAGES,
      async change(value) {
        const change = ++changes;
        loader.classList.remove("hidden");
        try {
          await changeLanguage(value);
        } finally {
          if (change === changes) loader.classList.add("hidden");
        }
      },
    });
    followSetting("language", (code) => dropdown.setValue(normalizeLanguageCode(code) || currentLanguage()), signal);
    signal.addEventListener("abort", () => dropdown.destroy(), { once: true });
  },
};
