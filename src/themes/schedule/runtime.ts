/**
 * Applies the schedule while an account is open: each rule once when it starts, after which the look isn't touched
 * until the next one.
 */
import {
  type Brightness,
  pendingBrightness,
  readBrightnessPlan,
  showPendingBrightness,
  storeBrightnessPlan,
} from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { account, followSetting, isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { changeLook, fetchThemeLook, type LookResult, type NewLook, readThemeLook } from "../apply/index.ts";
import { findCuratedTheme, getCuratedThemeFileUrl, loadCuratedThemeManifest, loadUserTheme } from "../library/index.ts";
import { followOwnLook, isChosenElsewhere, rememberOwnLook } from "./chosen-elsewhere.ts";
import { getThemeScheduleRuntime, updateThemeScheduleRecord } from "./device-record.ts";
import {
  type ActiveThemeScheduleRule,
  activeRules,
  applyRuleBrightnessToDisplayUpdates,
  getActiveThemeScheduleRule,
  type ThemeScheduleRule,
  themeScheduleTimeToMinutes,
} from "./rules.ts";
import { readThemeSchedule } from "./stored-schedule.ts";
import { registerAccountWindow } from "./windows.ts";

export type ThemeScheduleApplyResult =
  | { ok: true; status: "disabled" | "public" | "no-active-rule" | "canceled" }
  | { ok: true; status: "already-applied" | "applied"; ruleId: string }
  /** "load-failed": nothing has changed. "failed": the earlier look was restored. The next check tries again. */
  | { ok: false; status: "load-failed" | "failed"; ruleId: string; error: string; isUnreached: boolean };

const MINUTE = 60_000;
/** Timers may fire slightly early. */
const MARGIN = 50;

const themeKey = ({ themeId, themeSource }: ThemeScheduleRule) => `${themeSource}:${themeId}`;

function isApplied(accountHash: string, { key }: ActiveThemeScheduleRule): boolean {
  const { lastAppliedKey, timezoneOffset } = getThemeScheduleRuntime(accountHash);
  return key === lastAppliedKey && timezoneOffset === new Date().getTimezoneOffset();
}

function noteApplied(accountHash: string, lastAppliedKey: string, reason: string): void {
  updateThemeScheduleRecord(accountHash, { lastAppliedKey, reason, timezoneOffset: new Date().getTimezoneOffset() });
}

/** No rule is pending any more: the page follows the settings, and the next changes are stored for its next start. */
function settle(accountHash: string): void {
  const { themeBrightness } = getThemeScheduleRuntime(accountHash);
  const changes = activeRules(readThemeSchedule()).map((rule) => {
    const own: Brightness = rule.brightness === "dark" ? "" : rule.brightness;
    const known = rule.brightness ? own : (themeBrightness[themeKey(rule)] ?? null);
    return { minutes: themeScheduleTimeToMinutes(rule.time), brightness: known };
  });
  if (changes.length || readBrightnessPlan()) {
    storeBrightnessPlan(accountHash, changes.length ? { changes, settledAt: Date.now() } : null);
  }
  showPendingBrightness(null);
}

async function loadScheduledTheme({ themeId: id, themeSource: source }: ThemeScheduleRule): Promise<NewLook> {
  if (source === "curated") {
    const theme = findCuratedTheme(await loadCuratedThemeManifest(), id);
    if (!theme) throw new Error(lang("[[Scheduled curated theme is unavailable. =thm320]]"));
    return fetchThemeLook(getCuratedThemeFileUrl(theme), { source, id });
  }
  if (source === "user-saved") {
    const { themeFile } = await loadUserTheme(id);
    if (!themeFile) throw new Error(lang("[[Scheduled saved theme could not be loaded. =thm322]]"));
    return readThemeLook(themeFile, { source, id });
  }
  const nothing = { set: {}, delete: [] };
  return { updates: { target: "private", display: nothing, desktop: nothing, assets: {} } };
}

async function scheduledLook(rule: ThemeScheduleRule): Promise<NewLook> {
  const { selection, updates } = await loadScheduledTheme(rule);
  const display = applyRuleBrightnessToDisplayUpdates(rule, { updates });
  return { updates: { ...updates, display }, ...(selection && { selection }) };
}

/** Applies the current rule when it is the change's turn, unless another window has done so. */
async function applyWaitingRule(accountHash: string): Promise<ThemeScheduleApplyResult> {
  let active: ActiveThemeScheduleRule | null = null;
  let isOverruled = false;
  const result: LookResult = await changeLook({
    async look() {
      active = getActiveThemeScheduleRule(readThemeSchedule());
      if (!active || isApplied(accountHash, active)) return undefined;
      isOverruled = await isChosenElsewhere(active);
      return isOverruled ? undefined : scheduledLook(active.rule);
    },
    onStep({ name }) {
      // By now, the settings contain the new look.
      if (name === "desktop") showPendingBrightness(null);
    },
  });
  const applied = active as ActiveThemeScheduleRule | null;
  if (result.status === "canceled") return { ok: true, status: "canceled" };
  if (!applied) return { ok: true, status: "no-active-rule" };
  const { key, rule } = applied;
  if (isOverruled) {
    noteApplied(accountHash, key, "elsewhere");
    return { ok: true, status: "already-applied", ruleId: rule.id };
  }
  if (result.status === "unneeded") {
    // Another window has applied it in the meantime. The page must have the saved look before it stops showing the
    // rule's brightness.
    await account.proc.sync.pingUpdate?.({ force: true });
    return { ok: true, status: "already-applied", ruleId: rule.id };
  }
  if (result.status === "failed") {
    const { before, error } = result;
    const hasNoAnswer = (reason: unknown) => reason instanceof ProcedureError && !reason.isFinal;
    return {
      ok: false,
      status: before ? "failed" : "load-failed",
      ruleId: rule.id,
      error: error.message || lang("[[Theme schedule could not be applied. =thm327]]"),
      isUnreached: error instanceof TypeError || hasNoAnswer(error) || hasNoAnswer(error.cause),
    };
  }
  noteApplied(accountHash, key, "schedule");
  rememberOwnLook();
  const brightness = settingValue("brightness");
  if (rule.themeId && !rule.brightness) {
    const known = getThemeScheduleRuntime(accountHash).themeBrightness;
    const led = brightness === "dim" || brightness === "light" ? brightness : "";
    updateThemeScheduleRecord(accountHash, { themeBrightness: { ...known, [themeKey(rule)]: led } });
  }
  return { ok: true, status: "applied", ruleId: rule.id };
}

/**
 * Applies the current rule if that hasn't been done. If there is nothing to do, this needs no request and doesn't wait
 * for other windows.
 */
export async function applyThemeScheduleNow(): Promise<ThemeScheduleApplyResult> {
  if (!themeSystemEnabled()) return { ok: true, status: "disabled" };
  if (isPublicPage()) return { ok: true, status: "public" };
  const { hash } = account;
  await registerAccountWindow(hash);
  if (account.hash !== hash) return { ok: true, status: "canceled" };
  const active = getActiveThemeScheduleRule(readThemeSchedule());
  let result: ThemeScheduleApplyResult;
  if (!active) result = { ok: true, status: "no-active-rule" };
  else if (isApplied(hash, active)) result = { ok: true, status: "already-applied", ruleId: active.rule.id };
  // Another window with the same rule waits until this one has recorded it.
  else result = await navigator.locks.request(`dovenix_schedule_${hash}`, () => applyWaitingRule(hash));
  if (result.status === "canceled" || account.hash !== hash) return result;
  // Without a network, the rule stays pending, and its known brightness is shown until then.
  if (result.status === "load-failed" && result.isUnreached) {
    showPendingBrightness(pendingBrightness(readBrightnessPlan(hash)));
  } else settle(hash);
  return result;
}

/** Call this when the user has changed the look: the schedule doesn't change it until the next rule starts. */
export function markThemeScheduleOverride(reason = "manual"): void {
  const active = getActiveThemeScheduleRule(readThemeSchedule());
  if (!active) return;
  noteApplied(account.hash, active.key, reason);
  settle(account.hash);
}

/**
 * Checks the schedule until the visit ends: now, when each rule starts, after a change of the schedule, and when the
 * user returns to the page.
 */
export function installThemeScheduleRuntime(visit: AbortSignal): void {
  let seen = "";
  // Compares the current time instead of relying on timers, because computers sleep, change time zones, and have their
  // clocks adjusted.
  const describeActiveRule = () =>
    `${getActiveThemeScheduleRule(readThemeSchedule())?.key ?? ""} ${new Date().getTimezoneOffset()}`;
  const check = async () => {
    seen = describeActiveRule();
    try {
      const result = await applyThemeScheduleNow();
      if (result.ok) return;
      console.warn("[Dovenix Theme Schedule]", result);
      // The network may return later than the computer wakes up, so the next minute tries again.
      if (result.status === "load-failed" && result.isUnreached) seen = "";
    } catch (error) {
      console.warn("[Dovenix Theme Schedule] Apply skipped.", error);
    }
  };
  followOwnLook(visit);
  let timer: ReturnType<typeof setTimeout>;
  const waitForMinute = () => {
    timer = setTimeout(
      () => {
        if (describeActiveRule() !== seen) void check();
        waitForMinute();
      },
      MINUTE - (Date.now() % MINUTE) + MARGIN,
    );
  };
  followSetting("themeSchedule", () => void check(), visit);
  document.addEventListener("visibilitychange", () => document.hidden || void check(), { signal: visit });
  waitForMinute();
  visit.addEventListener("abort", () => clearTimeout(timer), { once: true });
}
