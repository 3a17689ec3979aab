/*
 * Runs the replacement of a vanished theme and the choice of a first one from start to end, with
 * only the server, the theme files and the picker imitated. Each test sets the account's values in
 * `state` or the picker's reply in `answer`, calls one of the two entry functions, and then
 * compares the settings with the requests collected in `sent`. Both entry functions get their
 * themes through `themeHooks.loadLibrary`, so the setup has to install it before each call.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { settingValue } from "../../server/state/setting-values.ts";
import { event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { applyFirstRunCuratedThemeIfNeeded, needsFirstTheme } from "./first-theme.ts";
import { reconcileMissingPrivateCuratedTheme } from "./missing-theme.ts";
import { type FirstThemeAnswer, themeHooks } from "./shipped-themes.ts";

/**
 * Names only the brightness. The blur, which goes from 4 to 0, therefore shows that applying a
 * theme also resets what it leaves out.
 */
const file = JSON.stringify({
  format: "dovenix.theme",
  schemaVersion: 1,
  exportedAt: "2026-01-01T00:00:00.000Z",
  appVersion: "6.0.2",
  theme: { display: { brightness: "light" } },
});
/**
 * "dew" is listed, so it doesn't count as missing, but its file can't be read. Choosing it makes
 * the change fail.
 */
const themes = [
  { id: "vanilla", name: "Vanilla" },
  { id: "dew", name: "dew" },
];
const urls: Record<string, string> = {};
const posted = () => sent.map(({ fields }) => fields["proc"]);
const close = vi.fn();
/**
 * Read when the picker opens, so a test has to set it before the call.
 */
let answer: FirstThemeAnswer;

beforeEach(() => {
  startSyncTest();
  state.featureFlags = { themeSystem: true, onboardingThemes: true };
  state.settings.display = { backgroundBlur: 4, brightness: "dim" };
  state.settings.themes = {};
  urls["vanilla"] = `data:application/json,${encodeURIComponent(file)}`;
  urls["dew"] = "data:,broken";
  close.mockClear();
  // `fetch` replaces the server; the themes are files beside the page.
  const server = vi.mocked(fetch).getMockImplementation()!;
  // Returns the text after the comma of a `data:` address. `encodeURIComponent` turns the commas
  // of the file into %2C, so the split doesn't cut it short. Other requests go to the earlier
  // implementation, which has to be fetched before it is replaced.
  vi.mocked(fetch).mockImplementation((address, init) =>
    String(address).startsWith("data:")
      ? Promise.resolve(new Response(decodeURIComponent(String(address).split(",")[1]!)))
      : server(address, init),
  );
  themeHooks.loadLibrary = async () => ({
    loadCuratedThemeManifest: async () => ({ defaultThemeId: "vanilla", firstRunThemeId: "vanilla", themes }),
    getCuratedThemeFileUrl: ({ id }) => urls[id]!,
    openFirstRunThemePicker: async () => answer,
  });
});
afterEach(() => {
  leaveAccount();
  delete themeHooks.loadLibrary;
  vi.restoreAllMocks();
});

// In the last case no source is set, so `firstRunThemeId` counts as the theme in use. The saved
// theme has the same id "gone", but isn't looked up because its source isn't "curated".
it.each([
  ["a theme that exists", { selectedThemeSource: "curated", selectedThemeId: "dew" }, "nothing-missing"],
  ["a saved theme", { selectedThemeSource: "user-saved", selectedThemeId: "gone" }, "nothing-missing"],
  ["no theme", {}, "nothing-missing"],
  ["a theme that no longer exists", { selectedThemeSource: "curated", selectedThemeId: "gone" }, "reconciled"],
  ["a first theme that no longer exists, without any other", { firstRunThemeId: "gone" }, "reconciled"],
])("replaces a theme only if it is missing: %s", async (_, selection, status) => {
  state.settings.themes = selection;
  expect(await reconcileMissingPrivateCuratedTheme()).toMatchObject({ ok: true, status });
  const isReplaced = status === "reconciled";
  expect(settingValue("brightness")).toBe(isReplaced ? "light" : "dim");
  expect(settingValue("backgroundBlur")).toBe(isReplaced ? 0 : 4);
  if (isReplaced) expect(settingValue("selectedThemeId")).toBe("vanilla");
  else expect(sent).toEqual([]);
});

it("keeps the look if the default theme can't be loaded, and tries again at the next start", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  urls["vanilla"] = "data:,broken";
  state.settings.themes = { selectedThemeSource: "curated", selectedThemeId: "gone" };
  expect(await reconcileMissingPrivateCuratedTheme()).toMatchObject({ ok: false, status: "failed" });
  // The name of the missing theme has to stay, because the next start recognizes by it that a
  // replacement is still needed.
  expect([sent, settingValue("selectedThemeId")]).toEqual([[], "gone"]);
});

it("applies the first theme, or remembers that the user wants none, and doesn't ask again", async () => {
  const done = event(11, { table: "settings", key: "firstRunCompleted", value: 1 });
  // Only the reply to the final request brings the event that sets `firstRunCompleted`, so saving
  // the look alone can't end the asking.
  const respond = () => {
    const isLast = sent.at(-1)!.fields["proc"] === "theme_first_run_complete";
    return Response.json({ success: "true", updateSync: isLast ? [done] : [] });
  };
  answers.push(...new Array<typeof respond>(20).fill(respond));
  expect(needsFirstTheme()).toBe(true);
  answer = { back: true };
  expect([await applyFirstRunCuratedThemeIfNeeded(), posted()]).toEqual([{ ok: true, status: "cancelled" }, []]);

  answer = { theme: themes[0]!, close };
  expect(await applyFirstRunCuratedThemeIfNeeded({ closePromptAfterApply: false })).toMatchObject({
    status: "applied",
  });
  expect([posted().at(-1), settingValue("brightness"), close.mock.calls.length]).toEqual([
    ...["theme_first_run_complete", "light", 0],
  ]);
  await vi.waitFor(() => expect(needsFirstTheme()).toBe(false));
  expect(await applyFirstRunCuratedThemeIfNeeded()).toEqual({ ok: true, status: "done" });

  answer = { skip: true, theme: themes[0]! };
  // Drops the requests of the first choice, so that only the one for skipping is compared.
  sent.length = 0;
  // The account is done by now, so without `forcePrompt` the picker wouldn't open. The recorded id
  // is empty although the answer contains a theme.
  expect(await applyFirstRunCuratedThemeIfNeeded({ forcePrompt: true })).toMatchObject({ status: "skipped" });
  expect(sent.map(({ fields }) => fields)).toMatchObject([{ status: "skipped", theme_id: "" }]);
});

it("closes the picker if the theme can't be applied, and asks again at the next start", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  answer = { theme: themes[1]!, close };
  // The option keeps the picker open only after a success, so `close` is still called once here.
  await expect(applyFirstRunCuratedThemeIfNeeded({ closePromptAfterApply: false })).rejects.toThrow();
  expect([posted(), needsFirstTheme(), close.mock.calls.length]).toEqual([[], true, 1]);
});
