/** Finds bookmarks and folders by words, or along a typed path. The picker searches after every key press. */
import { FOLDER, type StackRecord } from "../../../shared/bookmarks/index.ts";

export interface PickerRow {
  readonly item: StackRecord;
  readonly folder: boolean;
  readonly name: string;
  readonly parent: number;
  readonly id: number;
  /** Name and address in normalized form */
  readonly label: string;
  readonly address: string;
}

export interface PickerAnswer {
  /** The part before the path, which filters the bookmarks */
  readonly prefix: string;
  readonly rows: readonly PickerRow[];
}

/** Removes differences that users ignore when typing: accents and capitals. */
function fold(text: string): string {
  // Converting to upper case first turns "ß" into "ss", and the Turkish "ı" into "i", but also a last "σ" into "ς".
  return text.normalize("NFD").replaceAll(/\p{M}/gu, "").toUpperCase().toLowerCase().replaceAll("ς", "σ");
}

const wordsOf = (text: string) => fold(text).split(/\s+/).filter(Boolean);

/** Splits a path at its slashes. "\" escapes a slash that belongs to a name. */
function splitPath(path: string): string[] {
  const parts = [""];
  for (let place = 0; place < path.length; place++) {
    const letter = path[place]!;
    if (letter === "/") parts.push("");
    else parts.push(parts.pop()! + (letter === "\\" ? (path[++place] ?? letter) : letter));
  }
  return parts;
}

export class BookmarkPickerIndex {
  readonly byParent = new Map<number, PickerRow[]>();
  readonly folders = new Map<number, PickerRow>();
  readonly #links: PickerRow[] = [];
  readonly #root: number;
  /** The names of folders in paths, by id */
  readonly #segments = new Map<number, string>();

  constructor(records: readonly StackRecord[], root: number, untitled: string) {
    this.#root = root;
    for (const item of records) {
      const { nickname, parent_id: parent, stack_id: id, value } = item;
      const folder = item.is_url === FOLDER;
      const name = nickname || (folder ? untitled : value);
      const row = { item, folder, name, parent, id, label: fold(name), address: folder ? "" : fold(value) };
      const siblings = this.byParent.get(parent);
      if (siblings) siblings.push(row);
      else this.byParent.set(parent, [row]);
      if (folder) this.folders.set(id, row);
      else this.#links.push(row);
    }
    for (const rows of this.byParent.values()) this.#nameFolders(rows.filter(({ folder }) => folder));
  }

  /** The path of a folder, in the format of `search` */
  path(id: number): string {
    const parts: string[] = [];
    const seen = new Set<number>();
    for (let at = id; at !== this.#root && !seen.has(at); ) {
      const folder = this.folders.get(at);
      if (!folder) break;
      seen.add(at);
      parts.unshift(`${this.#segments.get(at)!}/`);
      at = folder.parent;
    }
    return `/${parts.join("")}`;
  }

  search(query: string): PickerAnswer {
    const start = /(?:^|\s)\//.exec(query);
    if (!start) return { prefix: "", rows: this.#filter(this.#links, wordsOf(query), []) };
    const slash = start.index + start[0].length - 1;
    const prefix = query.slice(0, slash).trim();
    const steps = splitPath(query.slice(slash + 1));
    const last = steps.pop()!;
    let at = this.#root;
    for (const step of steps) {
      const name = fold(step);
      const next = this.byParent.get(at)?.find(({ folder, id }) => folder && this.#foldedSegment(id) === name);
      if (!next) return { prefix, rows: [] };
      at = next.id;
    }
    return { prefix, rows: this.#filter(this.byParent.get(at) ?? [], wordsOf(last), wordsOf(prefix)) };
  }

  /** Folders with the same name get their ids added, so that each can be found. */
  #nameFolders(folders: readonly PickerRow[]): void {
    const counts = new Map<string, number>();
    for (const { label } of folders) counts.set(label, (counts.get(label) ?? 0) + 1);
    for (const { id, label, name } of folders) {
      const segment = name.replaceAll(/[\\/]/g, "\\$&");
      this.#segments.set(id, counts.get(label)! > 1 ? `${segment} (#${id})` : segment);
    }
  }

  #foldedSegment(id: number): string {
    return fold(splitPath(this.#segments.get(id)!)[0]!);
  }

  #filter(rows: readonly PickerRow[], words: readonly string[], prefix: readonly string[]): readonly PickerRow[] {
    return rows.filter(({ address, folder, label }) => {
      const has = (word: string) => label.includes(word) || address.includes(word);
      return words.every(has) && (folder || prefix.every(has));
    });
  }
}
