/** Opens and closes the form for new bookmarks. There is one per page, loaded when it is first needed. */
import { topmostModal } from "../core/focus/index.ts";
import { isMotionReduced } from "../core/preferences/index.ts";
import { q } from "../core/q/index.ts";
import { getAddHelperShortcut, matchesShortcut } from "../core/shortcuts/index.ts";
import { lang } from "../core/texts/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import { account } from "../server/state/index.ts";
import { buildFolderLocations, normalizeAddHelperRecommendationLimit } from "../suggestions/index.ts";
import { addHelperHooks } from "./add-helper-hooks.ts";
import { ancestorTree, beginDraft, hasPageData, startFolder, validDraftUrl } from "./draft-rules.ts";
import { DraftStore } from "./draft-store.ts";
import { NewBookmarkForm, scriptTitle } from "./new-bookmark-form.ts";
import { saveBookmark } from "./save-bookmark.ts";
import type { AddHelper, AddHelperCloseOptions, AddHelperOpenOptions } from "./types.ts";

/** The duration of the closing animation, in milliseconds */
const FADE = 750;
/**
 * The duration of the opening animation. The list of all folders, which may take as long, is only created afterwards.
 */
const RISE = 240;
const PAGE_CLASS = "addHelperOpen";

let form: NewBookmarkForm | undefined;
let isOpening = false;
let isSaving = false;
let endWaiting = () => {};

const addHelper: AddHelper = {
  get isOpen() {
    return form !== undefined;
  },
  open,
  close,
  async toggle() {
    if (form) close();
    else if (!topmostModal()) await open();
  },
  followFolders() {
    endWaiting();
    form?.followFolders();
  },
};

/** Call this once per page. */
export function installAddHelper(): AddHelper {
  // When the account is closed, nothing of it may stay on the screen.
  account.setUnloading(() => {
    endWaiting();
    close({ discard: true, persistDraft: false });
  });
  return addHelper;
}

async function open(options: AddHelperOpenOptions = {}): Promise<boolean | undefined> {
  if (form || isOpening) {
    form?.focus();
    return undefined;
  }
  const limit = normalizeAddHelperRecommendationLimit(options.recommendationLimit);
  const guard = createReadGuard();
  if (!guard.hash || !guard.isCurrent()) return false;

  const { initialDraft, onSaved, skipUrlEntry } = options;
  const store = new DraftStore(guard);
  isOpening = true;
  // The first list arrives before the contents of its folders, and the draft may belong to any of them.
  if (!account.loaded) {
    await new Promise<void>((resolve) => {
      endWaiting = resolve;
    });
  }
  const stored = await store.load().finally(() => {
    isOpening = false;
  });
  if (!guard.isCurrent()) return false;

  addHelperHooks.folderIndex?.start();
  const listId = Number(account.currentList?.getAttribute("parent_id") ?? Number.NaN);
  const openId = Number.isFinite(listId) ? listId : Number(account.intParent) || 0;
  const ways = ancestorTree([openId, initialDraft?.parentId, stored?.parentId], account.stack);
  const locations = buildFolderLocations(ways, lang("[[Home =d6a10b]]"), lang("[[Untitled folder =fnvunt]]"));
  const parentId = startFolder(openId, locations, account.stack);
  const draft = beginDraft({ initial: initialDraft, stored, parentId, locations, scriptTitle: scriptTitle() });
  const isComplete = validDraftUrl(draft.url) !== "" && hasPageData(draft, parentId, initialDraft);

  const opened = new NewBookmarkForm({
    draft,
    locations,
    defaultParentId: parentId,
    store,
    page: isComplete ? "link-details" : "address",
    limit,
    isCurrent: () => guard.isCurrent(),
    onClose: () => close(),
    onSubmit: () => void submit(opened, store, onSaved),
  });
  form = opened;
  show(opened);
  // The user may have come back to add a different bookmark.
  if (stored && !initialDraft) opened.selectAddress();
  if (skipUrlEntry === true && draft.url) opened.enterDetails();
  const isStored = initialDraft ? await opened.persist() : false;
  return opened.isCurrent && isStored;
}

function show(opened: NewBookmarkForm): void {
  const { root } = opened.panel;
  document.body.append(root);
  document.body.classList.add(PAGE_CLASS);
  opened.focus();
  requestAnimationFrame(() => {
    if (root.inert) return;
    root.classList.add("open");
    setTimeout(() => opened.isCurrent && opened.followFolders(), RISE);
  });
  window.addEventListener("keydown", (event) => followKey(event, opened), { signal: opened.signal });
}

function followKey(event: KeyboardEvent, { hasOpenPanel, panel }: NewBookmarkForm): void {
  if (event.defaultPrevented || event.isComposing || topmostModal() !== panel.frame) return;
  // The lists usually handle the shortcut, but receive no keys while a dialog is open.
  const isShortcut = matchesShortcut(getAddHelperShortcut(), event);
  if (!isShortcut && (event.key !== "Escape" || hasOpenPanel)) return;
  event.preventDefault();
  if (!event.repeat) close();
}

async function submit(opened: NewBookmarkForm, store: DraftStore, onSaved?: () => void): Promise<void> {
  if (isSaving || !opened.isCurrent) return;
  if (opened.page === "address") {
    opened.enterDetails();
    return;
  }
  isSaving = true;
  try {
    await saveBookmark(opened, {
      store,
      onSaved() {
        isSaving = false;
        close({ persistDraft: false });
        onSaved?.();
      },
    });
  } finally {
    if (form === opened) isSaving = false;
  }
}

function close({ discard = false, persistDraft = true, restoreFocus = true }: AddHelperCloseOptions = {}): void {
  if (!form || (isSaving && !discard)) return;
  const closed = form;
  const { root } = closed.panel;
  if (!discard) closed.settle();
  if (persistDraft) void closed.persist();
  closed.end();
  form = undefined;
  isSaving = false;

  const end = () => {
    root.remove();
    if (form || document.querySelector("#add-helper")) return;
    document.body.classList.remove(PAGE_CLASS);
    const isFree = document.activeElement === document.body || !document.activeElement;
    if (!discard && restoreFocus && isFree && !topmostModal()) q("#addBookmark").smartFocus({ preventScroll: true });
  };
  if (discard) {
    end();
    return;
  }
  // From now on, it no longer acts as a dialog.
  root.inert = true;
  root.classList.add("closing");
  root.classList.remove("open");
  if (isMotionReduced()) end();
  else setTimeout(end, FADE);
}
