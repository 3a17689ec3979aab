/** The items that a conversion still has to send, in the order of the tree, and their preparation */
import {
  assertBookmarkBatch,
  BookmarkStorageLimitError,
  isPublicItem,
  lengthInChunk,
  maxChunkBytes,
  type StackEntry,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import type { ConvertedItem } from "../../../shared/protocol/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import { AppState, startLongTask } from "../../server/state/index.ts";
import { convertedItem } from "../items/converted-item.ts";
import { itemFailure } from "./failed-item.ts";

/** The number of items encrypted in parallel, enough to keep the cipher busy */
const SIDE_BY_SIDE = 16;
/** The length of the parameter around the records: "chunk=[]" */
const AROUND_CHUNK = 12;

/** The account's own items. Public collections of others in the tree aren't converted. */
export function ownItems(tree: StackMap): StackRecord[] {
  return Object.values(tree)
    .flatMap((children) => Object.values<StackEntry>(children).map(({ 0: record }) => record))
    .filter((record) => !isPublicItem(record));
}

/** Whether an item has an icon that is converted separately */
export function hasIconToConvert({ icon }: StackRecord): boolean {
  return icon.startsWith("!");
}

export class ConversionQueue {
  /** By id. Items stay here until the server has them. */
  readonly #left: Map<number, StackRecord>;
  /** Prepared items that didn't fit into the last chunk */
  readonly #ready = new Map<number, ConvertedItem>();
  /** Asks the server to remove an icon that can't be stored. */
  readonly #dropIcon: (record: StackRecord) => Promise<unknown>;

  constructor(items: readonly StackRecord[], generation: number, dropIcon: (record: StackRecord) => Promise<unknown>) {
    this.#left = new Map(
      items.filter((record) => Number(record.ete_index) !== generation).map((record) => [record.stack_id, record]),
    );
    this.#dropIcon = dropIcon;
  }

  get size(): number {
    return this.#left.size;
  }

  /** The number of items and icons */
  get units(): number {
    return this.#left.size + [...this.#left.values()].filter(({ icon }) => icon).length;
  }

  /** Decrypts all items before anything is sent. Rejects at the first one that no key decrypts. */
  async open(): Promise<void> {
    const records = [...this.#left.values()];
    const endTurn = startLongTask();
    for (let next = 0; next < records.length; next += SIDE_BY_SIDE) {
      const group = records.slice(next, next + SIDE_BY_SIDE);
      const areOpen = await Promise.all(group.map((record) => AppState.security!.decryptStack(record)));
      const closed = group[areOpen.indexOf(false)];
      if (closed) throw await itemFailure(new Error("No key can decrypt an item."), closed, "decrypt");
      await endTurn();
    }
  }

  /** The next items, limited by the size of a chunk and by `most`. A text document is sent alone. */
  async next(most: number): Promise<ConvertedItem[]> {
    const chunk: ConvertedItem[] = [];
    const records = this.#first(most);
    const endTurn = startLongTask();
    let length = AROUND_CHUNK;
    for (let next = 0; next < records.length && length <= maxChunkBytes; next += SIDE_BY_SIDE) {
      const group = records.slice(next, next + SIDE_BY_SIDE);
      const items = await Promise.all(group.map((record) => this.#ready.get(record.stack_id) ?? this.#prepare(record)));
      for (const item of items) {
        length += lengthInChunk({ ...item });
        if (length <= maxChunkBytes || !chunk.length) chunk.push(item);
        else this.#ready.set(item.stack_id, item);
      }
      await endTurn();
    }
    return chunk;
  }

  /** An item that hasn't been converted yet */
  record(id: number): StackRecord {
    return this.#left.get(id)!;
  }

  /** Call this when the server has received these items. Returns their records. */
  take(ids: readonly number[]): StackRecord[] {
    return ids.map((id) => {
      const record = this.#left.get(id)!;
      this.#left.delete(id);
      this.#ready.delete(id);
      return record;
    });
  }

  #first(most: number): StackRecord[] {
    const records: StackRecord[] = [];
    for (const record of this.#left.values()) {
      const isDocument = record.is_url === TEXT_DOCUMENT;
      if (records.length === most || (isDocument && records.length)) break;
      records.push(record);
      if (isDocument) break;
    }
    return records;
  }

  async #prepare(record: StackRecord): Promise<ConvertedItem> {
    try {
      const item = await convertedItem(record);
      assertBookmarkBatch([{ ...item }]);
      return item;
    } catch (error) {
      // The text of a document is loaded first. If that fails because of the connection, the item isn't the cause.
      if (error instanceof ProcedureError && !error.isFinal) throw error;
      if (!(error instanceof BookmarkStorageLimitError) || error.field !== "icon") {
        throw await itemFailure(error, record, "refused");
      }
      await this.#dropIcon(record);
      record.icon = "";
      return this.#prepare(record);
    }
  }
}
