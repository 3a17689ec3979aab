/**
 * Lets the user choose the first theme of an account: during the first steps of a new one, or at the start if it has
 * never had a theme.
 */
import { lang } from "../../core/texts/index.ts";
import { callNow } from "../../server/requests/index.ts";
import { AppState, account, isOn, isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { changeLook } from "./change-look.ts";
import {
  type FirstThemeAnswer,
  preferredTheme,
  type ShippedThemes,
  type ThemeLibrary,
  themeHooks,
} from "./shipped-themes.ts";
import { showStep } from "./show-step.ts";
import { fetchThemeLook } from "./theme-look.ts";

export interface FirstRunThemeOptions {
  /** Shown below the heading: the progress of the first steps */
  progressElement?: HTMLElement;
  /** Adds a back button. */
  onBack?(): unknown;
  /** Asks even if a first theme was already chosen. */
  forcePrompt?: boolean;
  /** If false, the overlay stays open after a choice, and the caller has to close it. */
  closePromptAfterApply?: boolean;
}

export interface FirstRunThemeResult {
  ok: boolean;
  /** "cancelled": the user went back or has closed the account. */
  status: "disabled" | "public" | "done" | "cancelled" | "no-theme" | "skipped" | "applied";
  themeId?: string;
  closePrompt?(): void;
  updateProgress?(label: string, percent: number): void;
}

const MAX_THEMES = 8;

function ask(
  library: ThemeLibrary,
  shipped: ShippedThemes,
  { onBack, progressElement }: FirstRunThemeOptions,
): Promise<FirstThemeAnswer> {
  const preferred = preferredTheme(shipped, shipped.firstRunThemeId, shipped.defaultThemeId);
  return library.openFirstRunThemePicker({
    themes: shipped.themes,
    selectedThemeId: preferred?.id ?? "",
    defaultTheme: preferred ?? null,
    headline: lang("[[Choose a theme =thfhea]]"),
    copy: lang("[[You can change it at any time in the settings. =thfcop]]"),
    emptyText: lang("[[There are no themes here. =thfemp]]"),
    ...(progressElement && { progressElement }),
    maxThemes: MAX_THEMES,
    ...(onBack && { onBack }),
    backLabel: lang("[[Back =b99a26]]"),
    secondaryAction: "skip",
    secondaryLabel: lang("[[Skip =thm260]]"),
    applyLabel: lang("[[Apply Selection =thm261]]"),
  });
}

/** Records that the account needn't ask again. */
async function markFirstRunThemeDone(status: "persisted" | "skipped", id: string): Promise<void> {
  const fields = { theme_system_enabled: themeSystemEnabled(), theme_id: id, status };
  await callNow(
    "theme_first_run_complete",
    { sync: () => AppState.bookmarks.sync, ...fields },
    { appliesEvents: true },
  );
}

/** Whether the user still has to choose a theme */
export function needsFirstTheme(): boolean {
  const offers = themeSystemEnabled() && isOn(account.featureFlags["onboardingThemes"]) && themeHooks.loadLibrary;
  return Boolean(offers) && !isPublicPage() && !isOn(settingValue("firstRunCompleted"));
}

/**
 * Offers the themes and applies the chosen one. Rejects if that fails; the earlier look is then restored, and the next
 * start asks again.
 */
export async function applyFirstRunCuratedThemeIfNeeded(
  options: FirstRunThemeOptions = {},
): Promise<FirstRunThemeResult> {
  const library = await themeHooks.loadLibrary?.();
  if (!library || !themeSystemEnabled() || !isOn(account.featureFlags["onboardingThemes"])) {
    return { ok: true, status: "disabled" };
  }
  if (isPublicPage()) return { ok: true, status: "public" };
  if (!options.forcePrompt && !needsFirstTheme()) return { ok: true, status: "done" };
  const shipped = await library.loadCuratedThemeManifest();
  const answer = await ask(library, shipped, options);
  if (answer.back) return { ok: true, status: "cancelled" };
  const closePrompt = answer.close ?? (() => {});
  const updateProgress = answer.updateProgress ?? (() => {});
  const theme = answer.theme ?? preferredTheme(shipped, shipped.firstRunThemeId, shipped.defaultThemeId);
  if (!theme) {
    closePrompt();
    return { ok: false, status: "no-theme" };
  }
  if (answer.skip) {
    await markFirstRunThemeDone("skipped", "");
    return { ok: true, status: "skipped", themeId: theme.id };
  }

  let staysOpen = false;
  try {
    updateProgress(lang("[[Loading the theme... =thfloa]]"), 18);
    const result = await changeLook({
      look: () => fetchThemeLook(library.getCuratedThemeFileUrl(theme), { source: "curated", id: theme.id }),
      onStep: (step) => showStep(step, updateProgress),
    });
    if (result.status === "failed") throw result.error;
    if (result.status === "canceled") return { ok: true, status: "cancelled" };
    updateProgress(lang("[[Saving your look... =thfsav]]"), 92);
    await markFirstRunThemeDone("persisted", theme.id);
    staysOpen = options.closePromptAfterApply === false;
    return { ok: true, status: "applied", themeId: theme.id, closePrompt, updateProgress };
  } finally {
    if (!staysOpen) closePrompt();
  }
}
