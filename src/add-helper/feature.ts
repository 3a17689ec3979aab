/** Opens the form for new bookmarks with the add button or its shortcut. The form is loaded when it is first needed. */
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { hard_message } from "../core/notices/index.ts";
import { getAddHelperShortcut, loadAddHelperShortcut, matchesShortcut } from "../core/shortcuts/index.ts";
import { lang } from "../core/texts/index.ts";
import { listHooks } from "../lists/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import { isPublicPage, onAccountChange } from "../server/state/index.ts";
import { addHelperHooks } from "./add-helper-hooks.ts";
import type { AddHelper } from "./types.ts";

/** The delay before preloading, so that neither the lists nor the first click have to wait. In milliseconds */
const LOADED_AFTER = 1000;

let loading: Promise<AddHelper> | undefined;
let loaded: AddHelper | undefined;

/** The form, one per page. After a failed load, the next call tries again. */
export function loadAddHelper(): Promise<AddHelper> {
  loading ??= import("./add-helper.ts")
    .then(({ installAddHelper }) => {
      loaded = installAddHelper();
      return loaded;
    })
    .catch((error: unknown) => {
      loading = undefined;
      throw error;
    });
  return loading;
}

/** Handles a click on the add button. */
export function openAddHelper(): Promise<void> {
  return use((helper) => helper.open());
}

const prepareFolders = () => addHelperHooks.folderIndex?.prepare();

async function use(action: (helper: AddHelper) => Promise<unknown>): Promise<void> {
  prepareFolders();
  const guard = createReadGuard();
  try {
    const helper = await loadAddHelper();
    if (guard.isCurrent()) await action(helper);
  } catch (error) {
    if (!guard.isCurrent() || codeOf(error) === REQUEST_CANCELED) return;
    console.error("The form for new bookmarks could not be opened.", error);
    const text = lang("[[The form for new bookmarks could not be opened. Please try again. =mgadd1]]");
    hard_message(text, { priority: "P0", category: "page-load", error });
  }
}

/** Starts with a visit of the manager page. */
export function startAddHelper(visit: AbortSignal): void {
  loadAddHelperShortcut().catch((error: unknown) => console.error("The shortcut for adding could not be read.", error));
  document.querySelector("#addBookmark")?.addEventListener("pointerenter", prepareFolders, { signal: visit });
  listHooks.handleAddHelperKey = (event) => {
    if (isPublicPage() || !matchesShortcut(getAddHelperShortcut(), event)) return false;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) void use((helper) => helper.toggle());
    return true;
  };
  onAccountChange(
    "items",
    ({ events }) => {
      if (events.some(({ data_type, table }) => table === "stack" && data_type === "folder")) loaded?.followFolders();
    },
    visit,
  );
}

/** Call this when the whole tree has loaded. */
export function followLoadedFolders(visit: AbortSignal): void {
  loaded?.followFolders();
  if (isPublicPage()) return;
  const load = () => {
    loadAddHelper().catch((error: unknown) => console.error("The form for new bookmarks could not be loaded.", error));
  };
  const timer = setTimeout(load, LOADED_AFTER);
  visit.addEventListener("abort", () => clearTimeout(timer));
}
