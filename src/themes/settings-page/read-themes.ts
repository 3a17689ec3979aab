/** Reads the selected theme, or one from a file, so that it can be applied. The look doesn't change. */
import { lang } from "../../core/texts/index.ts";
import { fill, pickFile } from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import {
  createThemeFileSizeRejection,
  importThemeFileToPendingThemeAsync,
  THEME_SCHEMA_INFO,
  type ThemeImportResult,
} from "../file/index.ts";
import {
  createImportedThemeEntry,
  getCuratedThemeFileUrl,
  IMPORTED_THEME_ID,
  loadUserTheme,
  type ThemeLibraryEntry,
} from "../library/index.ts";
import { isCanceled, type ThemePageState } from "./page-state.ts";
import {
  buildThemeApplyReport,
  localApplyResult,
  type ReportSections,
  summarizeThemeValidation,
  type ThemeApplyReport,
} from "./report.ts";
import { convertThemeForPage, type StagedThemePreview } from "./staged-theme.ts";
import { isThemeEntryCompatible } from "./theme-choices.ts";

/**
 * These are templates. They go through lang() when an error is thrown, not when the module loads.
 */
const UNLOADED = "[[This theme can’t be loaded. =thlloa]]";
const UNREADABLE = "[[This theme can’t be read. =thlrea]]";
/** How many invalid values are named beside the button. The report contains all of them. */
const MAX_NAMED = 4;

/** Reads a saved theme. Rejects with a message for the user. */
export async function stageSavedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<StagedThemePreview> {
  // Needs an entry that already contains its file; previewSavedTheme fetches the file first if it
  // is missing.
  const { fileName, id, name, themeFile } = entry;
  if (!themeFile) throw new Error(lang("[[Saved theme data needs to be loaded before previewing. =thm328]]"));
  const importResult = await importThemeFileToPendingThemeAsync(themeFile);
  // The same file can convert differently on a public page, so the kind of page is passed along
  // with the import result.
  const conversionResult = convertThemeForPage(importResult, isPublicPage());
  if (!conversionResult.ok) throw new Error(lang(UNREADABLE));
  return page.stageThemePreview({
    ...{ source: "user-saved", id, fileName: name || fileName || id },
    ...{ importResult, conversionResult },
  });
}

/**
 * Uses the file in the entry if there is one. Otherwise the file is loaded once and kept in the
 * library, so the next preview of this theme needs no request.
 */
async function previewSavedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<StagedThemePreview> {
  if (entry.themeFile) return stageSavedTheme(page, entry);
  const { theme, themeFile } = await loadUserTheme(entry.id);
  // The user may have left during the request. Stopping here keeps a late answer from changing the
  // library or staging a theme.
  page.visit.throwIfAborted();
  if (!themeFile) throw new Error(lang(UNLOADED));
  // The order of the spreads matters: loaded values replace those from the list, and the file
  // comes last, so stageSavedTheme is sure to find it.
  const loaded = { ...entry, ...theme, themeFile };
  // Builds a new list in which only the entry with this id is replaced; order and length stay the
  // same.
  page.setSavedThemes(page.library.userSaved.themes.map((each) => (each.id === entry.id ? loaded : each)));
  return stageSavedTheme(page, loaded);
}

/** The sections of a report about a file that was read */
function sectionsOf(importResult: ThemeImportResult, file: object, message: string): ReportSections {
  return {
    export: file,
    validation: summarizeThemeValidation(importResult),
    import: importResult,
    conversion: convertThemeForPage(importResult, isPublicPage()),
    apply: localApplyResult(message),
  };
}

/**
 * Fetches the file, imports and converts it, shows a report, and stages the theme only if the
 * conversion succeeded. Failures pass through the catch block, which turns them into a message for
 * the user, except for cancellations, which are rethrown unchanged.
 */
async function previewCuratedTheme(page: ThemePageState, entry: ThemeLibraryEntry): Promise<StagedThemePreview> {
  // This signal belongs to this one operation. It cancels the request and is checked again after
  // the import.
  const signal = page.beginThemeOperation();
  page.resetThemeImportPreview();
  page.setThemeStatus(fill(lang("[[Loading theme {name}... =thm273]]"), { name: entry.name }));
  const address = getCuratedThemeFileUrl(entry);
  try {
    // With "no-cache" the browser may keep a copy but must ask the server whether it is still
    // current before using it.
    const response = await fetch(address, { credentials: "same-origin", cache: "no-cache", signal });
    // fetch() resolves even for a status such as 404, so this has to be checked separately.
    if (!response.ok) throw new Error(lang(UNLOADED));
    const bytes = new Uint8Array(await response.arrayBuffer());
    const importResult = await importThemeFileToPendingThemeAsync(bytes);
    // The import itself doesn't receive the signal. Without this check, an operation that was
    // canceled meanwhile would still show its report and stage its theme.
    signal.throwIfAborted();
    const conversionResult = convertThemeForPage(importResult, isPublicPage());
    const file = { ok: true, status: "curated", fileName: entry.id, fileBytes: bytes.length };
    const sections = sectionsOf(importResult, file, "The theme was read. Nothing was applied.");
    page.showThemeDiagnostics(buildThemeApplyReport(sections));
    if (!conversionResult.ok) throw new Error(lang(UNREADABLE));
    return page.stageThemePreview({
      ...{ source: "curated", id: entry.id, fileName: entry.name },
      ...{ importResult, conversionResult },
    });
  } catch (error) {
    // The user has started another action, which doesn't mean that the theme is invalid.
    if (signal.aborted || isCanceled(error)) throw error;
    // Without a network, the browser's own message is in English.
    const isOffline = error instanceof TypeError;
    // fetch() rejects with a TypeError if the network fails. Such an error, or a thrown value that
    // isn't an Error, gets the general text; other errors keep their own message.
    const reason = isOffline || !(error instanceof Error) ? lang(UNLOADED) : error.message;
    // A 404 or an unreadable file marks the theme as unavailable. A lost connection doesn't,
    // because a later attempt may succeed.
    if (!isOffline) page.markUnavailable(entry.id, reason);
    const failure = { ok: false, status: "unavailable", fileName: entry.id, error: reason };
    page.showThemeDiagnostics(
      buildThemeApplyReport({ export: failure, apply: localApplyResult("Curated preview failed before apply.") }),
    );
    throw new Error(reason, { cause: error });
  }
}

/**
 * Reads the chosen theme, which is then waiting to be applied. Resolves with null if there is none to read, and rejects
 * with a message for the user if it can't be read.
 */
export async function readSelectedTheme(page: ThemePageState): Promise<StagedThemePreview | null> {
  // The checks run from general to specific: a selection exists, the entry is usable, and it suits
  // this page. Only then does the source decide how the theme is read.
  const entry = page.selectedEntry;
  if (!entry) throw new Error(lang("[[Choose a theme first. =tspcho]]"));
  // The current look is exempt from needing a preview action, because it ends in the null result
  // below instead of an error.
  if (entry.state === "unavailable" || (!entry.actions.preview && entry.source !== "current")) {
    throw new Error(entry.unavailableReason || lang(UNLOADED));
  }
  if (!isThemeEntryCompatible(entry)) {
    throw new Error(fill(lang("[[“{name}” can’t be used on this page. =tspinc]]"), { name: entry.name }));
  }
  if (entry.source === "curated") return previewCuratedTheme(page, entry);
  if (entry.source === "user-saved") return previewSavedTheme(page, entry);
  // What remains here besides an imported theme, such as the current look, has nothing to read.
  // Callers must handle null separately from a rejection.
  if (entry.source !== "imported") return null;
  // An imported file isn't read a second time. Its theme must still be staged from
  // importThemeFile; otherwise the user has to pick the file again.
  const staged = page.stagedForSelection;
  if (!staged) throw new Error(lang("[[Import the file again. =tspagn]]"));
  return page.stageThemePreview(staged);
}

/** Handles the button Preview: reads the selected theme and says what happens next. */
export async function previewSelectedTheme(page: ThemePageState): Promise<StagedThemePreview | null> {
  const staged = await readSelectedTheme(page);
  if (!staged) {
    const text =
      "[[The current custom theme is already active. Export it or select a curated theme to preview. =thm195]]";
    page.setThemeStatus(text);
    return null;
  }
  const isImported = staged.source === "imported";
  page.setThemeStatus(
    isImported
      ? "[[Imported theme is staged. Review the summary before applying. =thm191]]"
      : "[[Theme preview is ready. Review before applying. =thm198]]",
    "success",
  );
  return staged;
}

/** The message for a file that can't be used, with the first invalid values */
function refusalOf(errors: readonly { field: string }[]): string {
  // Keeps the last part of each dotted path, without repeats or empty names: "display.blur" and
  // "desktop.blur" together give just "blur".
  const fields = [...new Set(errors.map(({ field }) => field.split(".").at(-1)!).filter(Boolean))];
  const text = lang("[[The theme file could not be imported. Review diagnostics for field-level errors. =thm206]]");
  if (!fields.length) return text;
  // With six names, the first four are shown, followed by ", …"; with exactly four, nothing is
  // added.
  const shown = fields.slice(0, MAX_NAMED).join(", ") + (fields.length > MAX_NAMED ? ", …" : "");
  return `${text} ${fill(lang("[[Invalid: {fields}. =tspwrg]]"), { fields: shown })}`;
}

/** Lets the user select a file, and reads it. */
export async function importPickedThemeFile(page: ThemePageState): Promise<ThemeApplyReport | null> {
  // If no file was picked, the variable is undefined and the result is null. The same happens if
  // the page was left while the dialog was open.
  const [file] = await pickFile({ accept: ".dnv,.json" });
  return file && !page.visit.aborted ? importThemeFile(page, file) : null;
}

/** Reads a theme from a file. The look doesn't change, whatever the file contains. */
export async function importThemeFile(page: ThemePageState, file: File): Promise<ThemeApplyReport> {
  // A file that can't be used doesn't reject: the user gets an error status, and the caller gets
  // the report. Rejections remain for cancellation and for files that can't be read at all.
  const signal = page.beginThemeOperation();
  page.resetThemeImportPreview();
  page.setThemeStatus(fill(lang("[[Reading {name}... =tsprea]]"), { name: file.name }));
  // The size is checked before the content is read, so an oversized file is never loaded into
  // memory. A file of exactly the maximum size is still accepted.
  const isTooLarge = file.size > THEME_SCHEMA_INFO.maxJsonBytes;
  const importResult = isTooLarge
    ? createThemeFileSizeRejection(file.size)
    : await importThemeFileToPendingThemeAsync(new Uint8Array(await file.arrayBuffer()));
  // Reading may have taken a while. A canceled operation must not replace the report, selection or
  // status of a newer one.
  signal.throwIfAborted();
  const conversionResult = convertThemeForPage(importResult, isPublicPage());
  const fileEncoding = "fileEncoding" in importResult ? importResult.fileEncoding : "unread";
  // This "ok" describes only the export section. If the import failed, its own section makes the
  // whole report fail.
  const read = { ok: true, status: "not-exported", fileName: file.name, fileBytes: file.size, fileEncoding };
  const message = "Import action validates and previews only; current appearance is preserved.";
  const report = buildThemeApplyReport(sectionsOf(importResult, read, message));
  // Shown before the result is judged, because the refusal message refers the user to these
  // details.
  page.showThemeDiagnostics(report);
  const entry = createImportedThemeEntry(importResult, file);
  // Returning here leaves the library and the selection as they were.
  if (!conversionResult.ok || !entry) {
    page.setThemeStatus(refusalOf(importResult.errors), "error");
    return report;
  }
  const description = lang("[[Validated imported theme file. =thm315]]");
  // The entry is added first, then selected, then staged. readSelectedTheme later depends on all
  // three, as it takes an imported theme from the staged one.
  page.library = { ...page.library, imported: { ...entry, description } };
  page.select({ source: "imported", id: IMPORTED_THEME_ID });
  page.stageThemePreview({
    ...{ source: "imported", id: IMPORTED_THEME_ID, fileName: entry.name },
    ...{ importResult, conversionResult },
  });
  page.setThemeStatus("[[Theme file validated. Review the preview summary before applying. =thm205]]", "success");
  return report;
}
