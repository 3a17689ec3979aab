import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent } from "../requests/account-fixture.ts";
import { previewSetting, saveSetting, sendSettings } from "../state/setting-saver.ts";
import { followSetting, settingsLoaded, settingValue } from "../state/setting-values.ts";
import { startSaves, unsavedCount } from "../state/unsaved.ts";
import { answerNext, event, startSyncTest, state } from "./sync-fixture.ts";

let ended: AbortController;
/** The values of the safeguard that the page has shown, including the first */
let shown: unknown[];

const NAME = "notEmptyFolderSafeguard";
const notice = () => document.querySelector("#hard_message")?.textContent;
const chosen = (seq: number, value: unknown, key: string = NAME) => event(seq, { table: "settings", key, value });
const postedValues = () => sent.map(({ fields }) => fields["value"]);

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  ended = new AbortController();
  startSyncTest();
  state.settings.config[NAME] = 0;
  shown = [];
  followSetting(NAME, (value) => shown.push(value), ended.signal);
});
afterEach(() => {
  ended.abort();
  leaveAccount();
  document.querySelector("#hard_message_backdrop")?.remove();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("applies each choice immediately and sends only the last one, a second later", async () => {
  const saves = [1, 0, 1].map((value) => {
    vi.advanceTimersByTime(900);
    return saveSetting(NAME, value);
  });
  expect([shown, sent, unsavedCount()]).toEqual([[0, 1, 0, 1], [], 1]);
  answerNext({ sync_id: 111, updateSync: [chosen(11, 1)] });
  vi.advanceTimersByTime(1000);
  expect(await Promise.all(saves)).toEqual([true, true, true]);
  expect(sent.map(({ fields }) => fields)).toMatchObject([{ proc: NAME, value: "1", sync: "10" }]);
  expect([shown.length, state.sync, unsavedCount()]).toEqual([4, 11, 0]);
});

it("restores the previous value if the server refuses a choice, and tells the user", async () => {
  const save = saveSetting(NAME, 1);
  answerNext({ success: "false" });
  expect([await sendSettings(), await save, shown]).toEqual([false, false, [0, 1, 0]]);
  expect(notice()).toContain("previous choice is still active");

  document.querySelector("#hard_message_backdrop")!.remove();
  answerNext({ success: "false" });
  saveSetting("language", "de", { stays: true, reportsFailure: false });
  expect([await sendSettings(), settingValue("language"), notice()]).toEqual([false, "de", undefined]);
});

it("keeps choices that are waiting or being dragged when other values arrive", async () => {
  void saveSetting(NAME, 1);
  previewSetting("backgroundBlur", 7);
  answerNext({ updateSync: [chosen(11, 0), chosen(12, 3, "backgroundBlur")] });
  await state.proc.sync.pingUpdate!({ force: true });
  await state.proc.sync.settled!();
  expect([state.sync, settingValue(NAME), settingValue("backgroundBlur")]).toEqual([12, 1, 7]);

  // A save of a display setting is answered with all settings, which don't contain these two choices yet.
  void saveSetting("mixBlendMode", "screen");
  const settings = {
    config: { [NAME]: 0 },
    display: { backgroundBlur: 3, mixBlendMode: "screen", stackBrightness: 80 },
  };
  answerNext({ success: "false" });
  answerNext({ sync_id: 113, updateSync: [chosen(13, "screen", "mixBlendMode")], settings } as object);
  await sendSettings();
  expect(sent.at(-1)!.fields).toMatchObject({ proc: "mixBlendMode", scene: "display", key: "mixBlendMode" });
  expect(
    ["mixBlendMode", "stackBrightness", "backgroundBlur", NAME].map((name) => settingValue(name as never)),
  ).toEqual(["screen", 80, 7, 0]);
  void saveSetting("backgroundBlur", 3);
  expect([settingValue("backgroundBlur"), unsavedCount()]).toEqual([3, 0]);
});

it("applies the choice that is last in the account's log", async () => {
  const server = new EventTarget();
  const answer = Response.json({ success: "true", sync_id: 111, updateSync: [] });
  answers.push(() => new Promise((resolve) => server.addEventListener("answer", () => resolve(answer))));
  const save = saveSetting(NAME, 1);
  const all = sendSettings();
  // A ping returns this page's choice before its own answer arrives, followed by the choice of another window.
  await state.proc.sync.generalUpdate!({ updateSync: [chosen(11, 1), chosen(12, 0)] });
  expect(shown).toEqual([0, 1]);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  server.dispatchEvent(new Event("answer"));
  expect([await save, await all, shown]).toEqual([true, true, [0, 1, 0]]);
});

it("keeps a choice that couldn't be sent, and later sends only the last one again", async () => {
  const lose = () => Promise.reject(new TypeError("The connection dropped."));
  const attempt = async (value: number) => {
    answers.push(lose, lose);
    const save = saveSetting(NAME, value);
    vi.advanceTimersByTime(1000);
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    await vi.advanceTimersByTimeAsync(1000);
    return save;
  };
  expect([await attempt(1), unsavedCount(), settingValue(NAME)]).toEqual([false, 1, 1]);
  expect(notice()).toContain("can’t reach");
  expect([await attempt(0), unsavedCount()]).toEqual([false, 1]);
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect([postedValues(), unsavedCount()]).toEqual([["1", "1", "0", "0", "0"], 0]));
});

it("sends waiting choices when the account is closed, without affecting the next account", async () => {
  const save = saveSetting(NAME, 1);
  previewSetting("backgroundBlur", 7);
  void startSaves();
  leaveAccount();
  await vi.waitFor(() => expect(postedValues()).toEqual(["1"]));
  expect([await save, unsavedCount()]).toEqual([false, 0]);
  state.settings = { config: { [NAME]: 0 } } as unknown as typeof state.settings;
  settingsLoaded();
  expect([settingValue(NAME), settingValue("backgroundBlur")]).toEqual([0, undefined]);
});

it("keeps every choice for a collection until its own answer has arrived", async () => {
  Object.assign(state, { layout: "public", settings: { kiosk: { dimLevel: 20 }, branding: {}, display: {} } });
  const [first, second] = [new EventTarget(), new EventTarget()];
  const answerLater = (server: EventTarget, settings: object) =>
    answers.push(
      () =>
        new Promise((resolve) =>
          server.addEventListener("answer", () =>
            resolve(Response.json({ success: "true", updateSync: [], settings })),
          ),
        ),
    );
  answerLater(first, { kiosk: { enabled: 1, dimLevel: 20 }, branding: { enabled: 0 }, display: { backgroundBlur: 9 } });
  answerLater(second, { kiosk: { enabled: 1 }, branding: { enabled: 0, logo: "a" }, display: { backgroundBlur: 4 } });
  const saves = [saveSetting("kiosk.enabled", 1)];
  void sendSettings();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  saves.push(saveSetting("kiosk.dimLevel", undefined));
  const all = sendSettings();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent.map(({ fields }) => fields)).toMatchObject([
    { proc: "web_feed_setting", scene: "kiosk", key: "enabled", value: "1" },
    { proc: "web_feed_remove_setting", scene: "kiosk", key: "dimLevel" },
  ]);
  second.dispatchEvent(new Event("answer"));
  await saves[1];
  // The older answer doesn't contain the removal yet.
  first.dispatchEvent(new Event("answer"));
  expect(await Promise.all([...saves, all])).toEqual([true, true, true]);
  expect(state.settings).toMatchObject({ kiosk: { enabled: 1 }, branding: { logo: "a" } });
  expect([settingValue("kiosk.dimLevel"), settingValue("backgroundBlur")]).toEqual([50, 4]);

  // Settings that accounts have too are saved in the same way here.
  void saveSetting("backgroundBlur", 7);
  answerNext({ success: "false" });
  await sendSettings();
  expect(sent.at(-1)!.fields).toMatchObject({ proc: "web_feed_setting", scene: "display", key: "backgroundBlur" });
  expect([settingValue("backgroundBlur"), notice()]).toEqual([4, expect.stringContaining("previous choice")]);
});

it("saves a text for a collection even if its look was updated while the user was typing", async () => {
  const settings = { branding: {}, display: {}, themes: {} };
  Object.assign(state, { layout: "public", settings, featureFlags: { themeSystem: true } });
  previewSetting("branding.wordmark", "Museum");
  answerNext({ updateSync: [], settings: { display: {}, themes: {} } } as object);
  await state.proc.sync.pingUpdate!({ force: true });
  void saveSetting("branding.wordmark", "Museum");
  await sendSettings();
  expect(sent.at(-1)!.fields).toMatchObject({ key: "wordmark", value: "Museum" });
});
