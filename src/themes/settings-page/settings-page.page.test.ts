/*
 * Runs the theme settings in a real document against a simulated server. Each test starts with a
 * freshly bound page, one saved theme and a dim look. Requests that post go through the account
 * fixture and are answered from the list of saved themes, while other requests get a theme file
 * with a light look. Tests steer this through shared variables: procedures to refuse, and a
 * promise that holds files back. They then act by clicking and read the status text, the visible
 * buttons and the stored settings.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { announceAccountChange, applySettingEvent, settingValue } from "../../server/state/index.ts";
import { startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { makeSavedThemeId } from "./saved-themes.ts";
import { runThemeSelfChecks } from "./self-checks.ts";
import { bindThemeSettings } from "./theme-settings.ts";

vi.stubGlobal("__APP_VERSION__", "0.0.0-test");
// This is done once for the whole file, before any test opens a prompt.
installPagePlugins();

/** The themes saved in the account */
let saved: { id: string; name: string }[];
/** Procedures that the server refuses, some of them only with a certain value */
const refused = new Set<string>();
let body: HTMLElement;
let visit: AbortController;
/** Theme files arrive when the test allows it. */
let files: PromiseWithResolvers<void>;

/**
 * Despite the assertion, this gives null when nothing matches. One test uses that to see the
 * picker gone, and click() throws on it, which makes vi.waitFor try again.
 */
const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
const click = (selector: string) => find(selector).click();
const text = (selector: string) => find(selector).textContent;
const status = () => text(".themeStatus");
const isShown = (selector: string) => find(selector).checkVisibility();
const posted = () => sent.map(({ fields }) => fields["proc"]);

/**
 * Answers the request recorded last, so it relies on the fixture noting a request before asking
 * for its answer.
 */
function respond(): Response {
  const { name = "", proc = "", theme_id: id = "", value = "" } = sent.at(-1)!.fields;
  // A refusal matches either the procedure alone or the procedure with its value. "brightness dim"
  // thus refuses going back to dim but lets "brightness light" pass.
  if (refused.has(proc) || refused.has(`${proc} ${value}`)) return Response.json({ success: "false", error: "No." });
  // Saving makes a new array, so a list that a test has already taken stays as it was.
  if (proc === "user_theme_save") saved = [...saved, { id, name }];
  const theme = saved.find((each) => each.id === id);
  return Response.json({
    success: "true",
    updateSync: [],
    theme,
    manifest: { version: 1, updatedAt: "", themes: saved },
  });
}

async function choose(id: string): Promise<void> {
  click("#themeLibraryToggle");
  // The card appears only once the picker has opened and filled. Until then the click throws and
  // is repeated.
  await vi.waitFor(() => click(`[data-theme-id="${id}"]`));
  click(".theme-first-run-actions .primary");
}

function importFile(content: string): void {
  click("#themeActionImportTheme");
  const input = find<HTMLInputElement>('input[type="file"]');
  // A file input accepts only a FileList, which a script can get from a DataTransfer. Setting the
  // files by script fires no event, so the change has to be dispatched by hand.
  const data = new DataTransfer();
  data.items.add(new File([content], "a.dnv"));
  input.files = data.files;
  input.dispatchEvent(new Event("change"));
}

const fileOf = (display: object) =>
  JSON.stringify({
    ...{ format: "dovenix.theme", schemaVersion: 1, exportedAt: "2026-01-01", appVersion: "1", name: "Moss" },
    theme: { display },
  });

beforeEach(async () => {
  startSyncTest();
  refused.clear();
  saved = [{ id: "rain", name: "Rain" }];
  files = Promise.withResolvers();
  // By default theme files arrive at once. A test that wants them late replaces the promise before
  // it requests one.
  files.resolve();
  // A stock of 99 identical answers, more than these tests use up, so none has to count its
  // requests.
  answers.push(...new Array<typeof respond>(99).fill(respond));
  state.featureFlags = { themeSystem: true };
  state.settings.display = { brightness: "dim" };
  state.settings.themes = { selectedThemeSource: "curated", selectedThemeId: "vanilla" };
  // The fixture's own fetch is taken here, after startSyncTest, and wrapped: it still answers what
  // is posted.
  const server = vi.mocked(fetch).getMockImplementation()!;
  vi.mocked(fetch).mockImplementation(async (address, init) => {
    if (init?.method === "POST") return server(address, init);
    // The variable is read when a request arrives, so a test that replaces it affects only later
    // requests. The signal is checked after the wait, so that a cancelled request fails even if
    // its file is released afterwards.
    await files.promise;
    init?.signal?.throwIfAborted();
    return new Response(fileOf({ brightness: "light" }));
  });
  vi.spyOn(console, "info").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
  visit = new AbortController();
  body = document.createElement("div");
  body.id = "settingsThemesPage";
  document.body.append(body);
  bindThemeSettings(body, visit.signal);
  // The page is bound first and then told that it has been opened. Waiting for the saved themes
  // keeps the tests from starting while the list is still on its way.
  body.dispatchEvent(new Event("activated"));
  await vi.waitFor(() => expect(isShown(".themeSaved")).toBe(true));
});

afterEach(() => {
  visit.abort();
  body.remove();
  // The picker is removed separately because it may not lie within the page's element. One left
  // open would be found by the next test.
  document.querySelector("dovenix-theme-picker")?.remove();
  leaveAccount();
  vi.restoreAllMocks();
});

it("applies a theme in one step, restores the previous look, and offers the theme again", async () => {
  expect([text(".themeCurrent .settingsName"), isShown("#themeActionRevertTheme")]).toEqual(["Default Theme", false]);
  await choose("dew");
  await vi.waitFor(() => expect(status()).toContain("applied and saved"));
  expect([settingValue("brightness"), settingValue("selectedThemeId")]).toEqual(["light", "dew"]);
  click("#themeActionRevertTheme");
  await vi.waitFor(() => expect(isShown("#themeActionRevertTheme")).toBe(false));
  await vi.waitFor(() => expect(text(".themeCurrent .settingsName")).toBe("Default Theme"));
  // Going back restores the settings but keeps the theme ready, so it can be applied again without
  // choosing it anew.
  expect([settingValue("brightness"), isShown("#themeActionApplyTheme")]).toEqual(["dim", true]);

  // A change made elsewhere removes the message.
  await vi.waitFor(() => expect(status()).toContain("is back"));
  await applySettingEvent("selectedThemeId", "forsted", false);
  await vi.waitFor(() => expect([text(".themeCurrent .settingsName"), status()]).toEqual(["Frosted", ""]));
});

// In the first case only saving the selection fails, so brightness can return to dim. In the
// second the way back is refused as well, so the page must not claim that the old look is
// restored.
it.each([
  ["Your previous look is back.", ["theme_selection_save"]],
  ["may still hold parts", ["theme_selection_save", "brightness dim"]],
])("says which look applies if the server refuses a change: %s", async (words, procedures) => {
  for (const each of procedures) refused.add(each);
  await choose("dew");
  await vi.waitFor(() => expect(status()).toContain(words));
  expect([isShown("#themeActionRevertTheme"), isShown("#themeActionApplyTheme")]).toEqual([true, true]);
});

it("names the invalid values in a file, and changes nothing by reading it", async () => {
  // Both values are invalid and both must be named, so reading may not stop at the first error.
  importFile(fileOf({ backgroundBlur: 999, brightness: "pink" }));
  await vi.waitFor(() => expect(status()).toContain("backgroundBlur, brightness"));
  expect(isShown("#themeActionApplyTheme")).toBe(false);
  // A picture at a foreign address doesn't prevent the import. The theme can be applied, with a
  // note that the picture is stored elsewhere.
  importFile(fileOf({ brightness: "light", "background-image": '{"full":"https://example.org/a.jpg"}' }));
  await vi.waitFor(() => expect(isShown("#themeActionApplyTheme")).toBe(true));
  expect(text(".themeStaged")).toMatch(/Moss.*stored elsewhere/);
  // The list request from opening the page is still the only one posted, and the brightness is
  // unchanged.
  expect([settingValue("brightness"), posted()]).toEqual(["dim", ["user_theme_list"]]);
});

it("silently ends an action when another one is started, without marking its theme as unavailable", async () => {
  // The file of "dew" is held back, so applying it is still under way when the import starts.
  files = Promise.withResolvers();
  await choose("dew");
  importFile(fileOf({ brightness: "light" }));
  await vi.waitFor(() => expect(status()).toContain("validated"));
  // The file is released only after the import has finished. Its late arrival must neither replace
  // the message nor change the brightness.
  files.resolve();
  await vi.waitFor(() => expect(find("dovenix-theme-picker")).toBeNull());
  expect([status(), settingValue("brightness")]).toEqual([expect.stringContaining("validated"), "dim"]);
  // Choosing the same theme again must work, which shows that the interrupted attempt wasn't
  // recorded as a failure of the theme.
  await choose("dew");
  await vi.waitFor(() => expect(settingValue("selectedThemeId")).toBe("dew"));
});

it("saves the current look under a name, and follows other windows", async () => {
  click("#themeActionSaveTheme");
  const field = find<HTMLInputElement>(".promptWindowText");
  // Spaces alone count as no name once trimmed, so the prompt has to stay open with its hint. The
  // spaces around the next name are trimmed as well.
  field.value = "  ";
  click(".promptButtons .primary");
  expect([find(".infoBubble").textContent, field.isConnected]).toEqual(["Enter a theme name.", true]);
  field.value = " Grün ";
  click(".promptButtons .primary");
  await vi.waitFor(() => expect(status()).toContain("“Grün”"));
  const select = find<HTMLSelectElement>(".themeSaved select");
  expect([select.selectedOptions[0]!.text, isShown("#themeActionApplyTheme")]).toEqual(["Grün", true]);

  const tell = (themes: object[]) =>
    announceAccountChange("themes", { key: "user_theme_manifest", value: { version: 1, themes } }, false);
  // Another window may have saved a different look under this name.
  await tell(saved);
  // A new list makes the page forget what it has read, even for the same themes. The saved theme
  // can therefore be previewed but not applied until it is read again.
  expect([isShown("#themeActionApplyTheme"), isShown("#themePreviewSelectedTheme")]).toEqual([false, true]);
  await tell([{ id: "rain", name: "Storm" }]);
  expect([select.textContent, isShown("#themeActionApplyTheme")]).toEqual(["Storm", false]);
  // Of the 13 themes announced, the list offers 12, and with the limit reached no further one can
  // be saved.
  await tell(Array.from({ length: 13 }, (_, place) => ({ id: `t${place}`, name: `T${place}` })));
  expect([select.length, find<HTMLButtonElement>("#themeActionSaveTheme").disabled]).toEqual([12, true]);
});

it.each([
  ["Grün wie Moos", "grun-wie-moos-"],
  ["♥", "theme-"],
  [`-${"a".repeat(60)}`, `${"a".repeat(42)}-`],
])("creates an id for %s", (name, start) => {
  // The fixed time of 36 gives the ending "10" in base 36, which makes the whole id predictable.
  expect(makeSavedThemeId(name, 36)).toBe(`${start}10`);
});

it("passes its own checks", () => {
  const report = runThemeSelfChecks({ showThemeDiagnostics: vi.fn() });
  const { checks } = report.diagnostics.sections.checks as { checks: { name: string; ok: boolean }[] };
  // Comparing the failed checks with an empty list makes a failure print their names and details,
  // not just a false. The count guards against a group of checks dropping out unnoticed.
  expect(checks.filter(({ ok }) => !ok)).toEqual([]);
  expect([report.ok, checks.length > 25]).toEqual([true, true]);
});
