/** Findings about a theme. All operations report them this way. Only errors make an operation fail. */

export interface ThemeIssue {
  /** "THEME_" and the kind of finding */
  readonly code: string;
  /** The position in the file, such as "theme.display.brightness"; "" for the file as a whole */
  readonly field: string;
  readonly message: string;
  /** What would have been valid */
  readonly expected: string;
  /** A short description of the actual value */
  readonly received: string;
  /** "info" reports a success, so it needs no warning. */
  readonly severity: "error" | "warning" | "info";
}

/** Collects findings: a plain array, or one with a limit. */
export interface IssueList {
  push(issue: ThemeIssue): unknown;
}

/** The maximum number of findings stored for a file, which may contain a million mistakes */
const MAX_ISSUES = 100;
/** Names in a file may be as long as the file. */
const MAX_FIELD_LENGTH = 200;

/** Keeps the first findings and counts the others. */
export class FirstIssues implements IssueList {
  readonly kept: ThemeIssue[] = [];
  /** The number of errors and warnings */
  count = 0;

  push(issue: ThemeIssue): void {
    if (issue.severity !== "info") this.count++;
    if (this.kept.length < MAX_ISSUES) this.kept.push(issue);
  }
}

function describeReceivedValue(value: unknown): string {
  if (value === null) return "null";
  if (Array.isArray(value)) return `array(${value.length})`;
  if (typeof value === "object") return "object";
  if (typeof value === "string") return value.length <= 80 ? JSON.stringify(value) : `string(${value.length})`;
  return `${String(value)} (${typeof value})`;
}

/** `received` is only described, never stored. */
export function createThemeIssue(
  code: string,
  field: string | undefined,
  message: string,
  expected?: string,
  received?: unknown,
  severity: ThemeIssue["severity"] = "error",
): ThemeIssue {
  const place = field ?? "";
  return {
    code,
    field: place.length > MAX_FIELD_LENGTH ? `${place.slice(0, MAX_FIELD_LENGTH)}…` : place,
    message,
    expected: expected ?? "",
    received: describeReceivedValue(received),
    severity,
  };
}
