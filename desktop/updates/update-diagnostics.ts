/** What pages are told if a check, a download or an installation fails. */
import { app } from "electron";
import type { UpdateCheckResult } from "../../shared/desktop/index.ts";
import { IS_DEV_BUILD, tDesktop } from "../core/index.ts";
import { DESKTOP_DOWNLOAD_URL, UPDATE_FEED_URL } from "./addresses.ts";

export interface UpdateDiagnostic {
  /** "updcfg" means that this build can't update itself, "upderr" that an error has occurred. */
  code: "updcfg" | "upderr";
  message: string;
  /** The message of the underlying error, or "" */
  rawMessage: string;
}

class UpdateDiagnosticError extends Error {
  readonly diagnostic: UpdateDiagnostic;

  constructor(diagnostic: UpdateDiagnostic) {
    super(diagnostic.message);
    this.diagnostic = diagnostic;
  }
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : "";
}

/** Creates a diagnostic with a marker's text in the system's language. */
export function createUpdateDiagnostic(
  code: UpdateDiagnostic["code"],
  marker: string,
  replacements: Readonly<Record<string, string>> = {},
  error?: unknown,
): UpdateDiagnostic {
  return { code, message: tDesktop(marker, replacements), rawMessage: messageOf(error) };
}

/** An error that carries its diagnostic, so that the page can be told */
export function createUpdateDiagnosticError(...args: Parameters<typeof createUpdateDiagnostic>): Error {
  return new UpdateDiagnosticError(createUpdateDiagnostic(...args));
}

function diagnose(error: unknown): UpdateDiagnostic {
  if (error instanceof UpdateDiagnosticError) return error.diagnostic;
  if (IS_DEV_BUILD) {
    // Developers need the cause, which isn't translated.
    const feed = UPDATE_FEED_URL || "unconfigured update feed";
    const message = `Update check failed for ${feed}: ${messageOf(error) || "Unknown error"} Code: upderr`;
    return { code: "upderr", message, rawMessage: "" };
  }
  return createUpdateDiagnostic(
    "upderr",
    "[[The update check stopped before it could finish. Code: upderr =u4p0er]]",
    {},
    error,
  );
}

/** Returns the result of a check that failed with this error. */
export function updateErrorResult(error: unknown): UpdateCheckResult {
  const currentVersion = app.getVersion();
  return {
    currentVersion,
    latestVersion: currentVersion,
    updateAvailable: false,
    downloadUrl: DESKTOP_DOWNLOAD_URL,
    updateZipUrl: "",
    checkedAt: Date.now(),
    ...diagnose(error),
    error: true,
  };
}

/** Logs failures in the background. */
export function logUpdateCheckFailure(error: unknown): void {
  console.error("[Dovenix desktop updater]", error instanceof Error ? error.message : error);
}
