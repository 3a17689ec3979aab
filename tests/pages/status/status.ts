/**
 * The status button in the header with a button that checks for updates, which none of our builds offers: `npx vite
 * tests/pages/status`. A check takes two seconds and finds nothing; with "?update" it finds an update, with "?fails" it
 * fails. "?dim" and "?light" choose a theme, "?lang=de" a language.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import type { DesktopUpdateState, DovenixDesktop } from "../../../shared/desktop/index.ts";
import { accountEndpoint } from "../../../src/core/addresses/endpoint.ts";
import { hard_message, markErrorHandled, showHardMessage } from "../../../src/core/notices/index.ts";
import { lang, setLanguage } from "../../../src/core/texts/index.ts";

const choices = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  for (const { classList } of [document.documentElement, document.body]) classList.toggle(theme, choices.has(theme));
}
await setLanguage(
  { language: choices.get("lang") ?? "en", modified: Date.now() },
  { writeLocal: false, writeCookie: false },
);

let state: DesktopUpdateState = {
  currentVersion: "6.0.2",
  latestVersion: "",
  phase: "idle",
  status: "unknown",
  downloadedVersion: "",
  downloadedUpdateReady: false,
  supported: true,
  lastUpdateCheck: 0,
  error: "",
};
/**
 * Does nothing until a listener registers through the bridge. There is room for one listener: a
 * later one replaces it.
 */
let tell = (_state: DesktopUpdateState) => {};
const change = (changes: Partial<DesktopUpdateState>) => {
  // A new object replaces the state before the listener is told, so getUpdateState and the
  // listener agree. Fields that aren't named keep their values: after a check with "?update",
  // latestVersion is "6.2.0" while currentVersion is still "6.0.2".
  state = { ...state, ...changes };
  tell(state);
};
const bridge: Partial<DovenixDesktop> = {
  getUpdateState: async () => state,
  onAppUpdateState(callback) {
    tell = callback;
    return () => {};
  },
  upgradeApp: async () => ({ started: false }),
  openExternalUrl: async () => false,
};
// The bridge and the simulated fetch below are in place before the modules further down are
// imported dynamically. Static imports would run before any line of this module.
Object.assign(window, { dovenixDesktop: bridge });

async function check(): Promise<void> {
  // The error of an earlier check is cleared at the start, so a repeated check doesn't show it
  // while it runs.
  change({ phase: "checking", error: "", lastUpdateCheck: Date.now() });
  await new Promise((resolve) => setTimeout(resolve, 2000));
  // "?fails" is tested first and therefore wins if "?update" is given too. A failed check leaves
  // status and latestVersion as they were.
  if (choices.has("fails")) change({ phase: "failed", error: "No network" });
  else if (choices.has("update")) change({ phase: "idle", status: "available", latestVersion: "6.2.0" });
  else change({ phase: "idle", status: "current", latestVersion: "6.0.2" });
}

/** Simulates the account server. */
const releases = [
  {
    version: "6.2.0",
    created: "2026-12-29 10:00",
    message: "-New- Reminders can repeat. -Fixed- Windows keep their size.",
  },
  { version: "6.1.0", created: "2026-12-18 10:00", message: "-New- Search finds text in notes." },
  { version: "6.0.2", created: "2026-12-12 10:00", message: "-Fixed- Dragging over a long folder keeps its place." },
];
/**
 * The remaining share falls with each place: 100 for the minute, 82 for the hour and 64 for the
 * day. Reading and writing use the same list.
 */
const allowances = (["minute", "hour", "day"] as const).map((window, place) => ({
  window,
  remaining: 100 - 18 * place,
  allowed: 100,
  resets_at: "2026-12-31 18:00:00",
}));
// The address is ignored; the field "proc" alone chooses the answer. Any request other than
// "version_log", even one without a body, gets the usage.
window.fetch = async (_address, { body } = {}) => {
  const isLog = String((body as URLSearchParams | FormData | undefined)?.get("proc")) === "version_log";
  const usage = { cli_usage: { exhausted: choices.has("exhausted"), reading: allowances, writing: allowances } };
  // Spreading the array turns its places into keys, so the log arrives as an object with "0", "1"
  // and "2" beside "success" and "more", not as a list.
  return Response.json({ success: "true", ...(isLog ? { ...releases, more: "false" } : usage) });
};

const { installBookmarks } = await import("../../../src/bookmarks/index.ts");
const { installPagePlugins } = await import("../../../src/core/page-plugins/index.ts");
const { installRequestRunner, installRequestServices } = await import("../../../src/server/requests/index.ts");
const { account } = await import("../../../src/server/state/index.ts");
const { mountAppStatus } = await import("../../../src/settings/status/index.ts");
installPagePlugins();
installBookmarks();
const hash = "a".repeat(30);
// The account's address and the one given to the request services below are built from the same
// hash and must stay equal.
Object.assign(account, { hash, layout: "user", stack: { 0: {} }, url: () => `${accountEndpoint}/${hash}` });
installRequestServices({
  absoluteUrlForPath: () => `${accountEndpoint}/${hash}`,
  lang,
  hard_message,
  showHardMessage,
  markErrorHandled,
  reportClientError: async () => true,
  prepareBookmarkRequest() {},
});
installRequestRunner();
mountAppStatus(new AbortController().signal, { check });
// Set last, after all imports and the mounting, so that whatever opens the page can wait for this
// attribute instead of the load event.
document.body.dataset["ready"] = "";
