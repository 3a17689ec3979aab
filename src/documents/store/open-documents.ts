/**
 * The documents open in this page, including those whose panels were closed before everything was saved. Events of the
 * page and the account are passed on to all of them.
 */
import { isPublicItem, locateStackItem } from "../../../shared/bookmarks/index.ts";
import { MAX_WATCHED_DOCUMENTS } from "../../../shared/protocol/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { mayLeave } from "../../server/requests/index.ts";
import { account, onAccountChange, onUnsavedDiscarded, registerUnsaved } from "../../server/state/index.ts";
import type { DocumentController } from "./document-controller.ts";
import { restoreUnsavedDocumentChanges } from "./unsaved-document-changes.ts";

/** In the order in which they were opened */
export const openDocuments = new Set<DocumentController>();

function currentDocuments(): DocumentController[] {
  return [...openDocuments].filter(({ context }) => context.current);
}

/**
 * Saves all open documents, and rejects if one can't be saved. With `lock`, they become read-only immediately, because
 * the account is about to get another key. `unlockTextDocuments` ends that, and so does a rejection.
 */
export async function flushTextDocuments(lock = false): Promise<void> {
  const documents = [...openDocuments];
  if (lock) for (const document of documents) document.setEditable(false);
  try {
    const areSaved = await Promise.all(documents.map((document) => document.flush()));
    if (areSaved.includes(false)) throw new Error("A document has unsaved changes.");
    if (lock) for (const document of openDocuments) await document.lock();
  } catch (error) {
    if (lock) unlockTextDocuments();
    throw error;
  }
}

/** Allows editing again. */
export function unlockTextDocuments(): void {
  for (const document of openDocuments) document.unlock();
}

/** Whether the document belongs to the account and others may not edit it */
function isOwnAlone({ context, sharing, stack }: DocumentController): boolean {
  return !sharing && !context.isVisitor && !isPublicItem(stack);
}

/**
 * The account's own documents whose changes this page wants to receive. For documents that others may edit, changes
 * arrive with the locks.
 */
function watchedDocuments(): number[] {
  const watched = currentDocuments().filter(
    (document) => !document.detached && document.view?.editable && isOwnAlone(document),
  );
  return [...new Set(watched.map(({ stack }) => Number(stack.stack_id)))].slice(0, MAX_WATCHED_DOCUMENTS);
}

/** Shows a document of the lists in full screen. */
export function expandDocumentFromHash(stackId: number): void {
  const isIt = ({ body, stack }: DocumentController) => stack.stack_id === stackId && body.closest("#menuStack");
  currentDocuments().find(isIt)?.setFullscreen?.(true);
}

/** Loads others' changes and retries failed saves, because the server has just answered. */
function followPing(changed: readonly number[]): void {
  for (const document of currentDocuments()) {
    const { autosave, detached, stack } = document;
    const isBehind = autosave.needsRefresh || changed.includes(Number(stack.stack_id));
    if (isBehind && !detached) void autosave.refresh();
    else if (document.isUnsaved) void document.flush();
  }
}

/** Whether the user is being asked about unsaved text */
let isAsking = false;

/** A screen may only be left when all text has been saved, or the user agrees to lose it. */
function guardRouteChange(event: Event): void {
  for (const { sharing } of openDocuments) sharing?.depart();
  if (![...openDocuments].some((document) => document.isUnsaved && !document.isKept)) return;
  event.preventDefault();
  // When the user is signed out, each refused request tries to leave the page.
  if (isAsking) return;
  isAsking = true;
  showHardMessage(lang("[[Your document is still being saved. Please try again in a moment. =tedrou]]"));
  mayLeave()
    .catch(reportError)
    .finally(() => {
      isAsking = false;
    });
}

function endAll(): void {
  for (const document of [...openDocuments]) document.end();
}

/** Follows the page and the account until the visit ends. */
export function followOpenDocuments(visit: AbortSignal): void {
  account.privateOpenTextDocuments = watchedDocuments;
  const unsaved = () => [...openDocuments].filter((document) => document.isUnsaved);
  const giveUp = () => {
    for (const document of unsaved()) document.discardUnsaved();
  };
  onUnsavedDiscarded(giveUp, visit);
  registerUnsaved(
    {
      count: () => unsaved().length,
      kept: () => unsaved().filter((document) => document.isKept).length,
      save: () => Promise.all(unsaved().map((document) => document.flush())),
      keep: () =>
        Promise.all(
          unsaved()
            .filter(({ isOwner }) => isOwner)
            .map((document) => document.keep()),
        ),
      drop: giveUp,
    },
    visit,
  );
  // The user may never return to a hidden page, because phones close them without notice.
  const saveUnseen = () => {
    if (!document.hidden) return;
    for (const each of unsaved()) {
      each.prepareForKill();
      void each.flush();
    }
  };
  document.addEventListener("visibilitychange", saveUnseen, { signal: visit });
  // Don't await loads and saves here, because they wait for the sync engine, which waits for these listeners.
  onAccountChange("documents", ({ stackIds }) => followPing(stackIds), visit);
  onAccountChange("items", endDeleted, visit);
  onAccountChange(
    "encryption",
    ({ step }) => {
      if (step !== "key-changed") return;
      const documents = [...openDocuments].map((document) => document.applyNewKey());
      void Promise.all(documents).then(restoreUnsavedDocumentChanges);
    },
    visit,
  );
  const followItem = ({ detail }: CustomEvent<{ stackId: number }>) => {
    const record = locateStackItem(account.stack, detail.stackId)?.item;
    for (const document of currentDocuments()) {
      const isIt = record && document.stack.stack_id === detail.stackId && !document.detached;
      if (isIt) void document.followItem(record.value);
    }
  };
  window.addEventListener("dovenix-text-document-change", followItem as EventListener, { signal: visit });
  window.addEventListener("dovenix-before-route-change", guardRouteChange, { signal: visit });
  visit.addEventListener("abort", endAll, { once: true });
}

/** Discards unsaved changes of deleted documents. */
function endDeleted({ structureChanged }: { structureChanged: boolean }, isOwn: boolean): void {
  if (!structureChanged) return;
  for (const document of currentDocuments()) if (document.isDeleted) document.endDeleted(isOwn);
}
