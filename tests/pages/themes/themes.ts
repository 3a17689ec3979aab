/**
 * The theme picker in all its variants: `npx vite tests/pages/themes`. "?dim" and "?light" choose a look, "?lang=de" a
 * language, and the fragment one of the variants below. The first one is opened by default.
 */
import "../../../src/core/styles/base.css";
import { bindPageControls, installFocus } from "../../../src/core/focus/focus.ts";
import { q } from "../../../src/core/q/index.ts";
import { setLanguage } from "../../../src/core/texts/translations.ts";
import {
  loadCuratedThemeManifest,
  normalizeSavedThemeEntry,
  openFirstRunThemePicker,
  openThemeApplyProgress,
  type ThemeLibraryEntry,
} from "../../../src/themes/library/index.ts";

installFocus();
const parameters = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) q("html, body").toggleClass(theme, parameters.has(theme));
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);
bindPageControls();

const { themes } = await loadCuratedThemeManifest();
/**
 * One short name with an umlaut and one very long name show how the picker copes with both.
 */
const saved = ["Grün", "Abends im Zug, wenn die Sonne schon lange untergegangen ist"].map((name) =>
  normalizeSavedThemeEntry({ name }),
);

/**
 * The keys are the fragments of the address. The values are functions, so a variant is opened only
 * when it is chosen.
 */
const forms: Record<string, () => unknown> = {
  // The tabs differ on purpose: one has a selected theme, one has themes without a selection, and
  // one has no themes.
  library: () =>
    openFirstRunThemePicker<ThemeLibraryEntry>({
      tabs: [
        { id: "curated", label: "Dovenix Themes", themes, selectedThemeId: "space-suit" },
        { id: "user-saved", label: "My Themes", themes: saved },
        { id: "empty", label: "Empty" },
      ],
      secondaryAction: "close",
    }),
  first: () => openFirstRunThemePicker({ themes, onBack: () => {}, clearLabel: "No theme" }),
  // Nothing updates the progress afterwards, so it stays at 76 and can be looked at calmly.
  progress: () => openThemeApplyProgress({ theme: { name: "Space Suit" } }).updateProgress("Saving your look...", 76),
};

/**
 * The slice removes the "#": "#first" opens the first-run variant, while an empty or unknown
 * fragment falls back to the library.
 */
const show = () => (forms[location.hash.slice(1)] ?? forms["library"]!)();
addEventListener("hashchange", show);
show();
