/**
 * What others may use of `src/themes/schedule/`. It is loaded once there is a schedule, or somebody looks at one; only `start.ts` comes
 * with the page.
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
