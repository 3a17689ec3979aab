/**
 * How well each folder of a large account fits a draft, according to its contents and the names of related folders.
 * Each folder has a row with a sum for each key of the draft. Sums stop at the highest value that has an effect, so a
 * byte is sufficient.
 */
import { MAX_WEIGHT, type ReadonlyEvidence } from "../engine/evidence.ts";
import { type CompactProfile, KeyFinder } from "./compact-profile.ts";

/** A folder or a link, with the evidence in its texts */
interface Entry {
  readonly id: number;
  readonly parentId: number;
  readonly profile: CompactProfile;
}

/** Copied to a constant of this file, because it is read millions of times */
const LARGEST_SUM = MAX_WEIGHT;
/**
 * The weight of a folder's name for itself, for its direct contents, for everything further below, and for all folders
 * above it
 */
const OWN_NAME = 8;
const PARENT_NAME = 4;
const ANCESTOR_NAME = 2;
const NAME_BELOW = 4;

export class FolderSums {
  /** Each folder after its parent */
  readonly #folders: readonly Entry[];
  readonly #finder: KeyFinder;
  readonly #weights: Uint32Array;
  /** The start of each folder's row */
  readonly #rows: ReadonlyMap<number, number>;
  readonly #sums: Uint8Array;

  constructor(draftProfile: ReadonlyEvidence, folders: readonly Entry[]) {
    this.#folders = folders;
    this.#finder = new KeyFinder([...draftProfile.keys()]);
    this.#weights = Uint32Array.from(draftProfile.values());
    this.#rows = new Map(folders.map(({ id }, place) => [id, place * this.#weights.length]));
    this.#sums = new Uint8Array(folders.length * this.#weights.length);
  }

  /** Adds the next links to their folders. Returns false when there are no more. */
  addLinks(links: Iterator<Entry>, count: number): boolean {
    for (let added = 0; added < count; added++) {
      const { done, value } = links.next();
      if (done) return false;
      const row = this.#rows.get(value.parentId);
      if (row !== undefined) this.#finder.addTo(this.#sums, row, value.profile);
    }
    return true;
  }

  /**
   * Call this when all links have been added: each folder adds its sums to its parent, starting with the deepest ones.
   */
  addToParents(): void {
    const sums = this.#sums;
    const width = this.#weights.length;
    for (const { id, parentId, profile } of this.#folders.toReversed()) {
      const above = this.#rows.get(parentId);
      if (above === undefined || parentId === id) continue;
      const own = this.#rows.get(id)!;
      for (let key = 0; key < width; key++) {
        const more = sums[own + key]!;
        if (more === 0) continue;
        const sum = sums[above + key]! + more;
        sums[above + key] = sum < LARGEST_SUM ? sum : LARGEST_SUM;
      }
      this.#finder.addTo(sums, above, profile, NAME_BELOW);
    }
  }

  /** Adds the names around each folder, and returns the scores. */
  score(folders: ReadonlyMap<number, Entry>): ReadonlyMap<number, number> {
    const scores = new Map<number, number>();
    for (const { id, parentId, profile } of this.#folders) {
      const row = this.#rows.get(id)!;
      this.#finder.addTo(this.#sums, row, profile, OWN_NAME);
      const visited = new Set([id]);
      for (let at = folders.get(parentId); at && !visited.has(at.id); at = folders.get(at.parentId)) {
        this.#finder.addTo(this.#sums, row, at.profile, visited.size === 1 ? PARENT_NAME : ANCESTOR_NAME);
        visited.add(at.id);
      }
      scores.set(id, this.#scoreOf(row));
    }
    return scores;
  }

  #scoreOf(row: number): number {
    const sums = this.#sums;
    const weights = this.#weights;
    let score = 0;
    for (let key = 0; key < weights.length; key++) score += weights[key]! * sums[row + key]!;
    return score;
  }
}
