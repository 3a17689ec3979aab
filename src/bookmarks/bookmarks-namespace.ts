/**
 * Sets up `AppState` for all screens before an account is loaded: the defaults and built-in functions of
 * `BookmarksState`, and `security`.
 */
import {
  bookmarkTotals,
  defaultScriptBookmarkSettings,
  hasMoreItemsThan,
  looksLikeUrl,
} from "../../shared/bookmarks/index.ts";
import { type AccountSettings, BLEND_MODES, FEATURE_FLAGS } from "../../shared/protocol/index.ts";
import { callGuarded } from "../core/errors/index.ts";
import { hard_message } from "../core/notices/index.ts";
import { ask } from "../core/page-plugins/index.ts";
import { q } from "../core/q/index.ts";
import { absoluteUrlForPath } from "../core/routing/index.ts";
import { lang } from "../core/texts/index.ts";
import {
  AppState,
  alterStackOrder,
  appAddress,
  type BookmarksState,
  incomingItems,
  type ProcNamespace,
} from "../server/state/index.ts";
import { addBookmark } from "./adding/index.ts";
import { installScriptBookmarks } from "./script-bookmarks.ts";
import { installStackUpdate } from "./stack-update.ts";

const state = AppState.bookmarks;

const teardown = q.makeHookList();

async function mayTurnOnEncryption(): Promise<boolean> {
  const { stack = {}, web_feeds = {} } = state;
  // A folder that is no longer shared keeps its address.
  const shared = Object.fromEntries(Object.entries(web_feeds).filter(([, share]) => share?.publish));
  const [, , published] = bookmarkTotals(stack, stack[0], shared);
  if (!published) return true;
  await ask(
    lang("[[Some of your folders are public =e2epub]]"),
    lang(
      "[[End-to-end encryption can’t be turned on while you share folders, because others could no longer read them. Stop sharing them first. =e2epbm]]",
    ),
    [{ label: lang("[[Okay =e2eoky]]"), value: undefined }],
  );
  return false;
}

const defaults: Partial<BookmarksState> = {
  url: absoluteUrlForPath,
  // The answer with the account contains the other groups.
  settings: { security: {} } as AccountSettings,
  features: {
    user: { new_stack: true, delete_stack: true, edit_stack: true, layout: "user" },
    public: { new_stack: false, delete_stack: false, edit_stack: false, layout: "public" },
  },
  lof: null,
  featureFlags: { ...FEATURE_FLAGS },
  blendModes: BLEND_MODES,
  arrMixSlidersIndex: Object.fromEntries(
    BLEND_MODES.flatMap((modes, row) => modes.map((mode, column) => [mode, `${column},${row}`])),
  ),
  // In the order in which they start
  proc: {
    bootstrap: {},
    connection: {},
    keyboard: {},
    search: {},
    settings: {},
    sync: {},
    sharing: {},
    apps: {},
    app: {},
    binders: {},
  },
  webFeedBase: appAddress,
  scriptBookmarkSettings: { ...defaultScriptBookmarkSettings },
  pageControl: { openSettings: false, openSettingsSecurity: false, openDataMenu: false },

  strKeyDown: false,
  boolShiftDown: false,
  boolAltDown: false,
  boolMetaDown: false,
  boolMouseDown: false,
  boolSearchOpen: false,
  boolBookmarkOpen: false,
  settingsOpen: false,
  topMenuOpen: false,
  leftBarOpen: false,
  disableSearch: false,
  disableShortcuts: false,

  is_url: looksLikeUrl,
  calculateBookmarkTotals: (tree, children, ...totals) => bookmarkTotals(tree, children, state.web_feeds ?? {}, totals),
  mayTurnOnEncryption,
  hasMoreItemsThan: (limit) => hasMoreItemsThan(state.stack ?? {}, limit),
  startNamespaces() {
    for (const namespace of Object.values(state.proc!) as ProcNamespace[]) {
      namespace.init?.();
      namespace.ready?.();
    }
  },
  addBookmark,
  alterStackOrder,
  notify: hard_message,
  // Each hook is guarded separately, so that an error in one doesn't prevent the others from ending.
  setUnloading: (hook) => teardown(hook && (() => callGuarded(hook, undefined))),
};

let installed = false;

/** Sets them up, once per page and before anything else uses the open account. */
export function installBookmarks(): void {
  if (installed) return;
  installed = true;
  AppState.security = incomingItems;
  Object.assign(state, defaults);
  state.setUnloading!(() => {
    // The next screen with an account resets it.
    state.unloading = true;
  });
  installStackUpdate();
  installScriptBookmarks();
}
