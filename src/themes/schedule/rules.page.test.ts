import { expect, it } from "vitest";
import {
  applyRuleBrightnessToDisplayUpdates,
  describeThemeSchedule,
  getActiveThemeScheduleRule,
  normalizeThemeSchedule,
  serializeThemeSchedule,
} from "./rules.ts";
import { runThemeScheduleSelfChecks } from "./self-checks.ts";

const dim = { brightness: "dim" };
const idAt = (schedule: unknown, moment: string) => getActiveThemeScheduleRule(schedule, new Date(moment))?.rule.id;

it("parses any stored value, and keeps only rules that change something", () => {
  for (const value of [undefined, "", "{", "null", "[1]", [dim], 7]) {
    expect(normalizeThemeSchedule(value)).toEqual({ version: 1, enabled: false, rules: [] });
  }
  for (const [enabled, isOn] of [
    [true, true],
    ["true", true],
    [1, true],
    ["1", true],
    ["yes", false],
    [2, false],
  ]) {
    expect(normalizeThemeSchedule({ enabled }).enabled, String(enabled)).toBe(isOn);
  }
  const rules = [
    null,
    { themeSource: "curated", themeId: "!" },
    { id: "Morning Rule!", time: "7:05", themeSource: "elsewhere", themeId: "dew", brightness: " DIM " },
    { id: "a - b", time: "24:00", enabled: "false", themeSource: "user-saved", themeId: "Abend Licht" },
    { id: "?", time: "0705", ...dim },
  ];
  const schedule = normalizeThemeSchedule(JSON.stringify({ rules }));
  expect(schedule.rules).toMatchObject([
    { id: "morning-rule", time: "07:05", themeSource: "none", themeId: "", brightness: "dim" },
    { id: "a---b", time: "19:00", enabled: true, themeId: "abend-licht" },
    { id: expect.stringMatching(/^rule-.+-4$/), time: "19:00" },
  ]);
  expect(normalizeThemeSchedule(serializeThemeSchedule(schedule))).toEqual(schedule);
});

it("keeps the first twelve rules, whatever their times", () => {
  const rules = Array.from({ length: 15 }, (_, place) => ({ id: `r${place}`, time: `${20 - place}:00`, ...dim }));
  const ids = normalizeThemeSchedule({ rules }).rules.map(({ id }) => id);
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([12, "r11", "r0"]);
});

it("finds the current rule, even before the first one of the day, and identifies its application", () => {
  const rules = [
    { id: "night", time: "21:00", themeSource: "curated", themeId: "space-suit" },
    { id: "day", time: "07:00", brightness: "light" },
    { id: "off", time: "12:00", enabled: false, ...dim },
  ];
  const schedule = { enabled: true, rules };
  expect(getActiveThemeScheduleRule(schedule, new Date("2026-03-01T05:00:59"))?.key).toBe(
    "2026-02-28:night:21:00:curated:space-suit:",
  );
  expect(getActiveThemeScheduleRule(schedule, new Date("2026-03-01T07:00:00"))?.key).toBe(
    "2026-03-01:day:07:00:none::light",
  );
  expect(idAt(schedule, "2026-03-01T13:00")).toBe("day");
  expect(idAt({ ...schedule, enabled: false }, "2026-03-01T13:00")).toBeUndefined();
  expect(idAt({ enabled: true, rules: [rules[2]] }, "2026-03-01T13:00")).toBeUndefined();
  const twins = ["b", "a"].map((id) => ({ id, time: "08:00", ...dim }));
  expect(idAt({ enabled: true, rules: twins }, "2026-03-01T08:00")).toBe("b");
});

it("overrides a theme's brightness with that of the rule, and changes nothing else", () => {
  const display = { set: { brightness: "light", backgroundBlur: "4" }, delete: ["mixBlendMode" as const] };
  const laid = (brightness: "" | "dark" | "dim") =>
    applyRuleBrightnessToDisplayUpdates({ brightness }, { updates: { display } });
  expect(laid("")).toEqual(display);
  expect(laid("dim")).toEqual({ ...display, set: { brightness: "dim", backgroundBlur: "4" } });
  expect(laid("dark")).toEqual({ set: { backgroundBlur: "4" }, delete: ["mixBlendMode", "brightness"] });
  expect(runThemeScheduleSelfChecks().filter(({ ok }) => !ok)).toEqual([]);
});

it("describes the schedule in one line", () => {
  const text = (enabled: boolean, count: number) =>
    describeThemeSchedule({ enabled, rules: new Array(count).fill(dim) });
  expect([text(true, 1), text(true, 2), text(false, 0), text(false, 3)]).toEqual([
    "Schedule on with 1 daily event.",
    "Schedule on with 2 daily events.",
    "Off.",
    "Off, with 3 saved events.",
  ]);
});
