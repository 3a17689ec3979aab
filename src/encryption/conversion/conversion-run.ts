/**
 * Converts the open account's items to the key that it has now, or to none. The server keeps how far that is and the items tell it
 * themselves, so a run goes on wherever an earlier one has ended, in whichever window. Of all windows one converts, the others look on.
 */
import type { AccountKeys, ConversionRecord } from "../../../shared/protocol/index.ts";
import { reportClientError } from "../../core/error-reports/index.ts";
import { canceledRequestError, codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { callProcedure, createReadGuard, reloadForRefresh, WriteRefused } from "../../server/requests/index.ts";
import { announceAccountChange, account as openAccount, settleUnsaved, startSaves } from "../../server/state/index.ts";
import { sortKeys } from "../keys/account-keys.ts";
import { writeSecurityMarker } from "../keys/encryption-state.ts";
import { conversionLock } from "./conversion-lock.ts";
import { ConversionQueue, hasIconToConvert, ownItems } from "./conversion-queue.ts";
import { askConversion, ConversionRefused, QUEUE, steer } from "./conversion-requests.ts";
import { type ConversionFailedItem, ItemFailure, itemFailure, maySkip } from "./failed-item.ts";
import { convertItemIcon, type KnownPictures, skipConversionIcon } from "./icon-conversion.ts";
import { FIRST_PACE, nextPace, type Pace } from "./pace.ts";

/** Who shows how far a run is. */
export interface ConversionDisplay {
  /** Whether items are sealed; otherwise they are opened for good. */
  setDirection(encrypt: boolean): void;
  /** A run begins, and may not know yet how much there is. */
  showStart(): void;
  /** What the server says of a conversion that another window drives, or that is paused. */
  showRecord(conversion: ConversionRecord): void;
  /** How much is done, in items and icons. */
  showProgress(done: number, total: number, conversion: ConversionRecord): void;
  showFailure(item: ConversionFailedItem | undefined, maySkip: boolean, mayCancel: boolean): void;
  showCompletion(): void;
}

const SHORTEST_POLL = 500;
/** Browsers have no more connections to one server. */
const ICONS_AT_ONCE = 6;

/** Passes on what a promise brings, as long as the run and its account are the same. */
type Wanted = <Value>(promise: Promise<Value>) => Promise<Value>;

function wait(time: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, time));
}

/**
 * Loads the page anew. Words that the account doesn't take now lie on the device by then; for others, the server may need a moment, and
 * nobody is asked about them before that.
 */
async function reloadSaved(): Promise<void> {
  for (let tries = 0; tries < 3 && (await settleUnsaved()); tries++) await wait(SHORTEST_POLL);
  reloadForRefresh();
}

export class ConversionRun {
  readonly #display: ConversionDisplay;
  /** Changes with every run, pause and cancellation: steps of an earlier one end there. */
  #runId = 0;
  #isBusy = false;
  #isSteering = false;
  #conversion: ConversionRecord | undefined;
  /** How far the conversion is in this page's tree. */
  #known: ConversionRecord | undefined;
  #failedItem: ConversionFailedItem | undefined;
  /** Items of a chunk that was refused: each goes out alone, so that the one is found. */
  readonly #suspects = new Set<number>();
  #reloadsOnRetry = false;
  #done = 0;
  #total = 0;

  constructor(display: ConversionDisplay) {
    this.#display = display;
  }

  /** Begins, or goes on with what is left. Does nothing while it is busy. */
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

  /** Tries again after a failure. */
  retry(): void {
    if (this.#reloadsOnRetry) void reloadSaved();
    else void this.run();
  }

  /** Another window may have gone on with a conversion that was paused. */
  look(): void {
    if (this.#conversion?.phase === "paused") void this.run();
  }

  /** Pauses, or goes on. */
  async togglePause(): Promise<void> {
    await this.#steer(this.#conversion?.phase === "paused" ? "resume" : "pause");
  }

  /** Takes the whole conversion back: the account is as it was before. */
  async cancel(): Promise<void> {
    await this.#steer("cancel");
  }

  /** Deletes the item at which the run has stopped, and goes on. */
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

  /** Ends whatever is under way. */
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
    // Answers to icons may come in another order than they were given.
    const isOlder = conversion?.id === this.#known?.id && conversion!.processed < this.#known!.processed;
    if (conversion && !isOlder) this.#conversion = this.#known = conversion;
  }

  /** Waits until it is this window's turn to convert. Answers false when there is nothing to do for it. */
  async #takeTurn(wanted: Wanted): Promise<boolean> {
    let answer = await wanted(steer("status"));
    // This page has posted the switch, or was just loaded: its tree is as the server's.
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
      // Pings may have told of it since the tree was loaded.
      this.#known ??= openAccount.conversion?.id === conversion.id ? openAccount.conversion : conversion;
      isFresh = false;
      this.#display.showRecord(conversion);
      await wanted(wait(Math.max(SHORTEST_POLL, conversion.poll_delay)));
      answer = await wanted(steer("poll", conversion.id));
    }
  }

  /** Leaves the account to others, or to a later run. */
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

  /** Sends the next items. Answers the pace for those after them. */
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
        throw new ConversionRefused("The server has named other items than it was sent.", answer.conversion);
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
      // Only a refusal says something about the items. A pause, an end or a lost connection says nothing.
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
    // Each takes the next one as soon as it is done: most of the time goes by between page and server.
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
    const answer = await wanted(callProcedure("endToEndConvertDone", post, { sync: QUEUE, takesEvents: true }));
    if (answer.conversion?.phase !== "done") throw new Error("Conversion completion was not confirmed.");
    this.#learn(answer.conversion);
    const { ete_index, key_check, key_check_old } = answer.account;
    // Its record stays: a ping that was answered before the end may come after it.
    Object.assign(openAccount, { ete_index, key_check, key_check_old, conversion: answer.conversion });
    for (const mark of ["endToEndEncrypting", "endToEndDecrypting"]) delete openAccount.settings.security?.[mark];
    await wanted(sortKeys(answer.account));
    document.body.classList.toggle("e2ee", Boolean(key_check));
    conversionLock.release();
    writeSecurityMarker(openAccount.hash);
    await wanted(announceAccountChange("encryption", { step: "key-changed" }, true));
    this.#display.showCompletion();
    // What was typed meanwhile can be saved from here on.
    void startSaves();
  }

  /** Another window or device has ended the conversion, or taken it back: the page begins anew with what the account is now. */
  async #finishElsewhere(account: AccountKeys, wanted: Wanted): Promise<void> {
    conversionLock.release();
    await wanted(sortKeys(account));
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
      else await this.run();
    } catch (error) {
      if (codeOf(error) === REQUEST_CANCELED) return;
      this.#reloadsOnRetry = true;
      this.#fail(error);
    } finally {
      this.#isSteering = false;
    }
  }

  #fail(error: unknown): void {
    // Icons that are still on their way change nothing any more.
    this.#runId++;
    this.#isBusy = false;
    const conversion = conversionOf(error);
    // Somebody else has paused, finished or cancelled it.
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

/** How far a refusal says that the conversion is. */
function conversionOf(error: unknown): ConversionRecord | null | undefined {
  if (error instanceof ConversionRefused) return error.conversion;
  return error instanceof WriteRefused ? error.answer.conversion : undefined;
}
