/**
 * Profiles of thousands of bookmarks in little memory. Each key becomes a number of 59 bits: among the millions of keys of a large
 * account hardly two ever have the same. The weight has the rest of 64 bits.
 */
import { MOST_WEIGHT, type ReadonlyEvidence } from "../engine/evidence.ts";

/** First 32 bits of each key, then 27 more of each with its weight in the lowest 5: most searches end in the first half. */
export type CompactProfile = Uint32Array<ArrayBuffer>;

const WEIGHT_BITS = 5;
const WEIGHTS = (1 << WEIGHT_BITS) - 1;

/** Two independent numbers of a text. */
function numbersOf(text: string): [number, number] {
  let one = 0xdeadbeef;
  let other = 0x41c6ce57;
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    one = Math.imul(one ^ code, 2654435761);
    other = Math.imul(other ^ code, 1597334677);
  }
  one = Math.imul(one ^ (one >>> 16), 2246822507) ^ Math.imul(other ^ (other >>> 13), 3266489909);
  other = Math.imul(other ^ (other >>> 16), 2246822507) ^ Math.imul(one ^ (one >>> 13), 3266489909);
  return [one >>> 0, (other << WEIGHT_BITS) >>> 0];
}

export function compactProfile(profile: ReadonlyEvidence): CompactProfile {
  const compact = new Uint32Array(2 * profile.size);
  let place = 0;
  for (const [key, weight] of profile) {
    const [one, other] = numbersOf(key);
    compact[place] = one;
    // More than that counts for nothing, so it needs no room.
    compact[profile.size + place++] = other + Math.min(weight, MOST_WEIGHT);
  }
  return compact;
}

/** Finds the keys of a draft in compact profiles, by their places in the list that it was given. */
export class KeyFinder {
  readonly count: number;
  /** Most keys of a profile aren't the draft's, and end here. */
  readonly #marks = new Uint8Array(1 << 16);
  readonly #rests: Uint32Array;
  readonly #places = new Map<number, number>();

  constructor(keys: readonly string[]) {
    this.count = keys.length;
    this.#rests = new Uint32Array(keys.length);
    for (const [place, key] of keys.entries()) {
      const [one, rest] = numbersOf(key);
      this.#marks[one >>> 16] = 1;
      this.#places.set(one, place);
      this.#rests[place] = rest;
    }
  }

  /** Adds the weights that a profile has for the keys, times the factor, to a row of sums that begins at `start`. */
  addTo(sums: Uint8Array, start: number, profile: CompactProfile, factor = 1): void {
    const marks = this.#marks;
    const size = profile.length / 2;
    for (let at = 0; at < size; at++) {
      const one = profile[at]!;
      if (marks[one >>> 16] === 0) continue;
      const place = this.#places.get(one);
      if (place === undefined) continue;
      const other = profile[size + at]!;
      const weight = other & WEIGHTS;
      if (this.#rests[place] !== (other ^ weight) >>> 0) continue;
      sums[start + place] = Math.min(sums[start + place]! + weight * factor, MOST_WEIGHT);
    }
  }
}
