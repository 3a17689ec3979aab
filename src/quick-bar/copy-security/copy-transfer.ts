/**
 * Encrypts copies that came into an encrypted account as plain text: first their texts, a few at a time, then their
 * icons, one by one, to keep the load on the server low. One run handles all copies of the page. What it can't finish
 * is continued the next time the account opens.
 */
import { assertBookmarkBatch, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { type ConvertedItem, ENCRYPTION_CHANGED } from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { convertedItem, convertItemIcon, hasIconToConvert, storeSealedItems } from "../../encryption/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { AppState, account, isEncryptionProcessing, isSealedAccount } from "../../server/state/index.ts";

const MAX_IN_BATCH = 4;
const MAX_RETRIES = 6;
/** All in milliseconds */
const MAX_WAIT = 25_000;
const AFTER_BATCH = 700;
const AFTER_ICON = 400;
const STALL_TIMEOUT = 120_000;
const READING_TIME = 5000;

/** A copy. Its texts are one unit of work, and its icon is another if it has one. */
interface CopyTransferUnit {
  readonly stackId: number;
  /** Its last known folder */
  parentId: number;
  readonly hasIcon: boolean;
  stackDone: boolean;
  iconDone: boolean;
  /** How often the server has refused its texts */
  retries: number;
}

export interface CopyTransferState {
  /** Whether a run is active */
  processing: boolean;
  /** The copies whose texts still have to be encrypted */
  queue: number[];
  /** All copies since the last reset, by id */
  meta: Map<number, CopyTransferUnit>;
  totalUnits: number;
  /** Successful and failed ones */
  processedUnits: number;
  failedUnits: number;
  /** Shown when no run is active */
  message: string;
  /** Changes when a run starts or ends, which ends the steps of earlier runs. */
  runId: number;
  /** When the latest run started, in milliseconds */
  startedAt: number;
}

/** Shows the progress of the run. */
export interface CopyTransferDisplay {
  renderCopyTransferState(state: CopyTransferState): void;
  /** The final message has been shown long enough. If no items are selected, the menu can close. */
  remove(): void;
}

interface Ending {
  runId?: number;
  message?: string;
  /** Counts everything that isn't done yet as failed. */
  forceFailPending?: boolean;
  hideDelay?: number;
}

type IsWanted = () => boolean;

/** Whether an item's texts aren't encrypted with the open account's current key */
export function needsCopySecurity(record: StackRecord): boolean {
  const generation = Number(account.ete_index) || 0;
  return isSealedAccount() && generation > 0 && (Number(record.ete_index) || 0) !== generation;
}

/**
 * Encrypts the fields of a copy that are sent. Rejects if no key decrypts it, because its ciphertext would otherwise be
 * encrypted as if it were the text.
 */
export async function encryptCopiedStack(record: StackRecord): Promise<ConvertedItem> {
  if (!(await AppState.security!.decryptStack(record))) throw new Error("No key can decrypt a copy.");
  const item = await convertedItem(record);
  // Otherwise the server would refuse the whole batch.
  assertBookmarkBatch([{ ...item }]);
  return item;
}

function delay(time: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, time));
}

export class CopyTransfer {
  readonly state: CopyTransferState = {
    processing: false,
    queue: [],
    meta: new Map(),
    totalUnits: 0,
    processedUnits: 0,
    failedUnits: 0,
    message: "",
    runId: 0,
    startedAt: 0,
  };
  /** The menu for selected items, while it exists */
  display: CopyTransferDisplay | undefined;
  #guard = createReadGuard();
  #hiding: ReturnType<typeof setTimeout> | undefined;
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  /** Whether there is progress to show */
  get isBusy(): boolean {
    const { processedUnits, processing, totalUnits } = this.state;
    return (processing || processedUnits < totalUnits) && this.#guard.isCurrent();
  }

  /** Encrypts these items of the account if necessary, in the current run or a new one. */
  queueCopyTransfer(copies: readonly StackRecord[]): void {
    const { state } = this;
    // Copies of an account that was closed must not delay those of the next one.
    if (!this.#guard.isCurrent()) this.end();
    if (!state.processing && !state.queue.length && state.totalUnits) this.#reset();
    const before = state.meta.size;
    for (const record of copies) {
      const { icon, parent_id, stack_id } = record;
      if (state.meta.has(stack_id) || !(needsCopySecurity(record) || (isSealedAccount() && hasIconToConvert(record)))) {
        continue;
      }
      const hasIcon = Boolean(icon);
      const unit = {
        stackId: stack_id,
        parentId: parent_id,
        hasIcon,
        stackDone: false,
        iconDone: !hasIcon,
        retries: 0,
      };
      state.meta.set(stack_id, unit);
      state.queue.push(stack_id);
      state.totalUnits += hasIcon ? 2 : 1;
    }
    if (state.meta.size === before) return;
    clearTimeout(this.#hiding);
    state.message = lang("[[Securing copied items... =d6a097]]");
    this.renderCopyTransferState();
    void this.runCopyTransfer();
  }

  /** Encrypts the queued copies. Resolves when none is left, or the account was closed. */
  async runCopyTransfer(): Promise<void> {
    const { state } = this;
    if (state.processing) return;
    const guard = createReadGuard();
    const runId = ++state.runId;
    const isWanted = () => runId === state.runId && guard.isCurrent();
    this.#guard = guard;
    state.processing = true;
    state.startedAt = Date.now();
    this.#armWatchdog();
    this.renderCopyTransferState();
    let message: string | undefined;
    try {
      while (state.queue.length && isWanted()) {
        // A conversion processes all items, including these.
        if (isEncryptionProcessing(account)) this.end();
        else await this.#secureBatch(isWanted);
      }
    } catch (error) {
      if (isWanted()) console.error("Not all copied items of an encrypted account could be encrypted.", error);
      message = lang("[[Encrypting the copies has stopped. It will continue when Dovenix restarts. =qsenc5]]");
    }
    if (runId !== state.runId) return;
    if (!guard.isCurrent()) this.end();
    else this.finalizeCopyTransfer({ runId, ...(message && { message, forceFailPending: true }) });
  }

  /** Ends the run with this number, or the current one, and shows its result. */
  finalizeCopyTransfer({ forceFailPending = false, hideDelay = READING_TIME, message, runId }: Ending = {}): void {
    const { state } = this;
    if (runId !== undefined && runId !== state.runId) return;
    this.#clearTimers();
    state.processing = false;
    state.queue.length = 0;
    if (forceFailPending) state.failedUnits += state.totalUnits - state.processedUnits;
    for (const unit of state.meta.values()) unit.stackDone = unit.iconDone = true;
    state.processedUnits = state.totalUnits;
    state.message = message ?? this.#lastWord();
    state.runId++;
    this.renderCopyTransferState();
    if (!hideDelay || !state.message) return;
    this.#hiding = setTimeout(() => {
      this.#reset();
      this.display?.remove();
      this.renderCopyTransferState();
    }, hideDelay);
  }

  /** Updates the progress in the menu, if it exists. */
  renderCopyTransferState(): void {
    this.display?.renderCopyTransferState(this.state);
  }

  /** Ends the run silently when its account is closed. */
  end(): void {
    this.state.runId++;
    this.#reset();
    this.display?.remove();
    this.renderCopyTransferState();
  }

  #lastWord(): string {
    const { failedUnits: count, totalUnits } = this.state;
    if (count === 1) return fill(lang("[[Copy security finished with {count} issue. =olt87p]]"), { count });
    if (count) return fill(lang("[[Copy security finished with {count} issues. =qsenc3]]"), { count });
    return totalUnits ? lang("[[The copies are encrypted. =qsenc2]]") : "";
  }

  /** Encrypts the texts of the next copies, then their icons. */
  async #secureBatch(isWanted: IsWanted): Promise<void> {
    const { ete_index } = account;
    const icons: CopyTransferUnit[] = [];
    const sealed = new Map<CopyTransferUnit, ConvertedItem>();
    for (const unit of this.#nextUnits()) {
      const record = this.#find(unit);
      if (!record) this.#fail(unit);
      else if (needsCopySecurity(record)) {
        try {
          sealed.set(unit, await encryptCopiedStack(record));
        } catch (error) {
          if (!isWanted()) return;
          console.error("A copy could not be encrypted.", unit.stackId, error);
          this.#fail(unit);
        }
        if (!isWanted()) return;
      } else {
        this.#markDone(unit, "stack");
        if (hasIconToConvert(record)) icons.push(unit);
        else this.#markDone(unit, "icon");
      }
    }
    this.renderCopyTransferState();
    // Some of them may be encrypted with the previous key.
    if (account.ete_index !== ete_index) {
      this.state.queue.unshift(...[...sealed.keys()].map(({ stackId }) => stackId));
      return;
    }
    if (sealed.size) {
      const stored = await this.#store([...sealed.values()], ete_index, isWanted);
      if (!isWanted()) return;
      for (const unit of sealed.keys()) {
        if (!stored.has(unit.stackId)) this.#tryAgain(unit);
        else {
          this.#markDone(unit, "stack");
          if (this.#find(unit)?.icon) icons.push(unit);
          else this.#markDone(unit, "icon");
        }
      }
      this.renderCopyTransferState();
    }
    for (const unit of icons) {
      await this.#convertIcon(unit, isWanted);
      if (!isWanted()) return;
      this.renderCopyTransferState();
      await delay(AFTER_ICON);
      if (!isWanted()) return;
    }
    if (!sealed.size) return;
    this.#armWatchdog();
    await delay(AFTER_BATCH);
  }

  /**
   * The first copies in the queue. One that was refused is sent alone from then on, because it may be the reason why
   * the others were refused.
   */
  #nextUnits(): CopyTransferUnit[] {
    const { meta, queue } = this.state;
    const units: CopyTransferUnit[] = [];
    while (queue.length && units.length < MAX_IN_BATCH) {
      const unit = meta.get(queue[0]!)!;
      if (unit.retries && units.length) break;
      units.push(unit);
      queue.shift();
      if (unit.retries) break;
    }
    return units;
  }

  /** Sends encrypted copies. Resolves with the ids of those that the server has stored. */
  async #store(items: ConvertedItem[], generation = 0, isWanted: IsWanted): Promise<ReadonlySet<number>> {
    try {
      // Changes wait for the network without delaying anything else. The next start finds what is left.
      const options = { sync: "copies", isKept: true, signal: AbortSignal.timeout(MAX_WAIT) };
      return await storeSealedItems(items, generation, options);
    } catch (error) {
      if (isWanted()) {
        // The account's key is being changed, which includes these items.
        if (codeOf(error) === ENCRYPTION_CHANGED) this.end();
        else console.error("Failed copied stack encryption batch", error);
      }
      return new Set();
    }
  }

  async #convertIcon(unit: CopyTransferUnit, isWanted: IsWanted): Promise<void> {
    const record = this.#find(unit);
    if (!record?.icon) {
      this.#markDone(unit, "icon", record !== undefined);
      return;
    }
    try {
      const { icon } = await convertItemIcon(record);
      if (!isWanted()) return;
      record.icon = icon;
      this.#markDone(unit, "icon");
    } catch (error) {
      if (!isWanted()) return;
      console.error("The icon of a copy could not be encrypted.", unit.stackId, error);
      this.#markDone(unit, "icon", false);
    }
  }

  #find(unit: CopyTransferUnit): StackRecord | undefined {
    const found = locateStackItem(account.stack, unit.stackId, unit.parentId);
    if (found) unit.parentId = found.parentId;
    return found?.item;
  }

  #tryAgain(unit: CopyTransferUnit): void {
    if (++unit.retries > MAX_RETRIES) this.#fail(unit);
    else this.state.queue.push(unit.stackId);
  }

  #fail(unit: CopyTransferUnit): void {
    this.#markDone(unit, "stack", false);
    this.#markDone(unit, "icon", false);
  }

  /** Counts each unit of work once, whatever happens to it later. */
  #markDone(unit: CopyTransferUnit, kind: "stack" | "icon", ok = true): void {
    const name = `${kind}Done` as const;
    if (unit[name]) return;
    unit[name] = true;
    this.state.processedUnits++;
    if (!ok) this.state.failedUnits++;
    this.#armWatchdog();
  }

  /** Ends the run if there has been no progress for a long time. */
  #armWatchdog(): void {
    clearTimeout(this.#watchdog);
    const { runId } = this.state;
    this.#watchdog = setTimeout(() => {
      const { processedUnits, queue, startedAt, totalUnits } = this.state;
      const elapsedMs = Date.now() - startedAt;
      const progress = { runId, elapsedMs, totalUnits, processedUnits, queueLength: queue.length };
      console.error("Encrypting copied items has made no progress for a long time.", progress);
      const message = lang(
        "[[Encrypting the copies is taking too long. It will continue when Dovenix restarts. =qsenc6]]",
      );
      this.finalizeCopyTransfer({ runId, message, forceFailPending: true });
    }, STALL_TIMEOUT);
  }

  #reset(): void {
    this.#clearTimers();
    const { meta, queue } = this.state;
    queue.length = 0;
    meta.clear();
    Object.assign(this.state, { processing: false, totalUnits: 0, processedUnits: 0, failedUnits: 0, message: "" });
  }

  #clearTimers(): void {
    clearTimeout(this.#hiding);
    clearTimeout(this.#watchdog);
  }
}

let transfer: CopyTransfer | undefined;

/** The only instance of the page */
export function copyTransfer(): CopyTransfer {
  if (!transfer) {
    const made = new CopyTransfer();
    transfer = made;
    account.setUnloading(() => made.end());
  }
  return transfer;
}
