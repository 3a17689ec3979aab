/** Applies the selected theme, restores the previous look, and resets the look of a public collection. */
import { canceledRequestError } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import {
  changeLook,
  type LookResult,
  type LookStep,
  lookFromSnapshot,
  resetPublicThemeDisplay,
  showStep,
} from "../apply/index.ts";
import { CURRENT_LOOK } from "../library/index.ts";
import { markThemeScheduleOverride } from "../schedule/index.ts";
import type { ThemePageState } from "./page-state.ts";
import {
  buildThemeApplyReport,
  summarizeStagedThemeImport,
  summarizeThemeValidation,
  type ThemeApplyReport,
} from "./report.ts";

export type UpdateProgress = (label: string, percent: number) => void;

const NO_FILE = { ok: true, status: "not-exported" };

type Ended = Exclude<LookResult, { status: "canceled" | "unneeded" }>;
type Failed = Extract<LookResult, { status: "failed" }>;

/** Only describes what has happened, because snapshots contain the account's settings. */
function describeResult(result: Ended, fileName: string): object {
  const target = isPublicPage() ? "public" : "private";
  if (result.status === "unchanged") {
    return {
      ok: true,
      status: "unchanged",
      target,
      fileName,
      persisted: true,
      message: "The look was in force already.",
    };
  }
  if (result.status === "changed") {
    const { assets, desktop, display, isSaved } = result;
    const message = !isSaved
      ? "Theme action applied. It is saved as soon as the server can be reached."
      : isPublicPage()
        ? "Theme action applied and saved to this public Collection appearance."
        : "Theme action applied and saved to this account.";
    return { ...display, fileName, assets, desktop, persisted: isSaved, message };
  }
  const { desktopRecovery, error, recovery } = result;
  const message = recovery.liveRestored
    ? "The action failed, and the earlier look is shown again."
    : "The action failed. Nothing had to be restored.";
  const told = { error: error.message || "Theme apply failed.", recovery, desktopRecovery, message };
  return { ok: false, status: "failed", target, fileName, persisted: false, ...told };
}

/** Why the change has failed, and which look the account has now */
function failureText({ before, error, recovery }: Failed, otherwise: string): string {
  const reason = error.message || lang(otherwise);
  if (!before || recovery.skipped) return reason;
  const outcome = recovery.persisted
    ? "[[Your previous look is back. =tsprvd]]"
    : "[[Your previous look is back, but your account may still hold parts of the new one. Choose “Undo” to save the previous look again. =tsppar]]";
  return `${reason} ${lang(outcome)}`;
}

function reportOf(page: ThemePageState, staged: ThemePageState["staged"], apply: object): ThemeApplyReport {
  const report = buildThemeApplyReport({
    export: NO_FILE,
    ...(staged && {
      validation: summarizeThemeValidation(staged.importResult),
      import: summarizeStagedThemeImport(staged),
      conversion: staged.conversionResult,
    }),
    apply,
  });
  page.showThemeDiagnostics(report);
  return report;
}

function markManualChoice(reason: string): void {
  if (!isPublicPage()) markThemeScheduleOverride(reason);
}

/** Throws if the change was canceled, because the action that replaced it shows its own message. */
function completedResult(page: ThemePageState, result: LookResult, signal: AbortSignal): Ended {
  if (result.status !== "canceled" && result.status !== "unneeded") return result;
  if (!signal.aborted) page.setThemeStatus("");
  throw canceledRequestError();
}

/** Resolves with null if no theme is waiting to be applied. Only rejects if the change was canceled. */
export async function applyStagedTheme(
  page: ThemePageState,
  updateProgress: UpdateProgress = () => {},
): Promise<ThemeApplyReport | null> {
  const { staged } = page;
  const updates = staged?.conversionResult.updates;
  if (!staged || !updates) return null;
  const signal = page.beginThemeOperation();
  page.setThemeStatus("[[Changing your look =thphea]]");
  const look = { updates, selection: { source: staged.source, id: staged.id } };
  const onStep = (step: LookStep) => showStep(step, updateProgress);
  const result = completedResult(page, await changeLook({ look: () => look, signal, onStep }), signal);
  if (result.status === "failed") {
    page.before = result.before ?? page.before;
    const report = reportOf(page, staged, describeResult(result, staged.fileName));
    page.setThemeStatus(failureText(result, "[[Theme apply failed. =thm248]]"), "error");
    page.draw();
    return report;
  }
  if (result.status === "changed") page.before = result.before;
  const report = reportOf(page, staged, describeResult(result, staged.fileName));
  updateProgress(lang("[[Saving your look... =thfsav]]"), 96);
  markManualChoice("manual-theme-apply");
  if (page.staged === staged) page.staged = undefined;
  const isWaiting = result.status === "changed" && !result.isSaved;
  page.setThemeStatus(
    isWaiting
      ? "[[The theme is applied. It will be saved as soon as Dovenix can reach its server. =tspoff]]"
      : "[[The theme is applied and saved. =tspdne]]",
    "success",
  );
  page.draw();
  return report;
}

/** Restores the look before the last change. If that fails, the current one stays, and the user can try again. */
export async function revertAppliedTheme(page: ThemePageState): Promise<ThemeApplyReport | null> {
  const { before, staged } = page;
  if (!before) return null;
  const signal = page.beginThemeOperation();
  page.setThemeStatus("[[Restoring your previous look... =tspgob]]");
  const result = completedResult(page, await changeLook({ look: () => lookFromSnapshot(before), signal }), signal);
  const report = reportOf(page, staged, describeResult(result, ""));
  if (result.status === "failed") {
    page.setThemeStatus(failureText(result, "[[Your previous look could not be restored. =tsprvf]]"), "error");
    page.draw();
    return report;
  }
  page.before = undefined;
  // Offers the theme that was undone, so that one click applies it again.
  if (page.canPreview) page.staged ??= page.stagedForSelection;
  markManualChoice("manual-theme-revert");
  page.setThemeStatus("[[Your previous look is back. =tsprvd]]", "success");
  page.draw();
  return report;
}

/** Rejects with a message for the user. */
export async function resetPublicThemeValues(page: ThemePageState): Promise<void> {
  const signal = page.beginThemeOperation();
  page.setThemeStatus("[[Resetting the look... =tsprsw]]");
  const result = await resetPublicThemeDisplay();
  signal.throwIfAborted();
  page.showThemeDiagnostics(buildThemeApplyReport({ export: NO_FILE, apply: result }));
  page.select({ source: CURRENT_LOOK, id: "current" });
  page.setThemeStatus("[[Public Collection theme values were reset. =thm251]]", "success");
}
