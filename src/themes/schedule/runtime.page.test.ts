import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { keepBrightnessPlan, readAccountBrightness, showBrightness } from "../../core/preferences/index.ts";
import { answers, FIRST, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { followSetting, settingValue, takeSettingEvent } from "../../server/state/index.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { applyThemeScheduleNow, installThemeScheduleRuntime, markThemeScheduleOverride } from "./runtime.ts";
import { followAwaitedLook } from "./start.ts";

const refused = new Set<string>();
const names = () => sent.map(({ fields }) => fields["proc"]);
const isLight = () => document.body.classList.contains("light");

function respond(): Response {
  const { proc = "" } = sent.at(-1)!.fields;
  return Response.json(refused.has(proc) ? { success: "false", error: "No." } : { success: "true", updateSync: [] });
}

/** Light by day, dark by night. */
const rules = [
  { id: "day", time: "07:00", themeSource: "none", brightness: "light" },
  { id: "night", time: "21:00", themeSource: "none", brightness: "dark" },
];
const setSchedule = (changed: object = {}) =>
  takeSettingEvent("themeSchedule", JSON.stringify({ enabled: true, rules, ...changed }), false);

let visit: AbortController;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-10T12:00:30") });
  startSyncTest();
  refused.clear();
  answers.push(...new Array<typeof respond>(99).fill(respond));
  state.featureFlags = { themeSystem: true };
  state.settings.display = {};
  state.settings.themes = {};
  visit = new AbortController();
  followSetting("brightness", showBrightness, visit.signal);
});
afterEach(() => {
  visit.abort();
  leaveAccount();
  localStorage.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("applies a rule once, and leaves alone what somebody has chosen since, until the next one", async () => {
  expect(await applyThemeScheduleNow()).toEqual({ ok: true, status: "no-active-rule" });
  await setSchedule();
  expect(await applyThemeScheduleNow()).toEqual({ ok: true, status: "applied", ruleId: "day" });
  expect([settingValue("brightness"), names()]).toEqual(["light", ["brightness"]]);
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "already-applied" });

  // An edit of the rule is another turn of it, which is overruled before it is applied.
  await setSchedule({ rules: [{ ...rules[0], brightness: "dim" }, rules[1]] });
  markThemeScheduleOverride();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "already-applied" });
  vi.setSystemTime(new Date("2026-03-10T21:00:01"));
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied", ruleId: "night" });
  expect(settingValue("brightness")).toBe("");

  vi.spyOn(Date.prototype, "getTimezoneOffset").mockReturnValue(-999);
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied", ruleId: "night" });
});

it("changes nothing for a theme that is gone, and tries again", async () => {
  await setSchedule({ rules: [{ ...rules[0], themeSource: "curated", themeId: "gone" }] });
  const gone = { ok: false, status: "load-failed", error: "Scheduled curated theme is unavailable." };
  expect(await applyThemeScheduleNow()).toMatchObject(gone);
  expect(await applyThemeScheduleNow()).toMatchObject(gone);
  expect(sent).toEqual([]);
  refused.add("brightness");
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ ok: false, status: "failed" });
  expect(settingValue("brightness")).toBeFalsy();
});

it("draws the brightness of a rule that waits, before the account is there, and saves it with the rule alone", async () => {
  const plan = {
    changes: [
      { minutes: 7 * 60, brightness: "light" as const },
      { minutes: 21 * 60, brightness: "" as const },
    ],
    settledAt: new Date("2026-03-09T23:00").getTime(),
  };
  keepBrightnessPlan(FIRST, plan);
  expect(readAccountBrightness()).toBe("light");
  followAwaitedLook(visit.signal);
  showBrightness("");
  expect([isLight(), sent]).toEqual([true, []]);
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied" });
  expect([isLight(), names()]).toEqual([true, ["brightness"]]);
  showBrightness("");
  expect(isLight()).toBe(false);
  // The next change is known already.
  vi.setSystemTime(new Date("2026-03-11T02:00"));
  expect(readAccountBrightness()).toBe("");
  vi.setSystemTime(new Date("2026-03-12T08:00"));
  expect(readAccountBrightness()).toBe("light");
});

it("follows the settings again when the rule that waited has failed", async () => {
  keepBrightnessPlan(FIRST, { changes: [{ minutes: 0, brightness: "light" }], settledAt: 0 });
  followAwaitedLook(visit.signal);
  expect(isLight()).toBe(true);
  refused.add("brightness");
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "failed" });
  expect([isLight(), readAccountBrightness()]).toEqual([false, ""]);
});

it("asks the clock each minute, and looks at a changed schedule at once", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-03-10T06:58:30") });
  installThemeScheduleRuntime(visit.signal);
  await setSchedule();
  await vi.waitFor(() => expect(localStorage.getItem(`dovenix_theme_schedule_${FIRST}`)).toContain("2026-03-09:night"));
  await vi.advanceTimersByTimeAsync(31_000);
  expect(settingValue("brightness")).toBeFalsy();
  // The computer has slept.
  vi.setSystemTime(new Date("2026-03-10T09:30"));
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(settingValue("brightness")).toBe("light"));
});

it("tries again a minute later when the network wakes after the computer, and not after a refusal", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-03-10T12:00:30") });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const lose = () => Promise.reject(new TypeError("There is no network."));
  answers.unshift(lose, lose);
  installThemeScheduleRuntime(visit.signal);
  await setSchedule({ rules: [{ ...rules[0], themeSource: "user-saved", themeId: "harbour" }] });
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(2));
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(3));
  expect(answers).toHaveLength(98);
  await vi.advanceTimersByTimeAsync(60_000);
  // Whatever the minute has begun comes first.
  await applyThemeScheduleNow();
  expect(answers).toHaveLength(97);
});
