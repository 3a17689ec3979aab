import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { applySettingEvent, settingValue } from "../../server/state/index.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { normalizeSavedThemeEntry } from "../library/index.ts";
import { ThemeScheduleEditor } from "./index.ts";
import { readThemeSchedule } from "./stored-schedule.ts";

const rules = [
  { id: "late", time: "21:00", themeSource: "user-saved", themeId: "gruen", brightness: "" },
  { id: "early", time: "07:00", themeSource: "none", brightness: "light" },
];
const store = (value: object) => applySettingEvent("themeSchedule", JSON.stringify(value), false);
const grün = normalizeSavedThemeEntry({ id: "gruen", name: "Grün" })!;

let visit: AbortController;
let editor: ThemeScheduleEditor;
let server: PromiseWithResolvers<void>;

const find = <Found extends HTMLElement>(selector: string) => editor.element.querySelector<Found>(selector)!;
const rows = () => [...editor.element.querySelectorAll<HTMLElement>(".theme-schedule-rule")];
const status = () => find(".themeScheduleStatus").textContent;
const press = (text: string) =>
  [...document.querySelectorAll("button")].find((button) => button.textContent === text)!.click();

function change(field: HTMLInputElement | HTMLSelectElement, value: string): void {
  field.value = value;
  field.dispatchEvent(new Event("change", { bubbles: true }));
}

beforeEach(async () => {
  startSyncTest();
  state.featureFlags = { themeSystem: true };
  state.settings.themes = {};
  visit = new AbortController();
  server = Promise.withResolvers();
  await store({ enabled: true, rules });
  const tabs = [{ id: "user-saved", themes: [grün] }];
  editor = new ThemeScheduleEditor({ pickerTabs: async () => tabs }, visit.signal);
  document.body.append(editor.element);
});
afterEach(() => {
  visit.abort();
  editor.element.remove();
  leaveAccount();
});

/** The server stores what it receives when the test allows it. */
function answerSave(): void {
  answers.push(async () => {
    const themeSchedule = sent.at(-1)!.fields["schedule"]!;
    await server.promise;
    return Response.json({ success: "true", updateSync: [], settings: { themes: { themeSchedule } } });
  });
}

it("shows the rules immediately, and adds names from the library without losing an edit", () => {
  press("Add a time");
  expect(rows().map((row) => row.querySelector(".themeRuleTheme")!.textContent)).toEqual([
    ...["No theme", "My Themes", "No theme"],
  ]);
  editor.showThemes({ curated: [], userSaved: [grün] });
  expect([rows().length, find(".themeRuleTheme[data-theme-id=gruen]").ariaLabel]).toEqual([3, "Theme: Grün"]);
  editor.showThemes({ curated: [], userSaved: [] });
  expect(find(".theme-schedule-rule-unavailable").textContent).toContain("Unavailable theme: gruen");
});

it("makes the focus visible in a new line, and keeps the remove button clear of the panel's scrollbar", () => {
  press("Add a time");
  const stops = [...rows().at(-1)!.querySelectorAll<HTMLElement>("input, button, select, [tabindex]")];
  expect(stops).toHaveLength(5);
  for (const stop of stops) {
    stop.focus();
    expect(stop.classList).toContain("focus");
  }
  // The icon is aligned with the edge of the list; the button itself extends slightly beyond it.
  const [cross, list] = [stops.at(-1)!, find(".themeRules")].map((element) => element.getBoundingClientRect().right);
  expect(cross! - list!).toBeLessThan(5);
});

it("offers to save only if the schedule is active or was edited", async () => {
  const save = [...editor.element.querySelectorAll("button")].find((button) => button.textContent === "Save")!;
  expect(save.hidden).toBe(false);
  save.focus();
  await store({ enabled: false, rules });
  expect([save.hidden, document.activeElement!.textContent]).toEqual([true, "Add a time"]);
  press("Add a time");
  expect(save.hidden).toBe(false);
});

it("keeps edits made while saving, and adopts changes of another window", async () => {
  answerSave();
  change(find<HTMLInputElement>("input"), "08:15");
  press("Save");
  await vi.waitFor(() => expect(sent.length).toBe(1));
  change(find<HTMLSelectElement>("select"), "dim");
  server.resolve();
  const saved = { time: "08:15", brightness: "light" };
  await vi.waitFor(() => expect(readThemeSchedule().rules[0]).toMatchObject(saved));
  await vi.waitFor(() => expect(status()).toBe("Schedule has unsaved changes."));
  expect(find<HTMLSelectElement>("select").value).toBe("dim");

  await store({ enabled: true, rules: [rules[0]] });
  expect([rows().length, status()]).toEqual([1, "The schedule was changed in another window."]);
});

it("keeps the focus if the user continues while the schedule is saved", async () => {
  answerSave();
  press("Save");
  const time = find("input");
  time.focus();
  server.resolve();
  await vi.waitFor(() => expect(status()).toBe("The schedule is saved."));
  expect(document.activeElement).toBe(time);
});

it("keeps the form if the server refuses it, and allows no thirteenth time", async () => {
  answers.push(() => Response.json({ success: "false", error: "Not now." }));
  const before = settingValue("themeSchedule");
  const off = new KeyboardEvent("keydown", { key: "ArrowLeft", bubbles: true });
  find("#themeScheduleToggle ._xyselect-handle").focus();
  document.activeElement!.dispatchEvent(off);
  await vi.waitFor(() => expect(status()).toBe("Not now."));
  expect([settingValue("themeSchedule"), find(".themeRules").hidden]).toEqual([before, true]);
  for (let count = rows().length; count < 13; count++) press("Add a time");
  expect([rows().length, status()]).toEqual([12, "You can add up to 12 times."]);
});

it("lets the user choose a theme for a time, or none", async () => {
  const theme = () => find(".theme-schedule-rule:first-child .themeRuleTheme").dataset["themeId"];
  find(".themeRuleTheme").click();
  await vi.waitFor(() => press("Use this theme"));
  await vi.waitFor(() => expect(theme()).toBe("gruen"));
  find(".themeRuleTheme").click();
  await vi.waitFor(() => press("No theme change"));
  await vi.waitFor(() => expect(theme()).toBe(""));
});
