/** What others may use of `src/themes/schedule/`. */
export {
  describeThemeSchedule,
  normalizeThemeSchedule,
  normalizeThemeScheduleRule,
  type ThemeSchedule,
  type ThemeScheduleRule,
} from "./rules.ts";
export type { ScheduleThemes, ThemeScheduleEditor, ThemeScheduleEditorOptions } from "./schedule-editor.ts";
