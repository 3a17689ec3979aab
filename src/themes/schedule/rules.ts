/**
 * The rules by which an account's look changes with the time of day. Stored values are completed and sorted here.
 * Nothing in this file accesses the clock or the account.
 */
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { isPlainObject, type PlainObject, type ThemeDisplayUpdates, type ThemeSettingsUpdates } from "../file/index.ts";
import { themeIdOf } from "../library/index.ts";

export const THEME_SCHEDULE_MAX_RULES = 12;

const SOURCES = ["none", "curated", "user-saved"] as const;
/** "dark" is the default brightness, for which the setting is empty. */
const LEVELS = ["", "dark", "dim", "light"] as const;
const FIRST_TIME = "07:00";
const LATER_TIME = "19:00";

export interface ThemeScheduleRule {
  id: string;
  /** Only the boolean false disables a rule. */
  enabled: boolean;
  /** "HH:MM" in the device's local time */
  time: string;
  /** "none": the rule only changes the brightness. */
  themeSource: (typeof SOURCES)[number];
  themeId: string;
  /** "": the brightness of the theme */
  brightness: (typeof LEVELS)[number];
}

export interface ThemeSchedule {
  version: 1;
  enabled: boolean;
  /** Sorted by time */
  rules: ThemeScheduleRule[];
}

/** A rule as it may have been stored, with its position, and the time to use if it has none */
export type RawThemeScheduleRule = { [Field in keyof ThemeScheduleRule]?: unknown } & {
  index?: number;
  timeFallback?: string;
};

/**
 * The rule that applies at a given time. The key identifies this application of it: it changes every day, and after
 * each edit.
 */
export interface ActiveThemeScheduleRule {
  rule: ThemeScheduleRule;
  key: string;
  /** When the rule started to apply, in milliseconds */
  since: number;
}

function readThemeScheduleInput(value: unknown): PlainObject {
  if (typeof value !== "string") return isPlainObject(value) ? value : {};
  try {
    const read: unknown = JSON.parse(value);
    return isPlainObject(read) ? read : {};
  } catch {
    return {};
  }
}

function normalizeThemeScheduleTime(value: unknown, fallback: string): string {
  const [, hours = "", minutes = ""] = /^(\d{1,2}):(\d{2})$/.exec(String(value ?? "")) ?? [];
  const isTime = hours && Number(hours) < 24 && Number(minutes) < 60;
  return isTime ? `${hours.padStart(2, "0")}:${minutes}` : fallback;
}

/** In minutes after midnight */
export function themeScheduleTimeToMinutes(time: string): number {
  const [hours, minutes] = normalizeThemeScheduleTime(time, FIRST_TIME).split(":").map(Number);
  return 60 * hours! + minutes!;
}

function oneOf<Word extends string>(words: readonly Word[], value: string, otherwise: Word): Word {
  return words.find((word) => word === value) ?? otherwise;
}

/** Completes a rule. */
export function normalizeThemeScheduleRule(raw: RawThemeScheduleRule): ThemeScheduleRule {
  const themeSource = oneOf(SOURCES, String(raw.themeSource ?? "").trim(), "none");
  return {
    id: themeIdOf(raw.id) || `rule-${Date.now().toString(36)}-${raw.index ?? 0}`,
    enabled: raw.enabled !== false,
    time: normalizeThemeScheduleTime(raw.time, raw.timeFallback ?? FIRST_TIME),
    themeSource,
    themeId: themeSource === "none" ? "" : themeIdOf(raw.themeId),
    brightness: oneOf(
      LEVELS,
      String(raw.brightness ?? "")
        .trim()
        .toLowerCase(),
      "",
    ),
  };
}

/** Whether a rule changes anything */
export function isThemeScheduleRuleActionable({ brightness, themeId }: ThemeScheduleRule): boolean {
  return Boolean(brightness || themeId);
}

/** Creates a schedule from a stored object or text. If it can't be parsed, the schedule is empty and disabled. */
export function normalizeThemeSchedule(value: unknown): ThemeSchedule {
  const { enabled, rules } = readThemeScheduleInput(value);
  const normalized = (Array.isArray(rules) ? rules : [])
    .map((rule: unknown, index) =>
      normalizeThemeScheduleRule({
        ...(isPlainObject(rule) ? rule : {}),
        index,
        timeFallback: index ? LATER_TIME : FIRST_TIME,
      }),
    )
    .filter(isThemeScheduleRuleActionable)
    .slice(0, THEME_SCHEDULE_MAX_RULES);
  normalized.sort(
    (one, other) =>
      themeScheduleTimeToMinutes(one.time) - themeScheduleTimeToMinutes(other.time) || one.id.localeCompare(other.id),
  );
  const isOn = enabled === true || enabled === "true" || enabled === 1 || enabled === "1";
  return { version: 1, enabled: isOn, rules: normalized };
}

/** The text that the account stores */
export function serializeThemeSchedule(schedule: unknown): string {
  return JSON.stringify(normalizeThemeSchedule(schedule));
}

/** The rules that apply each day; none while the schedule is disabled */
export function activeRules(schedule: ThemeSchedule): ThemeScheduleRule[] {
  return schedule.enabled ? schedule.rules.filter((rule) => rule.enabled && isThemeScheduleRuleActionable(rule)) : [];
}

/** The latest rule whose time has come. Before the first one of the day, this is the last one of the previous day. */
export function getActiveThemeScheduleRule(value: unknown, moment = new Date()): ActiveThemeScheduleRule | null {
  const candidates = activeRules(normalizeThemeSchedule(value));
  const now = 60 * moment.getHours() + moment.getMinutes();
  const ofToday = candidates.findLast(({ time }) => themeScheduleTimeToMinutes(time) <= now);
  const rule = ofToday ?? candidates.at(-1);
  if (!rule) return null;
  const day = new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() - (ofToday ? 0 : 1));
  const twoDigits = (part: number) => String(part).padStart(2, "0");
  const date = [day.getFullYear(), twoDigits(day.getMonth() + 1), twoDigits(day.getDate())].join("-");
  const { brightness, id, themeId, themeSource, time } = rule;
  const since = new Date(day).setMinutes(themeScheduleTimeToMinutes(time));
  return { rule, since, key: [date, id, time, themeSource, themeId, brightness].join(":") };
}

/** The changes of the page: those of the rule's theme, with the rule's own brightness */
export function applyRuleBrightnessToDisplayUpdates(
  { brightness }: Pick<ThemeScheduleRule, "brightness">,
  conversion?: { updates?: Pick<NonNullable<ThemeSettingsUpdates["updates"]>, "display"> | null },
): ThemeDisplayUpdates {
  const display = conversion?.updates?.display;
  const updates: ThemeDisplayUpdates = { set: { ...display?.set }, delete: [...(display?.delete ?? [])] };
  if (!brightness) return updates;
  delete updates.set.brightness;
  updates.delete = updates.delete.filter((key) => key !== "brightness");
  if (brightness === "dark") updates.delete.push("brightness");
  else updates.set.brightness = brightness;
  return updates;
}

/** The schedule in one line */
export function describeThemeSchedule(value: unknown): string {
  const { enabled, rules } = normalizeThemeSchedule(value);
  const count = rules.length;
  const texts = enabled
    ? [
        "[[On, but no times yet. =thsonn]]",
        "[[Schedule on with {count} daily event. =thm269]]",
        "[[Schedule on with {count} daily events. =thsonm]]",
      ]
    : ["[[Off. =thm132]]", "[[Off, with {count} saved event. =thsof1]]", "[[Off, with {count} saved events. =thsofm]]"];
  return fill(lang(texts[Math.min(count, 2)]!), { count });
}
