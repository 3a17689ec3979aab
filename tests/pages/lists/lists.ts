/**
 * The lists without an account server: `npx vite tests/pages/lists`. "?dim" and "?light" choose a theme, "?lang=de" a
 * language, "?small" omits the 50,000 items, "?still" turns the motion of rows off, and "?bar" adds the quick bar.
 * "#~/" with a folder's code opens this folder.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import { accountEndpoint } from "../../../src/core/addresses/endpoint.ts";
import { setLanguage } from "../../../src/core/texts/translations.ts";
import { definePanelStrip } from "../../../src/lists/strip/index.ts";
import { AppState } from "../../../src/server/state/app-state.ts";
import { makeSampleTree, SAMPLE_ACCOUNT } from "./sample-tree.ts";

const choices = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle(theme, choices.has(theme));
  }
}
await setLanguage(
  { language: choices.get("lang") ?? "en", modified: Date.now() },
  { writeLocal: false, writeCookie: false },
);

/**
 * Imported only now, because static imports would be evaluated before the language is set.
 */
const { installBookmarks } = await import("../../../src/bookmarks/index.ts");
const { installPagePlugins } = await import("../../../src/core/page-plugins/index.ts");
const lists = await import("../../../src/lists/index.ts");
installPagePlugins();
installBookmarks();
lists.installLists();
Object.assign(AppState.bookmarks, {
  hash: SAMPLE_ACCOUNT,
  name: "Marlene Voss",
  layout: "user",
  key_check: "",
  stack: makeSampleTree(!choices.has("small")),
  web_feeds: {},
  intParent: 0,
  url: () => `${accountEndpoint}/${SAMPLE_ACCOUNT}`,
});
// "?safeguard" turns this setting on.
AppState.bookmarks.settings!.config = { notEmptyFolderSafeguard: choices.has("safeguard") ? 1 : 0 };
AppState.bookmarks.settings!.ui = {};
Object.assign(window, { AppState, lists });

definePanelStrip();
if (!choices.has("still")) lists.startRowMotion();
if (choices.has("bar")) {
  const { QuickBar } = await import("../../../src/quick-bar/bar/quick-bar.ts");
  // Nothing aborts this signal, so the bar stays as long as the page.
  new QuickBar(new AbortController().signal);
}
let checkedAt = 0;
let check: number | undefined;
// Limits checks to one every 50 ms without postponing them during steady scrolling. After a check
// at 1000, a scroll at 1020 waits 30 ms and another at 1040 waits 10 ms, so both aim at 1050.
// After a longer pause the wait is 0.
window.addEventListener("dovenix-viewport-scroll", () => {
  clearTimeout(check);
  const wait = Math.max(0, checkedAt + 50 - performance.now());
  check = window.setTimeout(() => {
    checkedAt = performance.now();
    lists.checkLoadMoreStacks();
  }, wait);
});
// The lists have to be loaded before a folder can be opened in them. If the fragment opens none,
// the pinned folder is opened instead.
await lists.loadMenu(true);
lists.bindFolderHashChange();
if (!(await lists.openFolderHash({ instant: true }))) await lists.openPinnedFolder();
// Set last, so that whoever waits for this mark finds the first folder opened.
document.body.dataset["ready"] = "";
