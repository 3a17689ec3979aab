/**
 * The pages saved on this device, with their HTML. Details, popover and the page for snapshots share one store per
 * page. A number in the storage shared by all windows shows when another one has changed something.
 */
import { syncStorageArea } from "../../core/storage/index.ts";
import { saveFile } from "../../core/ui/index.ts";
import { SnapshotDatabase } from "./snapshot-database.ts";

const PREFIX = "snapshot-";
const KEY = /^snapshot-[a-z0-9]+-\d+$/i;
const META = "data-snapshot";
/** In milliseconds */
const POLL_INTERVAL = 2000;
const HTML = "text/html";
/** The byte order mark, which overrides the encoding named in the page, because it was saved in another one */
const UNICODE = "\uFEFF";

/** The key of a bookmark's snapshot */
export function snapshotKey(accountHash: string, stackId: number | ""): string {
  return `${PREFIX}${accountHash}-${stackId}`;
}

export class SnapshotStore {
  readonly bigStore: SnapshotDatabase = new SnapshotDatabase();
  arrSnapshotKeys: string[] = [];
  /** The last known value of the number that increases with every change */
  intSyncIndex = 0;
  boolKeysRefreshed = false;
  refSyncLoop: ReturnType<typeof setInterval> | null = null;
  onSyncChange: (() => void) | null = null;
  initCallPromise: Promise<void> | undefined;
  #hasFailed = false;

  /** Starts the store on the first call. */
  ready(): Promise<void> {
    this.initCallPromise ??= this.init();
    return this.initCallPromise;
  }

  async init(): Promise<void> {
    await this.loadMeta();
    await this.refreshKeys();
    this.watch();
  }

  async loadMeta(): Promise<void> {
    this.intSyncIndex = indexOf(await syncStorageArea.get(META));
  }

  saveMeta(): Promise<void> {
    return syncStorageArea.set(META, JSON.stringify({ sync_index: this.intSyncIndex }));
  }

  async refreshKeys(): Promise<void> {
    this.arrSnapshotKeys = (await this.bigStore.getKeys(PREFIX)) as string[];
    this.boolKeysRefreshed = true;
  }

  async hasSnapshot(key: string): Promise<boolean> {
    this.#require(key, "hasSnapshot");
    if (!this.boolKeysRefreshed) await this.refreshKeys();
    return this.arrSnapshotKeys.includes(key);
  }

  async getSnapshot(key: string): Promise<unknown> {
    this.#require(key, "getSnapshot");
    return this.bigStore.get(key);
  }

  /** Adds a snapshot that is already in the database. */
  addSnapshotKey(key: string): void {
    this.#require(key, "addSnapshotKey");
    if (!this.arrSnapshotKeys.includes(key)) this.arrSnapshotKeys.push(key);
    this.intSyncIndex++;
  }

  async removeSnapshot(key: string): Promise<void> {
    this.#require(key, "removeSnapshot");
    await this.bigStore.delete(key);
    this.arrSnapshotKeys = this.arrSnapshotKeys.filter((known) => known !== key);
    this.intSyncIndex++;
  }

  /** Notifies other windows that the snapshots have changed. */
  async bumpSyncIndex(): Promise<void> {
    // A number lower than that of another window would have no effect.
    await this.checkForSyncChange();
    this.intSyncIndex++;
    await this.saveMeta();
  }

  /** Applies changes that other windows have made. Resolves with whether there were any. */
  async checkForSyncChange(): Promise<boolean> {
    const index = indexOf(await syncStorageArea.get(META));
    if (index <= this.intSyncIndex) return false;
    this.intSyncIndex = index;
    await this.refreshKeys();
    this.onSyncChange?.();
    return true;
  }

  /** Checks for changes of other windows, for the lifetime of the page. */
  watch(): void {
    if (this.refSyncLoop !== null) clearInterval(this.refSyncLoop);
    this.refSyncLoop = setInterval(async () => {
      try {
        await this.checkForSyncChange();
        this.#hasFailed = false;
      } catch (error) {
        if (!this.#hasFailed) syncStorageArea.handleError(error);
        this.#hasFailed = true;
      }
    }, POLL_INTERVAL);
  }

  getKeys(): string[] {
    return [...this.arrSnapshotKeys];
  }

  setOnSyncChangeCallback(callback: (() => void) | null): void {
    this.onSyncChange = callback;
  }

  /** An object URL for the page; undefined if there is none. The caller has to revoke it. */
  async getSnapshotUrl(key: string): Promise<string | undefined> {
    const html = await this.#htmlOf(key, "getSnapshotUrl");
    return html && URL.createObjectURL(new Blob([html], { type: HTML }));
  }

  /** Downloads the page as a file. */
  async downloadSnapshot(key: string): Promise<void> {
    const html = await this.#htmlOf(key, "downloadSnapshot");
    if (html) saveFile(`${key}.html`, HTML, html);
  }

  validateKey(key: unknown): boolean {
    return typeof key === "string" && KEY.test(key);
  }

  async #htmlOf(key: string, operation: string): Promise<string | undefined> {
    this.#require(key, operation);
    const html = await this.bigStore.get(key);
    if (typeof html === "string" && html) return UNICODE + html;
    console.error("Snapshot not found or invalid:", key);
    return undefined;
  }

  #require(key: string, operation: string): void {
    if (!this.validateKey(key)) throw new Error(`Invalid key provided to ${operation}: ${key}`);
  }
}

/** 0 unless the text is a record with a number */
function indexOf(meta: string | null): number {
  try {
    const { sync_index: index } = JSON.parse(meta ?? "{}") as { sync_index?: unknown };
    return Number.isSafeInteger(index) ? Number(index) : 0;
  } catch {
    return 0;
  }
}

/** Deletes the pages that an account has saved on this device. */
export async function forgetSnapshots(accountHash: string): Promise<void> {
  if (!accountHash) return;
  const keys = (await snapshotStore.bigStore.getKeys(snapshotKey(accountHash, ""))) as string[];
  for (const key of keys) await snapshotStore.removeSnapshot(key);
  if (keys.length) await snapshotStore.bumpSyncIndex();
}

/** The store of this page */
export const snapshotStore: SnapshotStore = new SnapshotStore();
