/**
 * The startup data that may be added to an error report: states, counters and file names, but nothing a user has
 * written.
 */

/** Returns the value to send, or undefined if it must not be sent. */
type Rule = (value: unknown) => unknown;

const DAY = 86_400_000;
/** A page script with its content hash */
const SCRIPT_NAME = /^[\w-]{1,48}\.[0-9a-f]{1,40}\.js$/;

const counter: Rule = (value) =>
  Number.isFinite(value) && Number(value) >= 0 ? Math.min(DAY, Number(value)) : undefined;
const flag: Rule = (value) => (typeof value === "boolean" ? value : undefined);
const script: Rule = (value) => (typeof value === "string" && SCRIPT_NAME.test(value) ? value : undefined);
const oneOf =
  (...states: string[]): Rule =>
  (value) =>
    states.find((state) => state === value);

const RULES: Record<string, Rule> = {
  loader: oneOf(
    "waiting",
    "loading",
    "retrying",
    "ready",
    "failed",
    "offline",
    "unavailable",
    "redirect",
    "halted-runtime",
  ),
  ready: oneOf("loading", "interactive", "complete"),
  visibility: oneOf("visible", "hidden", "prerender"),
  stage: oneOf("files", "data", "prepare", "render", "done"),
  requested: counter,
  completed: counter,
  failed: counter,
  attempts: counter,
  retries: counter,
  timeouts: counter,
  rejections: counter,
  errors: counter,
  csp_blocks: counter,
  reloads: counter,
  hidden_ms: counter,
  elapsed_ms: counter,
  online: flag,
  framed: flag,
  active_file: script,
  failed_file: script,
};

/** The permitted entries as JSON, or "" if there are none */
export function startupDiagnosticsText(diagnostics: unknown): string {
  if (!(diagnostics instanceof Object)) return "";
  const given = diagnostics as Record<string, unknown>;
  const text = JSON.stringify(
    Object.fromEntries(Object.entries(RULES).map(([name, rule]) => [name, rule(given[name])])),
  );
  return text === "{}" ? "" : text;
}
