/** Fills the Themes page of the settings, binds its controls, and keeps it up to date. */
import { lang } from "../../core/texts/index.ts";
import { copyTextWithTooltip } from "../../core/ui/index.ts";
import { followSetting, isPublicPage } from "../../server/state/index.ts";
import { hasExternalPicture, LOOK_KEYS } from "../apply/index.ts";
import {
  checkSavedThemeLimit,
  followUserThemes,
  type ThemeEntrySource,
  type ThemeLibraryEntry,
} from "../library/index.ts";
import { ThemeScheduleEditor } from "../schedule/index.ts";
import { exportCurrentTheme } from "./export-look.ts";
import { resetPublicThemeValues, revertAppliedTheme } from "./look-actions.ts";
import { isCanceled, ThemePageState } from "./page-state.ts";
import { applyWithProgress, loadPickerTabs, openThemeLibraryPicker } from "./picker-flow.ts";
import { importPickedThemeFile, previewSelectedTheme } from "./read-themes.ts";
import {
  applyManifest,
  deleteSavedTheme,
  renameSavedTheme,
  saveCurrentTheme,
  updateSavedTheme,
} from "./saved-themes.ts";
import { type ChosenTheme, ThemeSettingsView } from "./settings-view.ts";
import type { StagedThemePreview } from "./staged-theme.ts";
import { activeTheme, currentLookName, currentLookPicture, themeEntryPreviewUrl } from "./theme-choices.ts";

const FROM: Readonly<Record<ThemeEntrySource, string>> = {
  curated: "[[Dovenix Themes =thm103]]",
  imported: "[[From a file =tspfro]]",
  "user-saved": "[[My Themes =thm104]]",
  current: "",
};

const SELECTION = ["selectedThemeSource", "selectedThemeId", "firstRunThemeId"] as const;

/** A warning to show before a theme is applied, or "" */
function warningOf({ conversionResult, importResult }: StagedThemePreview): string {
  const { updates, warnings } = conversionResult;
  if (updates && !updates.assets.background && hasExternalPicture(updates.display)) {
    return lang("[[Its picture is stored elsewhere and is left out =tsppel]]");
  }
  const isWarned = [...importResult.warnings, ...warnings].some(({ severity }) => severity === "warning");
  return lang(isWarned ? "[[Warnings =thm174]]" : "[[Nothing left out =tspnlo]]");
}

/** The content of the panel for the selected theme; undefined if there is nothing to decide */
function chosenTheme(page: ThemePageState): ChosenTheme | undefined {
  const { canPreview, isChanging, selectedEntry, staged } = page;
  if (isChanging || !(staged || canPreview)) return undefined;
  const source = staged?.source ?? selectedEntry!.source;
  return {
    eyebrow: lang(FROM[source]),
    name: staged?.fileName ?? selectedEntry!.name,
    state: staged ? lang("[[Ready to apply =thm117]]") : "",
    warning: staged ? warningOf(staged) : "",
    canPreview: !staged,
    canApply: staged !== undefined,
  };
}

/**
 * Binds the page until the signal ends it. The library is loaded at the event "activated", which is dispatched at every
 * visit.
 */
export function bindThemeSettings(body: HTMLElement, visit: AbortSignal): void {
  const isPublic = isPublicPage();
  const schedule = isPublic
    ? undefined
    : new ThemeScheduleEditor(
        { pickerTabs: ({ themeId: id, themeSource: source }) => loadPickerTabs(page, { source, id }) },
        visit,
      );

  /** The saved theme that Update, Rename and Delete refer to */
  const savedTheme = (): ThemeLibraryEntry | undefined => {
    const { selected, userSaved } = page.library;
    const find = ({ id, source }: { id: string; source: string }) =>
      source === "user-saved" ? userSaved.themes.find((theme) => theme.id === id) : undefined;
    return find(selected) ?? find(activeTheme()) ?? userSaved.themes[0];
  };

  const draw = () => {
    const { before, library } = page;
    const { curated, current, disabled, status, userSaved } = library;
    view.showCurrentLook(currentLookName(library), current.description, currentLookPicture(library));
    view.showChosenTheme(chosenTheme(page));
    view.enable({
      canChoose: !disabled && status === "ready",
      canRevert: before !== undefined,
      canSave: checkSavedThemeLimit(userSaved.themes).ok,
    });
    const saved = savedTheme();
    view.showSavedThemes(isPublic ? [] : userSaved.themes, saved?.id ?? "", themeEntryPreviewUrl(saved));
    const isListed = userSaved.status === "ready" || userSaved.status === "empty";
    schedule?.showThemes({
      ...(status === "ready" && { curated: curated.themes }),
      ...(isListed && page.hasSavedThemes && { userSaved: userSaved.themes }),
    });
  };

  const page: ThemePageState = new ThemePageState(
    {
      draw,
      focus: () => view.toggle.focus({ preventScroll: true }),
      showStatus: (text, state, label) => view.showStatus(text, state, label),
      showReport({ ok, text }) {
        const summary = ok
          ? "[[The last action was successful. =tspdgo]]"
          : "[[The last action found a problem. =tspdba]]";
        view.showReport(text, lang(summary));
        if (!ok) view.openReport();
      },
    },
    visit,
  );

  /** Runs an action. If it rejects, its message is shown, unless the user has started another action. */
  const run = (work: () => Promise<unknown>, otherwise: string) => async () => {
    try {
      await work();
    } catch (error) {
      if (isCanceled(error) || visit.aborted) return;
      // Errors of the browser itself aren't suitable for users.
      const isTold = error instanceof Error && !(error instanceof TypeError) && error.message;
      page.setThemeStatus(isTold || otherwise, "error");
      page.draw();
      console.warn("[Dovenix Theme Actions]", error);
    }
  };
  const withSaved = (work: (page: ThemePageState, entry: ThemeLibraryEntry) => Promise<void>, otherwise: string) =>
    run(async () => {
      const entry = savedTheme();
      if (entry) await work(page, entry);
    }, otherwise);
  const check = (load: () => Promise<(page: ThemePageState) => unknown>) => async () => {
    try {
      const runChecks = await load();
      await runChecks(page);
    } catch (error) {
      console.warn("[Dovenix Theme Checks]", error);
    }
  };

  const saveFailed = "[[Theme save failed. =thm243]]";
  const view: ThemeSettingsView = new ThemeSettingsView(
    body,
    {
      openLibrary: run(() => openThemeLibraryPicker(page), "[[Dovenix Themes could not be opened. =thm255]]"),
      revert: run(() => revertAppliedTheme(page), "[[Your previous look could not be restored. =tsprvf]]"),
      preview: run(() => previewSelectedTheme(page), "[[Selected theme could not be loaded. =thm289]]"),
      apply: run(() => applyWithProgress(page), "[[Theme apply failed. =thm248]]"),
      save: run(() => saveCurrentTheme(page), saveFailed),
      exportLook: run(() => exportCurrentTheme(page), "[[Your look could not be written to a file. =tspexf]]"),
      importFile: run(() => importPickedThemeFile(page), "[[Theme import failed. =thm247]]"),
      update: withSaved(updateSavedTheme, saveFailed),
      rename: withSaved(renameSavedTheme, saveFailed),
      remove: withSaved(deleteSavedTheme, saveFailed),
      reset: run(() => resetPublicThemeValues(page), "[[The look could not be reset. =tsprsf]]"),
      checkLook: check(async () => (await import("./round-trip.ts")).checkCurrentThemeRoundTrip),
      checkSelf: check(async () => (await import("./self-checks.ts")).runThemeSelfChecks),
      copyReport: (event) => view.reportText && copyTextWithTooltip(view.reportText, event, { placement: "element" }),
    },
    isPublic,
    schedule?.element,
  );
  view.savedChosen = (id) => page.select({ source: "user-saved", id });

  body.addEventListener("activated", () => void page.loadThemeLibrary(), { signal: visit });
  followUserThemes((manifest) => applyManifest(page, manifest), visit);
  // In the next frame, the page has its new colors, from which the sketch of a look is drawn.
  let frame = 0;
  const drawSoon = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => page.draw());
  };
  for (const name of [...LOOK_KEYS, ...SELECTION] as const) followSetting(name, drawSoon, visit);
  page.setThemeStatus("");
  page.draw();
}
