import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { readAccountBrightness, showBrightness, storeBrightnessPlan } from "../../core/preferences/index.ts";
import { answers, FIRST, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { applySettingEvent, followSetting, settingValue } from "../../server/state/index.ts";
import { event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { applyThemeScheduleNow, installThemeScheduleRuntime, markThemeScheduleOverride } from "./runtime.ts";
import { followPendingLook } from "./start.ts";

const refused = new Set<string>();
/** What was saved, and which themes were requested */
const names = () => sent.map(({ fields }) => fields["proc"]).filter((name) => name !== "sync");
const isLight = () => document.body.classList.contains("light");

/** The server's answer when it is asked for the account's look */
let look: { updateSync?: object[]; settings?: object } = {};

function respond(): Response {
  const { proc = "" } = sent.at(-1)!.fields;
  if (refused.has(proc)) return Response.json({ success: "false", error: "No." });
  return Response.json({ success: "true", updateSync: [], ...(proc === "sync" && look) });
}

/** Light by day, dark by night */
const rules = [
  { id: "day", time: "07:00", themeSource: "none", brightness: "light" },
  { id: "night", time: "21:00", themeSource: "none", brightness: "dark" },
];
const setSchedule = (changed: object = {}) =>
  applySettingEvent("themeSchedule", JSON.stringify({ enabled: true, rules, ...changed }), false);

let visit: AbortController;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-10T12:00:30") });
  startSyncTest();
  refused.clear();
  look = {};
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

it("applies a rule once, and keeps what the user has chosen since until the next one", async () => {
  expect(await applyThemeScheduleNow()).toEqual({ ok: true, status: "no-active-rule" });
  await setSchedule();
  expect(await applyThemeScheduleNow()).toEqual({ ok: true, status: "applied", ruleId: "day" });
  expect([settingValue("brightness"), names()]).toEqual(["light", ["brightness"]]);
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "already-applied" });

  // Editing the rule makes it apply again, but it is overridden before that.
  await setSchedule({ rules: [{ ...rules[0], brightness: "dim" }, rules[1]] });
  markThemeScheduleOverride();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "already-applied" });
  vi.setSystemTime(new Date("2026-03-10T21:00:01"));
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied", ruleId: "night" });
  expect(settingValue("brightness")).toBe("");

  vi.spyOn(Date.prototype, "getTimezoneOffset").mockReturnValue(-999);
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied", ruleId: "night" });
});

it("keeps what another device has chosen since the rule started, but nothing older", async () => {
  /** Another device has chosen "dim", and this one only receives that now. */
  const chooseElsewhere = (moment: string, planned = "2026-03-01T12:00") => {
    const [brightness, themeSchedule] = [moment, planned].map((time) => new Date(time).getTime());
    const chosen = event(state.sync! + 1, { table: "settings", key: "brightness", value: "dim" });
    look = { updateSync: [chosen], settings: { _modified: { display: { brightness }, themes: { themeSchedule } } } };
  };
  const outcome = async () => [(await applyThemeScheduleNow()).status, settingValue("brightness")];
  await setSchedule();
  chooseElsewhere("2026-03-10T07:01");
  expect(await outcome()).toEqual(["already-applied", "dim"]);
  expect(names()).toEqual([]);

  // No device was in use when the night rule started.
  vi.setSystemTime(new Date("2026-03-10T22:00"));
  chooseElsewhere("2026-03-10T20:59");
  expect(await outcome()).toEqual(["applied", ""]);
  vi.setSystemTime(new Date("2026-03-11T12:00"));
  chooseElsewhere("2026-03-11T09:00", "2026-03-11T10:00");
  expect(await outcome()).toEqual(["applied", "light"]);

  // The look was set on this device, regardless of when.
  vi.setSystemTime(new Date("2026-03-11T22:00"));
  look = { settings: { _modified: { display: { brightness: Date.now() } } } };
  expect(await outcome()).toEqual(["applied", ""]);

  // Another device has applied the rule. The theme's window settings still have to be applied here.
  await setSchedule({ rules: [{ ...rules[1], themeSource: "user-saved", themeId: "harbour" }] });
  chooseElsewhere("2026-03-11T21:30");
  Object.assign(state.settings.themes, { selectedThemeSource: "user-saved", selectedThemeId: "harbour" });
  expect(await outcome()).toEqual(["load-failed", "dim"]);
});

it("changes nothing if the theme no longer exists, and tries again", async () => {
  await setSchedule({ rules: [{ ...rules[0], themeSource: "curated", themeId: "gone" }] });
  const gone = { ok: false, status: "load-failed", error: "Scheduled curated theme is unavailable." };
  expect(await applyThemeScheduleNow()).toMatchObject(gone);
  expect(await applyThemeScheduleNow()).toMatchObject(gone);
  expect(names()).toEqual([]);
  refused.add("brightness");
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ ok: false, status: "failed" });
  expect(settingValue("brightness")).toBeFalsy();
});

it("shows the brightness of a pending rule before the account has loaded, and only saves it together with the rule", async () => {
  const plan = {
    changes: [
      { minutes: 7 * 60, brightness: "light" as const },
      { minutes: 21 * 60, brightness: "" as const },
    ],
    settledAt: new Date("2026-03-09T23:00").getTime(),
  };
  storeBrightnessPlan(FIRST, plan);
  expect(readAccountBrightness()).toBe("light");
  followPendingLook(visit.signal);
  showBrightness("");
  expect([isLight(), sent]).toEqual([true, []]);
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "applied" });
  expect([isLight(), names()]).toEqual([true, ["brightness"]]);
  showBrightness("");
  expect(isLight()).toBe(false);
  // The next change is already known.
  vi.setSystemTime(new Date("2026-03-11T02:00"));
  expect(readAccountBrightness()).toBe("");
  vi.setSystemTime(new Date("2026-03-12T08:00"));
  expect(readAccountBrightness()).toBe("light");
});

it("follows the settings again if the pending rule has failed", async () => {
  storeBrightnessPlan(FIRST, { changes: [{ minutes: 0, brightness: "light" }], settledAt: 0 });
  followPendingLook(visit.signal);
  expect(isLight()).toBe(true);
  refused.add("brightness");
  await setSchedule();
  expect(await applyThemeScheduleNow()).toMatchObject({ status: "failed" });
  expect([isLight(), readAccountBrightness()]).toEqual([false, ""]);
});

it("checks the time every minute, and a changed schedule immediately", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-03-10T06:58:30") });
  installThemeScheduleRuntime(visit.signal);
  await setSchedule();
  await vi.waitFor(() => expect(localStorage.getItem(`dovenix_theme_schedule_${FIRST}`)).toContain("2026-03-09:night"));
  await vi.advanceTimersByTimeAsync(31_000);
  expect(settingValue("brightness")).toBeFalsy();
  // The computer was asleep.
  vi.setSystemTime(new Date("2026-03-10T09:30"));
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(settingValue("brightness")).toBe("light"));
});

it("tries again after a minute if the network returns later than the computer, but not after a refusal", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-03-10T12:00:30") });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const lose = () => Promise.reject(new TypeError("There is no network."));
  answers.unshift(lose, lose);
  installThemeScheduleRuntime(visit.signal);
  await setSchedule({ rules: [{ ...rules[0], themeSource: "user-saved", themeId: "harbour" }] });
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(2));
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(3));
  const loads = () => names().filter((name) => name === "user_theme_load").length;
  expect(loads()).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  // Waits for the check that this minute has started.
  await applyThemeScheduleNow();
  expect(loads()).toBe(2);
});
