/**
 * Makes the schedule take effect while an account is open: applies the rule that holds, once for each of its turns, and leaves the look
 * alone until the next one.
 */
import {
  awaitedBrightness,
  type Brightness,
  keepBrightnessPlan,
  readBrightnessPlan,
  showAwaitedBrightness,
} from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { account, followSetting, isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { changeLook, fetchThemeLook, type LookResult, type NewLook, readThemeLook } from "../apply/index.ts";
import { findCuratedTheme, getCuratedThemeFileUrl, loadCuratedThemeManifest, loadUserTheme } from "../library/index.ts";
import { followOwnLook, isChosenElsewhere, noteOwnLook } from "./chosen-elsewhere.ts";
import { getThemeScheduleRuntime, noteInThemeSchedule } from "./device-record.ts";
import {
  type ActiveThemeScheduleRule,
  applyRuleBrightnessToDisplayUpdates,
  getActiveThemeScheduleRule,
  rulesInForce,
  type ThemeScheduleRule,
  themeScheduleTimeToMinutes,
} from "./rules.ts";
import { readThemeSchedule } from "./stored-schedule.ts";
import { enterAccountWindows } from "./windows.ts";

export type ThemeScheduleApplyResult =
  | { ok: true; status: "disabled" | "public" | "no-active-rule" | "canceled" }
  | { ok: true; status: "already-applied" | "applied"; ruleId: string }
  /** "load-failed": nothing has changed. "failed": the earlier look is back. The next check tries again. */
  | { ok: false; status: "load-failed" | "failed"; ruleId: string; error: string; isUnreached: boolean };

const MINUTE = 60_000;
/** Timers may be a little early. */
const MARGIN = 50;

const themeKey = ({ themeId, themeSource }: ThemeScheduleRule) => `${themeSource}:${themeId}`;

function isApplied(accountHash: string, { key }: ActiveThemeScheduleRule): boolean {
  const { lastAppliedKey, timezoneOffset } = getThemeScheduleRuntime(accountHash);
  return key === lastAppliedKey && timezoneOffset === new Date().getTimezoneOffset();
}

function noteApplied(accountHash: string, lastAppliedKey: string, reason: string): void {
  noteInThemeSchedule(accountHash, { lastAppliedKey, reason, timezoneOffset: new Date().getTimezoneOffset() });
}

/** No rule waits any more: the page follows the settings, and its next start knows what is to come. */
function settle(accountHash: string): void {
  const { themeBrightness } = getThemeScheduleRuntime(accountHash);
  const changes = rulesInForce(readThemeSchedule()).map((rule) => {
    const own: Brightness = rule.brightness === "dark" ? "" : rule.brightness;
    const known = rule.brightness ? own : (themeBrightness[themeKey(rule)] ?? null);
    return { minutes: themeScheduleTimeToMinutes(rule.time), brightness: known };
  });
  if (changes.length || readBrightnessPlan()) {
    keepBrightnessPlan(accountHash, changes.length ? { changes, settledAt: Date.now() } : null);
  }
  showAwaitedBrightness(null);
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

/** Applies the rule that holds when the change's turn has come, unless some window has done so. */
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
      // The settings have the new look by now.
      if (name === "desktop") showAwaitedBrightness(null);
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
    // Another window has applied it while this one waited. The page drops what it draws of the rule only for the saved look.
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
  noteOwnLook();
  const brightness = settingValue("brightness");
  if (rule.themeId && !rule.brightness) {
    const known = getThemeScheduleRuntime(accountHash).themeBrightness;
    const led = brightness === "dim" || brightness === "light" ? brightness : "";
    noteInThemeSchedule(accountHash, { themeBrightness: { ...known, [themeKey(rule)]: led } });
  }
  return { ok: true, status: "applied", ruleId: rule.id };
}

/** Applies the rule that holds now, if it isn't yet. That costs no request and no wait for other windows where there is nothing to do. */
export async function applyThemeScheduleNow(): Promise<ThemeScheduleApplyResult> {
  if (!themeSystemEnabled()) return { ok: true, status: "disabled" };
  if (isPublicPage()) return { ok: true, status: "public" };
  const { hash } = account;
  await enterAccountWindows(hash);
  if (account.hash !== hash) return { ok: true, status: "canceled" };
  const active = getActiveThemeScheduleRule(readThemeSchedule());
  let result: ThemeScheduleApplyResult;
  if (!active) result = { ok: true, status: "no-active-rule" };
  else if (isApplied(hash, active)) result = { ok: true, status: "already-applied", ruleId: active.rule.id };
  // Another window that comes to the same rule waits until this one has noted it.
  else result = await navigator.locks.request(`dovenix_schedule_${hash}`, () => applyWaitingRule(hash));
  if (result.status === "canceled" || account.hash !== hash) return result;
  // Without a network the rule still waits. What is known of it shows until then.
  if (result.status === "load-failed" && result.isUnreached) {
    showAwaitedBrightness(awaitedBrightness(readBrightnessPlan(hash)));
  } else settle(hash);
  return result;
}

/** Somebody has chosen a look by hand: the schedule leaves it alone until the next rule's time. */
export function markThemeScheduleOverride(reason = "manual"): void {
  const active = getActiveThemeScheduleRule(readThemeSchedule());
  if (!active) return;
  noteApplied(account.hash, active.key, reason);
  settle(account.hash);
}

/** Checks the schedule until the visit ends: now, with each rule, after a change of the schedule, and when people come back. */
export function installThemeScheduleRuntime(visit: AbortSignal): void {
  let seen = "";
  // The clock is asked, not trusted to run on: computers sleep, travel, and have their clocks set.
  const whatHolds = () =>
    `${getActiveThemeScheduleRule(readThemeSchedule())?.key ?? ""} ${new Date().getTimezoneOffset()}`;
  const check = async () => {
    seen = whatHolds();
    try {
      const result = await applyThemeScheduleNow();
      if (result.ok) return;
      console.warn("[Dovenix Theme Schedule]", result);
      // The network may wake later than the computer: the next minute tries again.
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
        if (whatHolds() !== seen) void check();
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
