/**
 * The report about each action on the Themes page. Users may copy and share it, so it contains findings and names of
 * settings, but no pictures, no long texts, and no data of the account.
 */
import { codePointSlice } from "../../../shared/bookmarks/index.ts";
import {
  cleanThemeText,
  isPlainObject,
  THEME_BACKGROUND_IMAGE_KEY,
  THEME_FORBIDDEN_KEYS,
  type ThemeImportResult,
  type ThemeIssue,
  toIsoTimestamp,
} from "../file/index.ts";
import type { StagedThemePreview } from "./staged-theme.ts";

/** The version, set by the build */
declare const __APP_VERSION__: string;

const SECTIONS = ["checks", "export", "validation", "import", "conversion", "apply"] as const;
/** The sections of a report */
export type ReportSections = Partial<Record<(typeof SECTIONS)[number], unknown>>;

export interface ThemeDiagnostics {
  format: "dovenix.theme-report";
  schemaVersion: 1;
  /** An ISO 8601 timestamp */
  generatedAt: string;
  appVersion: string;
  ok: boolean;
  sections: ReportSections;
}

export interface ThemeApplyReport {
  ok: boolean;
  diagnostics: ThemeDiagnostics;
  /** The same as text, for reading and copying */
  text: string;
}

export interface ThemeCheck {
  name: string;
  ok: boolean;
  details: unknown;
}

const DEEPEST = 8;
const MAX_TEXT_LENGTH = 800;
/** Shorter texts consisting of these characters may be words. */
const EMBEDDED_DATA = 256;

/** Describes a value without revealing it. */
export function describeDiagnosticValue(value: unknown): string {
  if (value === undefined) return "missing";
  if (value === null) return "null";
  if (Array.isArray(value)) return `list(${value.length})`;
  if (typeof value === "object") return `object(${Object.keys(value).length})`;
  return typeof value === "string" ? `text(${value.length})` : typeof value;
}

function sanitizeText(text: string): string {
  if (text.length >= EMBEDDED_DATA && !/[^A-Za-z0-9+/=]/.test(text)) return `[embedded data ${text.length}]`;
  const length = text.length <= MAX_TEXT_LENGTH ? 0 : Array.from(text).length;
  if (length <= MAX_TEXT_LENGTH) return text;
  return `${codePointSlice(text, MAX_TEXT_LENGTH)}...[truncated ${length} chars]`;
}

/** A copy without private data, and without values that are too long or too deeply nested to read */
export function sanitizeDiagnosticValue(value: unknown, depth = 0, key = ""): unknown {
  if (depth > DEEPEST) return describeDiagnosticValue(value);
  // Anyone who has the address of a picture can see it.
  const isSecret = THEME_FORBIDDEN_KEYS.includes(key) || (key === THEME_BACKGROUND_IMAGE_KEY && Boolean(value));
  if (isSecret) return `[redacted ${describeDiagnosticValue(value)}]`;
  if (value === null || value === undefined || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value === "string") return sanitizeText(value);
  if (Array.isArray(value)) return value.map((each) => sanitizeDiagnosticValue(each, depth + 1));
  if (!isPlainObject(value)) return describeDiagnosticValue(value);
  const members = Object.entries(value).filter(([, each]) => each !== undefined);
  return Object.fromEntries(members.map(([name, each]) => [name, sanitizeDiagnosticValue(each, depth + 1, name)]));
}

function hasFailed(section: unknown): boolean {
  if (!isPlainObject(section)) return false;
  const { errors, ok } = section;
  return ok === false || (Array.isArray(errors) && errors.length > 0);
}

/** Creates a report. It is successful if none of its sections has failed. */
export function buildThemeApplyReport(
  sections: ReportSections,
  { appVersion = __APP_VERSION__, generatedAt }: { appVersion?: string; generatedAt?: string } = {},
): ThemeApplyReport {
  const told = SECTIONS.filter((name) => sections[name] !== undefined);
  const clean = told.map((name) => [name, sanitizeDiagnosticValue(sections[name])] as const);
  const diagnostics: ThemeDiagnostics = {
    format: "dovenix.theme-report",
    schemaVersion: 1,
    generatedAt: toIsoTimestamp(generatedAt),
    appVersion: cleanThemeText(appVersion, 40),
    ok: !clean.some(([, section]) => hasFailed(section)),
    sections: Object.fromEntries(clean),
  };
  return { ok: diagnostics.ok, diagnostics, text: JSON.stringify(diagnostics, null, 2) };
}

interface Summary {
  ok: boolean;
  errorCount: number;
  warningCount: number;
  errors: readonly ThemeIssue[];
  warnings: readonly ThemeIssue[];
}

/** The findings about a file, without its content */
export function summarizeThemeValidation(result: ThemeImportResult | null | undefined): Summary {
  const { errors = [], warnings = [] } = result ?? {};
  const [errorCount, warningCount] = [result?.errorCount ?? errors.length, result?.warningCount ?? warnings.length];
  return { ok: result?.ok === true, errorCount, warningCount, errors, warnings };
}

/**
 * The description of the applied theme in a report. The content of a theme saved in the account is private and left
 * out.
 */
export function summarizeStagedThemeImport(staged: StagedThemePreview | null | undefined): object {
  if (!staged) return {};
  if (staged.source !== "user-saved") return staged.importResult;
  const summary = summarizeThemeValidation(staged.importResult);
  return { status: summary.ok ? "validated-private-saved-theme" : "failed", ...summary };
}

export function makeThemeCheck(name: string, isOk: unknown, details: unknown = {}): ThemeCheck {
  return { name, ok: isOk === true, details: sanitizeDiagnosticValue(details) };
}

/** The last section if nothing was applied */
export function localApplyResult(message: string): { ok: true; status: "not-applied"; message: string } {
  return { ok: true, status: "not-applied", message };
}
