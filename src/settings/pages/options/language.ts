/**
 * The language: the page is translated at once, then the desktop application and the account learn of it. Texts that scripts
 * have written stay in the old one, so the page loads anew as soon as nothing gets lost with it.
 */
import { DEFAULT_LANGUAGE, type LanguageCode, normalizeLanguageCode } from "../../../../shared/language/index.ts";
import { reloadPage } from "../../../core/routing/index.ts";
import { currentLanguage, setLanguage } from "../../../core/texts/index.ts";
import { addSettingsRow, DropdownSelect, makeElement, type SettingsRow } from "../../../core/ui/index.ts";
import { setDesktopSettings } from "../../../desktop/index.ts";
import { mayLeave } from "../../../server/requests/index.ts";
import { followSetting, isPublicPage, saveSetting, sendSettings } from "../../../server/state/index.ts";

/** Each in its own words, so that people find theirs whatever the page speaks. */
const LANGUAGES = [
  { value: "en", label: "English" },
  { value: "de", label: "Deutsch" },
  { value: "fr", label: "Français" },
  { value: "es", label: "Español" },
] as const satisfies { value: LanguageCode; label: string }[];

/** Resolves when the page has the language, and everybody else knows of it or never will. */
async function changeLanguage(value: string): Promise<void> {
  const language = normalizeLanguageCode(value) || DEFAULT_LANGUAGE;
  const modified = Date.now();
  const save = saveSetting("language", language, { stays: true });
  // Without its texts the page waits for its next start.
  await setLanguage({ language, modified }, { applyDom: true }).catch(reportError);
  await setDesktopSettings({ language, languageModified: modified }).catch((error: unknown) =>
    console.error("Could not sync desktop language setting.", error),
  );
  // Whichever is first: nobody waits for a server that doesn't answer.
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
