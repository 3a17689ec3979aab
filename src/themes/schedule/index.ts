/**
 * Themes that change with the time of day. Only `start.ts` is part of the page; the rest is loaded if there is a
 * schedule, or when its settings are opened.
 */
export { markThemeScheduleOverride } from "./runtime.ts";
export { ThemeScheduleEditor } from "./schedule-editor.ts";
export { runThemeScheduleSelfChecks } from "./self-checks.ts";
