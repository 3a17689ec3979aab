/** Lets the user choose a theme in the library and applies it immediately. */
import { canceledRequestError } from "../../core/errors/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { openFirstRunThemePicker, openThemeApplyProgress, type ThemeProgress } from "../library/index.ts";
import { applyStagedTheme } from "./look-actions.ts";
import type { ThemePageState } from "./page-state.ts";
import { readSelectedTheme } from "./read-themes.ts";
import { activeTheme, buildThemePickerTabs } from "./theme-choices.ts";

const DONE = "[[Your new look is ready. =tsphre]]";
/** How long the full progress bar stays visible, in milliseconds */
const LAST_LOOK = 300;

/** The tabs, once the library has loaded. Rejects with a message for the user if it isn't available. */
export async function loadPickerTabs(page: ThemePageState, chosen?: { source: string; id: string }) {
  await page.loadThemeLibrary();
  const { disabled, error, status, unavailableReason } = page.library;
  if (disabled) throw new Error(unavailableReason || lang("[[Theme controls are disabled. =thm182]]"));
  if (status === "error") throw new Error(error || lang("[[Theme library could not be loaded. =thm257]]"));
  return buildThemePickerTabs(page.library, chosen);
}

/** Closes the overlay when the work has ended: immediately after a failure, otherwise after a moment. */
async function withProgress(
  page: ThemePageState,
  { close, updateProgress }: ThemeProgress,
  work: () => Promise<boolean>,
): Promise<void> {
  let rest = 0;
  page.isChanging = true;
  page.draw();
  try {
    if (await work()) {
      updateProgress(lang(DONE), 100);
      rest = LAST_LOOK;
    }
  } finally {
    page.isChanging = false;
    page.draw();
    if (rest) setTimeout(close, rest);
    else close();
  }
}

/** Handles the button Apply: applies the selected theme. */
export async function applyWithProgress(page: ThemePageState): Promise<void> {
  const { staged } = page;
  if (!staged) return;
  // The button disappears with the selected theme, so first focus a control that stays. The overlay returns the focus
  // to it.
  page.focus();
  const progress = openThemeApplyProgress({ theme: { name: staged.fileName } });
  await withProgress(page, progress, async () => (await applyStagedTheme(page, progress.updateProgress))?.ok !== false);
}

export async function openThemeLibraryPicker(page: ThemePageState): Promise<void> {
  const tabs = await loadPickerTabs(page);
  if (page.visit.aborted) throw canceledRequestError();
  const choice = await openFirstRunThemePicker({
    tabs,
    activeTabId: activeTheme().source === "user-saved" ? "user-saved" : "curated",
    headline: lang("[[Choose a theme =thfhea]]"),
    secondaryAction: "close",
    secondaryLabel: lang("[[Close =thm181]]"),
    applyLabel: lang("[[Use this theme =thpuse]]"),
    focusEnhancer: (picker) => void q(picker).find(".captureFocus").captureFocus(),
  });
  const { close = () => {}, skip, tabId, theme, updateProgress = () => {} } = choice;
  if (skip !== false || !theme) return;
  await withProgress(page, { close, updateProgress }, async () => {
    updateProgress(lang("[[Loading the theme... =thfloa]]"), 18);
    page.select({ source: tabId === "user-saved" ? tabId : "curated", id: theme.id });
    if (!(await readSelectedTheme(page))) {
      throw new Error(fill(lang("[[“{name}” could not be loaded. =tspnld]]"), { name: theme.name }));
    }
    updateProgress(lang("[[Applying selected theme... =thm187]]"), 58);
    return (await applyStagedTheme(page, updateProgress))?.ok !== false;
  });
}
