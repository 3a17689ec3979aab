/**
 * Splits the index into parts that are encrypted separately: the data of a few hundred items each, first the texts,
 * then all numbers.
 */
import type { FolderRecommendationIndex } from "../index/folder-index.ts";

/** The texts of a part */
interface PartTexts {
  /** Only in the first part: the total numbers */
  counts?: { folders: number; bookmarks: number };
  folders?: [id: number, parentId: number, name: string][];
  /** The last value is the number of keys, which determines how many of the part's numbers belong to the bookmark. */
  bookmarks?: [id: number, parentId: number, tags: readonly string[], numbers: number][];
}

const MAX_ITEMS = 250;
const NUMBER_BYTES = 4;

const encoder = new TextEncoder();
const decoder = new TextDecoder();

function makePart(texts: PartTexts, numbers: readonly Uint32Array[] = []): Uint8Array<ArrayBuffer> {
  const text = encoder.encode(JSON.stringify(texts));
  const start = NUMBER_BYTES * Math.ceil(1 + text.length / NUMBER_BYTES);
  const length = numbers.reduce((sum, each) => sum + each.length, 0);
  const part = new Uint8Array(start + NUMBER_BYTES * length);
  new Uint32Array(part.buffer, 0, 1)[0] = text.length;
  part.set(text, NUMBER_BYTES);
  const all = new Uint32Array(part.buffer, start, length);
  let place = 0;
  for (const each of numbers) {
    all.set(each, place);
    place += each.length;
  }
  return part;
}

function* inGroups<Item>(items: Iterable<Item>): Generator<Item[]> {
  let group: Item[] = [];
  for (const item of items) {
    group.push(item);
    if (group.length < MAX_ITEMS) continue;
    yield group;
    group = [];
  }
  if (group.length) yield group;
}

/** All parts of the current index. The index must not change before the last one has been read. */
export function* partsOfIndex(index: FolderRecommendationIndex): Generator<Uint8Array<ArrayBuffer>> {
  yield makePart({ counts: { folders: index.folders.size, bookmarks: index.bookmarks.size } });
  for (const group of inGroups(index.folders.values())) {
    yield makePart({ folders: group.map(({ id, name, parentId }) => [id, parentId, name]) });
  }
  for (const group of inGroups(index.bookmarks.values())) {
    yield makePart(
      { bookmarks: group.map(({ id, parentId, profile, tags }) => [id, parentId, tags, profile.length]) },
      group.map(({ profile }) => profile),
    );
  }
}

/** Fills an empty index with parts. */
export class IndexFiller {
  readonly #index: FolderRecommendationIndex;
  #counts: PartTexts["counts"];

  constructor(index: FolderRecommendationIndex) {
    this.#index = index;
  }

  take(part: Uint8Array<ArrayBuffer>): void {
    const [length = 0] = new Uint32Array(part.buffer, 0, 1);
    const text = decoder.decode(part.subarray(NUMBER_BYTES, NUMBER_BYTES + length));
    const { bookmarks = [], counts, folders = [] } = JSON.parse(text) as PartTexts;
    this.#counts ??= counts;
    for (const [id, parentId, name] of folders) this.#index.putFolder({ id, parentId, name });
    let place = NUMBER_BYTES * Math.ceil(1 + length / NUMBER_BYTES);
    for (const [id, parentId, tags, numbers] of bookmarks) {
      const profile = new Uint32Array(part.buffer, place, numbers);
      place += NUMBER_BYTES * numbers;
      this.#index.putBookmark({ id, parentId, tags, profile });
    }
  }

  /** Throws if something is missing. */
  finish(): void {
    const { bookmarks, folders } = this.#index;
    if (this.#counts?.folders === folders.size && this.#counts.bookmarks === bookmarks.size) return;
    throw new Error("The stored folder index is incomplete.");
  }
}
