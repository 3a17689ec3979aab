/**
 * Converts the open account's items to its current key, or to plain text. The server stores the progress, and the items
 * themselves show it, so a run continues where an earlier one has stopped, in any window. Only one window converts; the
 * others show the progress.
 */
import type { AccountKeys, ConversionRecord } from "../../../shared/protocol/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { callProcedure, createReadGuard, reloadForRefresh, WriteRefused } from "../../server/requests/index.ts";
import { announceAccountChange, account as openAccount, startSaves, waitForSaves } from "../../server/state/index.ts";
import { assignKeys } from "../keys/account-keys.ts";
import { writeSecurityMarker } from "../keys/encryption-state.ts";
import { conversionLock } from "./conversion-lock.ts";
import { ConversionQueue, hasIconToConvert, ownItems } from "./conversion-queue.ts";
import { askConversion, ConversionRefused, QUEUE, steer } from "./conversion-requests.ts";
import { type ConversionFailedItem, ItemFailure, itemFailure, maySkip } from "./failed-item.ts";
import { convertItemIcon, type KnownPictures, skipConversionIcon } from "./icon-conversion.ts";
import { FIRST_PACE, nextPace, type Pace } from "./pace.ts";

/** Shows the progress of a conversion. */
export interface ConversionDisplay {
  /** Whether items are being encrypted rather than decrypted */
  setDirection(encrypt: boolean): void;
  /** Called when a run starts. The total may not be known yet. */
  showStart(): void;
  /** Shows the server's state of a conversion that is paused or runs in another window. */
  showRecord(conversion: ConversionRecord): void;
  /** The number of converted items and icons */
  showProgress(done: number, total: number, conversion: ConversionRecord): void;
  showFailure(item: ConversionFailedItem | undefined, maySkip: boolean, mayCancel: boolean): void;
  showCompletion(): void;
}

const MIN_POLL_PAUSE = 500;
/** Browsers open no more connections to one server. */
const ICONS_AT_ONCE = 6;

/** Passes on the result of a promise if the run and its account are still the same; otherwise rejects. */
type Wanted = <Value>(promise: Promise<Value>) => Promise<Value>;

function wait(time: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, time));
}

/**
 * Reloads the page. First waits for unsaved text: either it is kept on the device because the account doesn't accept it
 * now, or the server may need a moment, before which the user shouldn't be asked about it.
 */
async function reloadSaved(): Promise<void> {
  for (let tries = 0; tries < 3 && (await waitForSaves()); tries++) await wait(MIN_POLL_PAUSE);
  reloadForRefresh();
}

export class ConversionRun {
  readonly #display: ConversionDisplay;
  /** Changes with every run, pause and cancellation, which ends the steps of earlier runs. */
  #runId = 0;
  #isBusy = false;
  #isSteering = false;
  #conversion: ConversionRecord | undefined;
  /** The state of the conversion that this page's tree reflects */
  #known: ConversionRecord | undefined;
  #failedItem: ConversionFailedItem | undefined;
  /** Items of a refused chunk. They are sent one by one to find the one that causes the refusal. */
  readonly #suspects = new Set<number>();
  #reloadsOnRetry = false;
  #done = 0;
  #total = 0;

  constructor(display: ConversionDisplay) {
    this.#display = display;
  }

  /** Starts or continues the conversion. Does nothing while it is running. */
  async run(): Promise<void> {
    if (this.#isBusy) return;
    this.#isBusy = true;
    this.#failedItem = undefined;
    this.#display.showStart();
    const wanted = this.#begin();
    try {
      if (!(await this.#takeTurn(wanted))) return;
      await this.#convertItems(wanted);
      await this.#convertIcons(wanted);
      await this.#complete(wanted);
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) this.#fail(error);
    }
  }

  /** Retries after a failure. */
  retry(): void {
    if (this.#reloadsOnRetry) void reloadSaved();
    else void this.run();
  }

  /** Checks whether another window has resumed a paused conversion. */
  look(): void {
    if (this.#conversion?.phase === "paused") void this.run();
  }

  /** Pauses or resumes. */
  async togglePause(): Promise<void> {
    await this.#steer(this.#conversion?.phase === "paused" ? "resume" : "pause");
  }

  /** Reverts the whole conversion and restores the account's previous state. */
  async cancel(): Promise<void> {
    await this.#steer("cancel");
  }

  /** Deletes the item that has stopped the conversion, and continues. */
  async skipFailedItem(): Promise<void> {
    const item = this.#failedItem;
    if (this.#isBusy || !item || !this.#conversion) return;
    this.#isBusy = true;
    const wanted = this.#begin();
    try {
      const skip = { stack_id: item.stack_id, confirm_delete: "1" } as const;
      this.#learn((await wanted(steer("skip_item", this.#conversion.id, skip))).conversion);
      const record = openAccount.stack[item.parent_id]?.[item.stack_id]?.[0];
      if (record) await wanted(openAccount.alterStackOrder({ ...record }, null, null, { no_animation: true }));
      this.#isBusy = false;
      await this.run();
    } catch (error) {
      if (codeOf(error) !== REQUEST_CANCELED) this.#fail(new ItemFailure({ ...item, reason: "save" }, error));
    }
  }

  /** Ends the current run. */
  end(): void {
    this.#runId++;
    this.#isBusy = false;
    conversionLock.release();
  }

  #begin(): Wanted {
    const runId = ++this.#runId;
    const guard = createReadGuard();
    const check = () => {
      guard.requireCurrent();
      if (runId !== this.#runId) throw canceledRequestError("The conversion has taken another course.");
    };
    return async (promise) => {
      try {
        return await promise;
      } finally {
        check();
      }
    };
  }

  #learn(conversion: ConversionRecord | undefined): void {
    // Answers for icons may arrive out of order.
    const isOlder = conversion?.id === this.#known?.id && conversion!.processed < this.#known!.processed;
    if (conversion && !isOlder) this.#conversion = this.#known = conversion;
  }

  /** Waits until it is this window's turn to convert items. Resolves with false if there is nothing to do. */
  async #takeTurn(wanted: Wanted): Promise<boolean> {
    let answer = await wanted(steer("status"));
    // This page has requested the change, or was just loaded, so its tree is up to date.
    let isFresh = conversionLock.isHeld || !this.#known;
    for (;;) {
      const { account, conversion } = answer;
      this.#conversion = conversion;
      this.#display.setDirection(account.ete_index > 0);
      if (!conversion || conversion.phase === "done") {
        await this.#finishElsewhere(account, wanted);
        return false;
      }
      if (conversion.phase === "paused") {
        this.#known ??= conversion;
        this.#rest(conversion);
        return false;
      }
      if (conversion.phase === "converting" && (await wanted(conversionLock.take()))) {
        const { id, processed } = this.#known ?? conversion;
        const isBehind = !isFresh && (id !== conversion.id || processed !== conversion.processed);
        if (account.ete_index === openAccount.ete_index && !isBehind) {
          this.#learn(conversion);
          return true;
        }
        conversionLock.release();
        await reloadSaved();
        return false;
      }
      // Pings may have reported the conversion since the tree was loaded.
      this.#known ??= openAccount.conversion?.id === conversion.id ? openAccount.conversion : conversion;
      isFresh = false;
      this.#display.showRecord(conversion);
      await wanted(wait(Math.max(MIN_POLL_PAUSE, conversion.poll_delay)));
      answer = await wanted(steer("poll", conversion.id));
    }
  }

  /** Stops here and leaves the conversion to another window or a later run. */
  #rest(conversion: ConversionRecord): void {
    this.#conversion = conversion;
    this.#isBusy = false;
    conversionLock.release();
    this.#display.showRecord(conversion);
  }

  async #convertItems(wanted: Wanted): Promise<void> {
    const items = ownItems(openAccount.stack);
    const { ete_index } = openAccount;
    const { id } = this.#conversion!;
    const queue = new ConversionQueue(items, ete_index, async (record) => {
      this.#learn((await skipConversionIcon(record, id)).conversion);
      this.#advance(1);
    });
    await wanted(queue.open());
    const waiting = items.filter((record) => record.ete_index === ete_index && hasIconToConvert(record)).length;
    this.#total = items.length + items.filter(({ icon }) => icon).length;
    this.#done = this.#total - queue.units - waiting;
    this.#advance(0);

    let pace = FIRST_PACE;
    while (queue.size) pace = await this.#sendChunk(queue, pace, wanted);
  }

  /** Sends the next items. Resolves with the pace for those after them. */
  async #sendChunk(queue: ConversionQueue, pace: Pace, wanted: Wanted): Promise<Pace> {
    const { ete_index, sync } = openAccount;
    const chunk = await wanted(queue.next(this.#suspects.size ? 1 : pace.records));
    const ids = chunk.map(({ stack_id }) => stack_id);
    const sentAt = performance.now();
    try {
      const post = { sync, conversion_id: this.#conversion!.id, chunk: JSON.stringify(chunk), ete_index };
      const answer = await wanted(askConversion("endToEndConvertChunk", post));
      const saved = new Set(answer.stack_ids.map(Number));
      if (!saved.size || saved.size !== answer.stack_ids.length || ![...saved].every((saved) => ids.includes(saved))) {
        throw new ConversionRefused("The server has confirmed other items than it was sent.", answer.conversion);
      }
      this.#learn(answer.conversion);
      for (const record of queue.take([...saved])) {
        if (!record.ete_index) record.decrypted = true;
        record.ete_index = ete_index;
        if (record.icon && !hasIconToConvert(record)) record.icon = `!${record.icon}`;
        this.#suspects.delete(record.stack_id);
      }
      this.#advance(saved.size);
    } catch (error) {
      // Only a refusal says something about the items. After a pause, an end or a lost connection, they can simply be
      // sent again.
      if (!(error instanceof ConversionRefused) || error.conversion?.phase !== "converting") throw error;
      if (chunk.length === 1) throw await itemFailure(error, queue.record(ids[0]!), "refused");
      for (const id of ids) this.#suspects.add(id);
      return FIRST_PACE;
    }
    const answerTime = performance.now() - sentAt;
    const next = nextPace(pace, answerTime);
    if (queue.size) await wanted(wait(next.pause));
    return next;
  }

  async #convertIcons(wanted: Wanted): Promise<void> {
    const waiting = ownItems(openAccount.stack).filter(hasIconToConvert).values();
    const { id } = this.#conversion!;
    const known: KnownPictures = new Map();
    // Each worker takes the next icon when it has finished one, because most of the time is spent waiting for the
    // server.
    const convertNext = async () => {
      for (const record of waiting) {
        const { conversion, icon } = await wanted(convertItemIcon(record, id, known));
        record.icon = icon;
        this.#learn(conversion);
        this.#advance(1);
      }
    };
    await Promise.all(Array.from({ length: ICONS_AT_ONCE }, convertNext));
  }

  #advance(units: number): void {
    this.#done += units;
    this.#display.showProgress(this.#done, this.#total, this.#conversion!);
  }

  async #complete(wanted: Wanted): Promise<void> {
    const { id } = this.#conversion!;
    const post = { conversion_id: id, boolEncrypt: openAccount.ete_index ? "1" : "0" } as const;
    const answer = await wanted(callProcedure("endToEndConvertDone", post, { sync: QUEUE, appliesEvents: true }));
    if (answer.conversion?.phase !== "done") throw new Error("Conversion completion was not confirmed.");
    this.#learn(answer.conversion);
    const { ete_index, key_check, key_check_old } = answer.account;
    // The record of the conversion stays, because the answer to an earlier ping may still arrive.
    Object.assign(openAccount, { ete_index, key_check, key_check_old, conversion: answer.conversion });
    for (const mark of ["endToEndEncrypting", "endToEndDecrypting"]) delete openAccount.settings.security?.[mark];
    await wanted(assignKeys(answer.account));
    document.body.classList.toggle("e2ee", Boolean(key_check));
    conversionLock.release();
    writeSecurityMarker(openAccount.hash);
    await wanted(announceAccountChange("encryption", { step: "key-changed" }, true));
    this.#display.showCompletion();
    // What was typed meanwhile can be saved now.
    void startSaves();
  }

  /**
   * Another window or device has ended or reverted the conversion. The page reloads with the account's current state.
   */
  async #finishElsewhere(account: AccountKeys, wanted: Wanted): Promise<void> {
    conversionLock.release();
    await wanted(assignKeys(account));
    writeSecurityMarker(account.hash);
    await reloadSaved();
  }

  async #steer(action: "pause" | "resume" | "cancel"): Promise<void> {
    if (this.#isSteering || !this.#conversion) return;
    this.#isSteering = true;
    const { id } = this.#conversion;
    const wanted = this.#begin();
    try {
      const { conversion } = await wanted(steer(action, id));
      this.#conversion = conversion;
      this.#isBusy = false;
      if (conversion?.phase === "paused") this.#rest(conversion);
      // Don't wait for the end, because the user may want to pause again.
      else void this.run();
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      this.#reloadsOnRetry = true;
      this.#fail(error);
    } finally {
      this.#isSteering = false;
    }
  }

  #fail(error: unknown): void {
    // Icons that are still being sent no longer change anything.
    this.#runId++;
    this.#isBusy = false;
    const conversion = conversionOf(error);
    // Another window has paused, finished or canceled the conversion.
    if (conversion?.phase === "paused") {
      this.#rest(conversion);
      return;
    }
    if (conversion?.phase === "done") {
      void this.run();
      return;
    }
    conversionLock.release();
    console.error("The account's conversion has stopped.", error);
    const message = "Bookmark conversion stopped: request or processing failure.";
    void reportClientError({ kind: "caught_error", message });
    this.#failedItem = error instanceof ItemFailure ? error.item : undefined;
    const item = this.#failedItem;
    const canSkip = item !== undefined && maySkip(item, this.#conversion, openAccount);
    this.#display.showFailure(item, canSkip, this.#conversion?.may_cancel !== undefined);
  }
}

/** The state of the conversion according to a refusal */
function conversionOf(error: unknown): ConversionRecord | null | undefined {
  if (error instanceof ConversionRefused) return error.conversion;
  return error instanceof WriteRefused ? error.answer.conversion : undefined;
}
