/** Creates the batches in which imported items are sent. */
import { lengthInChunk, maxChunkBytes } from "../../../shared/bookmarks/index.ts";
import type { ImportedBookmarkItem } from "../../../shared/protocol/index.ts";
import { isSealedAccount, sealPost } from "../../server/state/index.ts";

const MAX_ITEMS = 30;
const SEALED = ["link", "name", "tags", "description", "notes"] as const;

export interface ImportBatch {
  items: ImportedBookmarkItem[];
  /** The generation of the key with which they are encrypted, or 0 */
  ete_index: number;
}

/** Encrypts all texts with the same key. */
async function seal(items: readonly ImportedBookmarkItem[]): Promise<ImportBatch> {
  const texts = items.flatMap((item, index) => SEALED.map((name) => [`${index}.${name}`, item[name] ?? ""] as const));
  const { ete_index, fields } = await sealPost(Object.fromEntries(texts));
  const sealed = items.map((item, index) => {
    const own = SEALED.filter((name) => item[name]).map((name) => [name, fields[`${index}.${name}`]!]);
    return { ...item, ...Object.fromEntries(own), encrypted: true as const };
  });
  return { items: sealed, ete_index };
}

/**
 * The batch that starts with an item: as many as fit, at least one; or exactly `size` items, for repeating an earlier
 * batch
 */
export async function makeBatch(
  all: readonly ImportedBookmarkItem[],
  from: number,
  size?: number,
): Promise<ImportBatch> {
  const next = all.slice(from, from + (size ?? MAX_ITEMS));
  const { ete_index, items } = isSealedAccount() ? await seal(next) : { items: next, ete_index: 0 };
  if (size !== undefined) return { items, ete_index };
  let room = maxChunkBytes - "chunk=[]".length * 3;
  const end = items.findIndex((item, index) => {
    room -= lengthInChunk(item);
    return room < 0 && index > 0;
  });
  return { items: end < 0 ? items : items.slice(0, end), ete_index };
}
