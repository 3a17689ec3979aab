/** What there is to say about a theme. Every operation reports its findings this way: errors make it fail, the others don't. */

export interface ThemeIssue {
  /** "THEME_" and what was found. */
  readonly code: string;
  /** The place in the file, such as "theme.display.brightness"; "" for the file as a whole. */
  readonly field: string;
  readonly message: string;
  /** What would have been right. */
  readonly expected: string;
  /** A short description of what was there. */
  readonly received: string;
  /** "info" tells that something went as it should: nobody needs to be warned of it. */
  readonly severity: "error" | "warning" | "info";
}

/** Where findings go: a plain list, or one that ends somewhere. */
export interface IssueList {
  push(issue: ThemeIssue): unknown;
}

/** So many findings are kept of a file. It may hold a million mistakes. */
const MAX_ISSUES = 100;
/** Names in a file may be as long as the file. */
const LONGEST_FIELD = 200;

/** Keeps the first findings, and counts the others. */
export class FirstIssues implements IssueList {
  readonly kept: ThemeIssue[] = [];
  /** Of errors and warnings. */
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

/** `received` is described, never kept. */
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
    field: place.length > LONGEST_FIELD ? `${place.slice(0, LONGEST_FIELD)}…` : place,
    message,
    expected: expected ?? "",
    received: describeReceivedValue(received),
    severity,
  };
}
