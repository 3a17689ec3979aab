/**
 * Imports the bookmarks of a file into the open account, batch by batch. Because the page may be closed at any time,
 * the progress is stored on the device, and the server accepts every batch only once.
 */
import { childrenInOrder, isPublicItem, LINK, locateStackItem, ROOT_ID } from "../../../shared/bookmarks/index.ts";
import type {
  BookmarkImportChunkResult,
  ImportedBookmarkItem,
  ImportPosition,
} from "../../../shared/protocol/index.ts";
import { lacksNetwork } from "../../core/addresses/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage, showSoftMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { applyPreparedProxyIcons, backgroundProxyActivityGate } from "../../lists/index.ts";
import {
  type AccountSaveGuard,
  callProcedure,
  createAccountSaveGuard,
  ProcedureError,
} from "../../server/requests/index.ts";
import { account, registerUnsaved, startLongTask } from "../../server/state/index.ts";
import { notifyWindowsOf } from "../../server/sync/index.ts";
import { FolderRecommendationClient } from "../../suggestions/account/index.ts";
import { asOwnItem } from "../own-items.ts";
import type { LeftOut } from "../read-bookmarks.ts";
import { waitForWholeAccount } from "../whole-account.ts";
import { type FittingBookmarks, fitItems } from "./fit-items.ts";
import { makeBatch } from "./import-batch.ts";
import { type ImportCounts, type ImportNote, ImportNotes } from "./import-notes.ts";
import { readImportFile } from "./read-import-file.ts";
import { WebsiteDetailsPreparationQueue } from "./website-details-preparation-queue.ts";

/** The progress of an import */
export interface BookmarkImportProgress extends ImportCounts {
  file_name: string;
  total_items: number;
}

export interface ImportState {
  phase: "idle" | "running" | "complete";
  progress: BookmarkImportProgress;
  /** At the end: what was left out or shortened */
  leftOut: readonly LeftOut[];
  shortened: readonly string[];
}

type OnProgress = (progress: BookmarkImportProgress) => void;

/** An import that can't start; the message is shown to the user. */
class ImportRefused extends Error {}

/**
 * In milliseconds, between attempts to reach the server. After the last one the import ends, and can be continued
 * later.
 */
const RETRY_DELAYS = [2000, 4000, 8000, 16_000, 30_000];

/** In milliseconds: long enough to read the notice */
const NOTICE_TIME = 6000;

function noProgress(file_name = ""): BookmarkImportProgress {
  return { file_name, total_items: 0, completed_items: 0, imported_bookmarks: 0, imported_folders: 0 };
}

const IDLE: ImportState = { phase: "idle", progress: noProgress(), leftOut: [], shortened: [] };

async function digestOf(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes));
  return [...digest].map((byte) => byte.toString(16).padStart(2, "0")).join("");
}

function startPosition(): ImportPosition {
  const last = childrenInOrder(account.stack, ROOT_ID).at(-1)?.order_id ?? 0;
  return { parents: [ROOT_ID], orders: [Math.max(last, 0) + 1], level: 1, last_stack: 0 };
}

/** Whether an answer is consistent and matches what was sent */
function isValidAnswer(
  result: BookmarkImportChunkResult | undefined,
  sent: number,
): result is BookmarkImportChunkResult {
  if (!result || !Array.isArray(result.parents) || !Array.isArray(result.orders)) return false;
  const { accepted, bookmarks_imported, chunk_iteration, folders_imported } = result;
  const counts = [accepted, bookmarks_imported, folders_imported, chunk_iteration];
  return (
    counts.every((count) => Number.isFinite(count) && count >= 0) &&
    accepted > 0 &&
    accepted <= sent &&
    bookmarks_imported + folders_imported === chunk_iteration
  );
}

/** Shows a brief notice that needs no action. */
function showMissingIconsNotice(error: unknown): void {
  if (codeOf(error) === REQUEST_CANCELED) return;
  console.error("Imported bookmark website details could not be prepared.", error);
  const text = "[[The icons of your new links can’t be fetched right now. Dovenix will try again. =imicon]]";
  showSoftMessage(lang(text), undefined, NOTICE_TIME);
}

/** Resolves after a delay, or as soon as the network is back. */
function pause(delay: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const ended = new AbortController();
    const end = () => {
      clearTimeout(timer);
      ended.abort();
      resolve();
    };
    // Without a network, wait for as long as it takes.
    const timer = lacksNetwork() ? undefined : setTimeout(end, delay);
    window.addEventListener("online", end, { signal: ended.signal });
    signal.addEventListener("abort", end, { signal: ended.signal });
  });
}

export class BookmarkFileImport {
  #state = IDLE;
  #run: AbortController | undefined;
  #isSample = false;
  /** The account of the last import */
  #hash = "";
  readonly #followers = new Set<(state: ImportState) => void>();
  readonly #details = new WebsiteDetailsPreparationQueue({
    request: (ids) => this.#prepare(ids),
    apply: (reply) => (reply.events ? applyPreparedProxyIcons(reply.events) : Promise.resolve()),
    activityGate: backgroundProxyActivityGate,
    onFailure: showMissingIconsNotice,
  });

  get state(): ImportState {
    return this.#state;
  }

  /** Reports the current state and every change. */
  follow(follower: (state: ImportState) => void, signal: AbortSignal): void {
    this.#followers.add(follower);
    signal.addEventListener("abort", () => this.#followers.delete(follower));
    follower(this.#state);
  }

  /** Imports a file that the user has chosen, and shows what happens. */
  async startFileImport(file: File): Promise<void> {
    if (this.#run) return;
    try {
      await this.#import(file, false);
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      if (error instanceof ImportRefused) {
        showHardMessage(error.message);
        return;
      }
      console.error("The import has failed.", error);
      const text =
        "[[The import was interrupted. Everything imported so far has been kept. Choose the same file again to continue. =imbrok]]";
      showHardMessage(lang(text));
    }
  }

  /**
   * Imports a file that comes with the application, without questions or messages. Rejects unless everything was
   * imported.
   */
  async importBookmarkFile(file: File, onProgress: OnProgress): Promise<BookmarkImportProgress> {
    if (this.#run) throw new Error("Another import is running.");
    return this.#import(file, true, onProgress);
  }

  /** Stops the import of such a file. */
  cancelSample(): void {
    if (this.#isSample) this.stopImport();
  }

  /** Stops the current import. What was imported stays. */
  stopImport(): void {
    this.#run?.abort(canceledRequestError("The import was stopped."));
  }

  /** Queues links that were added in another way, so that their web pages are read, too. */
  prepareDetails(ids: readonly number[]): void {
    if (this.#hash !== account.hash) {
      if (this.#run) return;
      this.#details.clear();
      this.#hash = account.hash;
    }
    this.#details.add(ids);
  }

  /** Returns to the choice of a file. */
  reset(): void {
    if (!this.#run) this.#show(IDLE);
  }

  /** Asks whether to stop a running import. Resolves with whether the user wants to stay on the page. */
  async confirmLeaveImport(): Promise<boolean> {
    const run = this.#run;
    if (!run || this.#isSample) return false;
    const ended = new AbortController();
    this.follow(({ phase }) => phase !== "running" && ended.abort(), ended.signal);
    const stops = await ask(
      lang("[[Stop the import? =imstop]]"),
      lang("[[Everything imported so far will be kept. =imstay]]"),
      [
        { label: lang("[[Stop =imstob]]"), value: true },
        { label: lang("[[Keep importing =imkeep]]"), value: false, primary: true, focus: true },
      ],
      ended.signal,
    );
    ended.abort();
    if (stops) run.abort(canceledRequestError("The import was stopped."));
    return !stops && this.#run === run;
  }

  #show(state: ImportState): void {
    this.#state = state;
    for (const follow of this.#followers) follow(state);
  }

  /** Runs an import, and cleans up however it ends. */
  async #import(file: File, isSample: boolean, onProgress?: OnProgress): Promise<BookmarkImportProgress> {
    const run = new AbortController();
    const { hash } = account;
    // The import also ends with the account while it waits, so that the next account can import at once.
    const guard = createAccountSaveGuard({ write: false });
    guard.signal.addEventListener("abort", () => run.abort(guard.signal.reason));
    this.#run = run;
    this.#isSample = isSample;
    this.#hash = hash;
    const ended = new Promise((resolve) => run.signal.addEventListener("abort", resolve));
    // Until the import is complete, leaving the page asks for confirmation, even between two batches.
    if (!isSample) registerUnsaved({ count: () => 1, save: () => ended, drop: () => this.stopImport() }, run.signal);
    const notes = isSample ? undefined : new ImportNotes(hash);
    this.#show({ ...IDLE, phase: isSample ? "idle" : "running", progress: noProgress(file.name) });
    account.isImporting = true;
    FolderRecommendationClient.setImportActive(true);
    this.#details.setImportRunning(true);
    let end = IDLE;
    try {
      // Two imports that continue from the same progress would import everything twice.
      const result = await navigator.locks.request(`dovenix-import-${hash}`, { ifAvailable: true }, async (lock) => {
        const busy = "[[Another window is importing bookmarks. Please wait until it is done. =imbusy]]";
        if (!lock) throw new ImportRefused(lang(busy));
        return this.#importFile(file, guard, run.signal, notes, onProgress);
      });
      if (!isSample) end = result;
      return result.progress;
    } finally {
      // The last batch may have been saved although its answer was lost.
      if (end === IDLE && guard.isCurrent()) void account.proc.sync.pingUpdate?.({ force: true });
      guard.finish();
      notes?.close();
      this.#run = undefined;
      run.abort();
      account.isImporting = false;
      FolderRecommendationClient.setImportActive(false);
      this.#details.setImportRunning(false);
      this.#show(end);
    }
  }

  async #importFile(
    file: File,
    guard: AccountSaveGuard,
    signal: AbortSignal,
    notes: ImportNotes | undefined,
    onProgress: OnProgress = () => {},
  ): Promise<ImportState> {
    const requireCurrent = () => {
      signal.throwIfAborted();
      guard.requireCurrent();
    };
    const nextTurn = startLongTask();
    const turn = () => {
      requireCurrent();
      return nextTurn();
    };
    const bytes = new Uint8Array(await file.arrayBuffer());
    const invalid = lang("[[Invalid file format =imform]]");
    const read = await readImportFile(bytes, lang("[[Untitled =imunti]]"), turn).catch((error: unknown) => {
      requireCurrent();
      console.error("The file could not be read.", error);
      throw new ImportRefused(invalid);
    });
    const { items, leftOut, shortened }: FittingBookmarks = await fitItems(read, turn);
    // Without any address, this is probably not a list of bookmarks but some other text.
    const isOther = leftOut.every(({ reason }) => reason === "no-address");
    if (!items.length && isOther) throw new ImportRefused(invalid);
    const digest = notes ? await digestOf(bytes) : "";
    let note = await this.#resumableNote(notes, digest, items, signal);
    requireCurrent();

    const progress = { ...noProgress(file.name), total_items: items.length };
    let position = note?.position ?? startPosition();
    if (note) {
      const { completed_items, imported_bookmarks, imported_folders } = note;
      Object.assign(progress, { completed_items, imported_bookmarks, imported_folders });
    }
    const tell = () => {
      if (notes) this.#show({ phase: "running", progress: { ...progress }, leftOut, shortened });
      onProgress({ ...progress });
    };
    tell();
    while (progress.completed_items < items.length) {
      const { ete_index, items: chunk } = await makeBatch(items, progress.completed_items, note?.batch.size);
      const batch = note?.batch ?? { size: chunk.length, request_id: crypto.randomUUID() };
      const isFirstAgain = note?.completed_items === 0;
      note = undefined;
      await notes?.write({ ...progress, digest, position, batch });
      requireCurrent();
      const result = await this.#send(chunk, ete_index, position, batch.request_id, signal);
      requireCurrent();
      if (isFirstAgain && (await this.#isGone(result, signal))) continue;
      const { accepted, bookmarks_imported, folders_imported, level, link_stack_ids, orders, parents } = result;
      position = { parents, orders, level, last_stack: result.last_stack };
      progress.completed_items += accepted;
      progress.imported_bookmarks += bookmarks_imported;
      progress.imported_folders += folders_imported;
      if (!ete_index) this.#details.add(link_stack_ids);
      tell();
      // This shows the new rows, as if another window had added them.
      await account.proc.sync.pingUpdate?.({ force: true });
      requireCurrent();
    }
    await notes?.forget();
    notifyWindowsOf(account.hash);
    return { phase: "complete", progress, leftOut, shortened };
  }

  /** Whether everything from a batch was deleted again since; then the batch has to be sent once more. */
  async #isGone({ last_stack, link_stack_ids }: BookmarkImportChunkResult, signal: AbortSignal): Promise<boolean> {
    await waitForWholeAccount(signal);
    // This rejects without an answer: if the items aren't known to be deleted, they must not be imported twice.
    await account.proc.sync.recover?.();
    return ![last_stack, ...link_stack_ids].some((id) => locateStackItem(account.stack, id));
  }

  /** How many of these links the account still contains. Rejects if the import is stopped in the meantime. */
  async #countHere(items: readonly ImportedBookmarkItem[], signal: AbortSignal): Promise<number> {
    await waitForWholeAccount(signal);
    // Without an answer, use what the page knows.
    await account.proc.sync.recover?.().catch(() => {});
    signal.throwIfAborted();
    const records = Object.values(account.stack).flatMap((children) => Object.values(children));
    const links = records.filter(({ 0: record }) => !isPublicItem(record) && asOwnItem(record).is_url === LINK);
    const addresses = new Set(links.map(({ 0: { value } }) => value));
    return items.filter(({ link }) => link !== undefined && addresses.has(link)).length;
  }

  /**
   * The stored progress of an interrupted import of the same file, if it should be continued. Rejects if the user
   * cancels.
   */
  async #resumableNote(
    notes: ImportNotes | undefined,
    digest: string,
    items: readonly ImportedBookmarkItem[],
    signal: AbortSignal,
  ): Promise<ImportNote | undefined> {
    const note = await notes?.read();
    if (note?.digest !== digest || note.total_items !== items.length) return undefined;
    // Only the server knows whether the first batch has arrived.
    if (!note.completed_items) return note;
    // The last batch may have been saved although its answer was lost.
    const here = await this.#countHere(items.slice(0, note.completed_items + note.batch.size), signal);
    // Everything from the import has been deleted since.
    const isGone = !here && note.imported_bookmarks > 0;
    const total = items.filter(({ type }) => type === "link").length;
    const text = "[[{done} of {total} bookmarks from this file have already been imported. =imdone]]";
    const count = (number: number) => number.toLocaleString(currentLanguage());
    const continues = await ask(
      lang("[[Continue where it stopped? =imgoon]]"),
      fill(lang(text), { done: count(here), total: count(total) }),
      [
        { label: lang("[[Start over =imbegi]]"), value: false, primary: isGone },
        { label: lang("[[Continue =imgobu]]"), value: true, primary: !isGone, focus: !isGone },
      ],
      signal,
    );
    if (continues === undefined) throw canceledRequestError("The user has canceled the import.");
    return continues ? note : undefined;
  }

  /** Sends a batch until the server answers. All attempts have the same id, so that the batch is saved only once. */
  async #send(
    chunk: readonly ImportedBookmarkItem[],
    ete_index: number,
    position: ImportPosition,
    request_id: string,
    signal: AbortSignal,
  ): Promise<BookmarkImportChunkResult> {
    const post = {
      chunk: JSON.stringify(chunk),
      parents: JSON.stringify(position.parents),
      orders: JSON.stringify(position.orders),
      level: position.level,
      last_stack: position.last_stack,
      is_ete: Boolean(ete_index),
      ete_index,
      request_id,
      // The events come with the next ping, because the page doesn't draw rows for its own changes.
      sync: "",
    };
    for (let tries = 0; ; tries++) {
      try {
        const answer = await callProcedure("import_bookmarks", post, { sync: "import", signal });
        if (isValidAnswer(answer.result, chunk.length)) return answer.result;
        throw new Error("Bookmark import did not accept the chunk");
      } catch (error) {
        const delay = RETRY_DELAYS[tries];
        if (!(error instanceof ProcedureError) || error.isFinal || delay === undefined) throw error;
        await pause(delay, signal);
        signal.throwIfAborted();
      }
    }
  }

  async #prepare(ids: readonly number[]) {
    const ineligible = ids.map((stack_id) => ({ stack_id, status: "ineligible" as const }));
    if (account.hash !== this.#hash || account.unloading) {
      this.#details.clear();
      return { success: "true", results: ineligible };
    }
    const fields = { stack_ids: JSON.stringify(ids), source: "import" } as const;
    const events = await callProcedure("prepare_proxy_icons", fields, { ofAccount: true });
    return { success: "true", results: events.results, events };
  }
}
