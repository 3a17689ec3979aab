/**
 * The editor for the schedule of themes, without an account server: `npx vite tests/pages/schedule`. "?dim" and
 * "?light" choose a look, "?lang=de" a language, "?empty" starts without a schedule, "?waiting" without a library, and
 * with "?refuses" saving fails.
 */
import "../../../src/core/styles/base.css";
import { installBookmarks } from "../../../src/bookmarks/index.ts";
import { showHardMessage } from "../../../src/core/notices/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { lang, setLanguage } from "../../../src/core/texts/index.ts";
import { installRequestRunner, installRequestServices } from "../../../src/server/requests/index.ts";
import { account } from "../../../src/server/state/index.ts";
import { loadCuratedThemeManifest, normalizeSavedThemeEntry } from "../../../src/themes/library/index.ts";
import { ThemeScheduleEditor } from "../../../src/themes/schedule/index.ts";

const choices = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  // The second argument of toggle sets the class when the parameter is present and removes it
  // otherwise, so the address decides even if the page's markup already has one of these classes.
  for (const { classList } of [document.documentElement, document.body]) classList.toggle(theme, choices.has(theme));
}
installPagePlugins();
installBookmarks();
installRequestServices({
  absoluteUrlForPath: (path = "/") => path,
  lang,
  hard_message: () => {},
  showHardMessage,
  markErrorHandled: () => {},
  reportClientError: async () => false,
});
installRequestRunner();
await setLanguage(
  { language: choices.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

/**
 * The rules cover different cases: "a" and "c" use curated themes, "b" a saved theme that exists
 * below, "d" the id "gone", which no saved theme here has, and "e" is switched off and has no
 * theme at all.
 */
const rules = [
  { id: "a", time: "07:00", themeSource: "curated", themeId: "dew", brightness: "light" },
  { id: "b", time: "12:30", themeSource: "user-saved", themeId: "abends-im-zug", brightness: "" },
  { id: "c", time: "19:30", themeSource: "curated", themeId: "space-suit", brightness: "dark" },
  { id: "d", time: "22:00", themeSource: "user-saved", themeId: "gone", brightness: "" },
  { id: "e", time: "23:00", enabled: false, themeSource: "none", brightness: "dim" },
];
/**
 * The schedule is kept as JSON text, the same form in which the simulated server returns it after
 * saving.
 */
const themeSchedule = choices.has("empty") ? undefined : JSON.stringify({ enabled: true, rules });
account.settings = { config: {}, display: {}, themes: { themeSchedule } } as unknown as typeof account.settings;
Object.assign(account, { hash: "a".repeat(30), featureFlags: { themeSystem: true }, stack: {} });

/**
 * The browser's own fetch is kept before it is replaced, because requests other than POST still
 * have to go through it.
 */
const { fetch } = window;
window.fetch = async (address, options) => {
  if (options?.method !== "POST") return fetch(address, options);
  // Wrapping the options in a Request lets the browser parse the body, whether it is multipart or
  // URL-encoded. The address is only there because a Request needs one; nothing is sent to it.
  const fields = await new Request(location.href, options).formData();
  // Half a second passes before each answer, so the time while saving is visible on the page.
  await new Promise((done) => setTimeout(done, 500));
  if (choices.has("refuses")) return Response.json({ success: "false" });
  // The answer repeats the schedule that was sent, so a successful save returns exactly what the
  // editor submitted.
  return Response.json({ success: "true", settings: { themes: { themeSchedule: fields.get("schedule") } } });
};

const { themes: curated } = await loadCuratedThemeManifest();
/**
 * The id is given explicitly because rule "b" refers to it.
 */
const userSaved = [normalizeSavedThemeEntry({ name: "Abends im Zug, wenn die Sonne untergeht", id: "abends-im-zug" })!];
const editor = new ThemeScheduleEditor(
  {
    pickerTabs: async ({ themeId }) => [
      { id: "curated", label: "Dovenix Themes", themes: curated, selectedThemeId: themeId },
      { id: "user-saved", label: "My Themes", themes: userSaved, selectedThemeId: themeId },
    ],
  },
  new AbortController().signal,
);
// Without this call the editor is still added to the page, but never receives any themes.
if (!choices.has("waiting")) editor.showThemes({ curated, userSaved });
const main = document.querySelector<HTMLElement>("main")!;
// The width of the settings with their margin
Object.assign(main.style, { width: "400px", padding: "20px" });
main.append(editor.element);
