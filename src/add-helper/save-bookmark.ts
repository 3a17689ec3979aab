/** Saves the content of the form for new bookmarks. */
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import { AddRefused } from "../bookmarks/index.ts";
import { lacksNetwork } from "../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../core/errors/index.ts";
import { hard_message, showHardMessage } from "../core/notices/index.ts";
import { q } from "../core/q/index.ts";
import { lang } from "../core/texts/index.ts";
import { showActionNotice } from "../details/panels/index.ts";
import { account } from "../server/state/index.ts";
import type { FolderRecommendationDraft } from "../suggestions/index.ts";
import { addHelperHooks } from "./add-helper-hooks.ts";
import { keepsOwnTexts, newFolderNames, validDraftUrl } from "./draft-rules.ts";
import type { DraftStore } from "./draft-store.ts";
import { type NewBookmarkForm, scriptTitle } from "./new-bookmark-form.ts";

interface SaveOptions {
  store: DraftStore;
  /** Called when the bookmark exists and the form is no longer needed. */
  onSaved(): void;
}

/** Adds the bookmark. If that fails, the user sees the reason, and the form stays as it was. */
export async function saveBookmark(form: NewBookmarkForm, { onSaved, store }: SaveOptions): Promise<void> {
  form.settle();
  form.completeAddress();
  form.showError("");
  const draft = structuredClone(form.draft);
  const title = draft.title.trim();
  const address = validDraftUrl(draft.url);
  if (!address) return form.showError(lang("[[Enter an address that can be opened. =ahnoad]]"));
  if (!title) return form.showMissingTitle();
  const { reminder } = draft;
  const isLate = reminder !== null && !isAhead(reminder);

  // If the answer gets lost, changed texts would make the next attempt add a second bookmark.
  const resumePreview = form.stopPreview();
  const unlock = lock(form);
  let bookmark: StackRecord | undefined;
  try {
    // The draft is stored first, in case the page is closed.
    await form.persist();
    if (!form.isCurrent) return;
    bookmark = await add(draft, address, title);
  } catch (error) {
    if (!form.isCurrent || codeOf(error) === REQUEST_CANCELED) return;
    console.error("Could not save the add draft.", error);
    if (error instanceof AddRefused) resumePreview();
    form.render();
    const text = lang("[[The bookmark could not be saved. Please try again. =ahfail]]");
    // Does nothing if the error has been reported before.
    hard_message(text, { priority: "P0", category: "bookmark-save", error });
  } finally {
    unlock();
  }
  if (!bookmark) return;

  const { isCurrent } = form;
  // Must start before the account can be closed, or the draft would appear again beside its bookmark.
  void store.remove();
  if (isCurrent) onSaved();
  const isReminded = await remind(draft, bookmark, title);
  if (!isCurrent) return;
  const lateText = "[[Bookmark saved, but the time of its reminder had passed =ahlate]]";
  showActionNotice(bookmark, isLate ? lang(lateText) : undefined);
  if (!isReminded) {
    showHardMessage(lang("[[The bookmark is saved, but its reminder could not be set. =ahnrem]]"));
  }
}

/** Locks a form that is being saved. Returns the function that unlocks it and restores the focus. */
function lock({ panel }: NewBookmarkForm): () => void {
  const focused = document.activeElement as HTMLElement | null;
  const hadFocus = panel.form.contains(focused);
  panel.form.inert = true;
  panel.save.disabled = true;
  q(panel.save).buttonLoading();
  return () => {
    panel.form.inert = false;
    panel.save.disabled = false;
    q(panel.save).buttonStopLoading();
    if (hadFocus && !panel.root.inert) focused!.focus({ preventScroll: true });
  };
}

async function add(draft: FolderRecommendationDraft, address: string, title: string): Promise<StackRecord | undefined> {
  // Other changes wait for the network, but this one would keep its form open until then.
  if (lacksNetwork()) throw new Error("There is no connection.");
  const { description, icon, notes, parentId, protocolOmitted, tags } = draft;
  const added = await account.addBookmark(address, parentId, {
    forceType: "link",
    protocolOmitted,
    nickname: title,
    description,
    tags,
    notes,
    icon,
    createFolderNames: newFolderNames(draft),
    preserveMetadata: keepsOwnTexts(draft, address, scriptTitle()),
    isAwaited: true,
    rejectOnError: true,
  });
  if (!added) return undefined;
  return "bookmark" in added ? (added.bookmark as StackRecord) : added;
}

/** A draft may be days old, so its reminder may be in the past when it is saved. */
function isAhead({ remindAt }: NonNullable<FolderRecommendationDraft["reminder"]>): boolean {
  return Date.parse(remindAt) > Date.now();
}

/** Sets the chosen reminder, unless its time has passed. Resolves with false if that fails. */
async function remind({ reminder }: FolderRecommendationDraft, { stack_id }: StackRecord, label: string) {
  if (!reminder || !addHelperHooks.setReminder || !isAhead(reminder)) return true;
  try {
    await addHelperHooks.setReminder({ ...reminder, stackId: Number(stack_id), label });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return true;
    console.error("The reminder of a new bookmark could not be set.", error);
    return false;
  }
  return true;
}
