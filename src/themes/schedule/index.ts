/**
 * Themes that change with the time of day. Only `start.ts` is part of the page; the rest is loaded if there is a
 * schedule, or when its settings are opened.
 */

export type { ScheduleThemes } from "./rule-row.ts";
export {
  describeThemeSchedule,
  normalizeThemeSchedule,
  normalizeThemeScheduleRule,
  type ThemeSchedule,
  type ThemeScheduleRule,
} from "./rules.ts";
export {
  applyThemeScheduleNow,
  installThemeScheduleRuntime,
  markThemeScheduleOverride,
  type ThemeScheduleApplyResult,
} from "./runtime.ts";
export { ThemeScheduleEditor, type ThemeScheduleEditorOptions } from "./schedule-editor.ts";
export { runThemeScheduleSelfChecks } from "./self-checks.ts";
export { readThemeSchedule, saveThemeSchedule } from "./stored-schedule.ts";
