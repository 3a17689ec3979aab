/** Checks the schedule's rules, as part of the self-test on the settings page. */
import type { ThemeSelfCheck } from "../library/index.ts";
import { applyRuleBrightnessToDisplayUpdates, getActiveThemeScheduleRule, normalizeThemeSchedule } from "./rules.ts";

const SAMPLE = {
  enabled: true,
  rules: [
    { id: "evening", time: "20:00", themeSource: "curated", themeId: "vanilla", brightness: "dim" },
    { id: "morning", time: "08:00", themeSource: "none", brightness: "light" },
  ],
};

export function runThemeScheduleSelfChecks(): ThemeSelfCheck[] {
  const ids = normalizeThemeSchedule(SAMPLE).rules.map(({ id }) => id);
  const activeAt = (moment: string) => getActiveThemeScheduleRule(SAMPLE, new Date(moment))?.rule.id;
  const [morning, late] = ["2026-06-22T09:30:00", "2026-06-22T23:00:00"].map(activeAt);
  const themed = { set: { backgroundBrightness: "80", brightness: "light" }, delete: [] };
  const display = applyRuleBrightnessToDisplayUpdates({ brightness: "dark" }, { updates: { display: themed } });
  const isDark = !("brightness" in display.set) && display.delete.includes("brightness");
  return [
    { name: "theme schedule sorts its rules by time", ok: ids.join() === "morning,evening", details: { ids } },
    {
      name: "theme schedule selects the active time-of-day rule",
      ok: morning === "morning" && late === "evening",
      details: { morning, late },
    },
    {
      name: "theme schedule lays a rule's brightness over that of its theme",
      ok: display.set.backgroundBrightness === "80" && isDark,
      details: display,
    },
  ];
}
