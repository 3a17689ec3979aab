/**
 * Profiles of thousands of bookmarks in little memory. Each key is hashed to 59 bits, so that even among millions of
 * keys, collisions are very unlikely. The remaining 5 of 64 bits contain the weight.
 */
import { MAX_WEIGHT, type ReadonlyEvidence } from "../engine/evidence.ts";

/**
 * First the upper 32 bits of all keys, then the other 27 of each with the weight in the lowest 5 bits. Most lookups
 * only need the first half.
 */
export type CompactProfile = Uint32Array<ArrayBuffer>;

const WEIGHT_BITS = 5;
const WEIGHTS = (1 << WEIGHT_BITS) - 1;
/** Sums stop at this value, because more has no effect. */
const LARGEST_SUM = MAX_WEIGHT;

/** Two independent hashes of a text */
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
  // 0 means that there is no key.
  return [one >>> 0 || 1, (other << WEIGHT_BITS) >>> 0];
}

export function compactProfile(profile: ReadonlyEvidence): CompactProfile {
  const compact = new Uint32Array(2 * profile.size);
  let place = 0;
  for (const [key, weight] of profile) {
    const [one, other] = numbersOf(key);
    compact[place] = one;
    // Larger weights have no effect, so they needn't be stored.
    compact[profile.size + place++] = other + Math.min(weight, MAX_WEIGHT);
  }
  return compact;
}

/** Finds the keys of a draft in compact profiles, by their index in the given list. */
export class KeyFinder {
  /** A hash table from a key's first number to its index in the list plus one, with linear probing. 0 ends a search. */
  readonly #slots: Uint32Array;
  /**
   * A bit for each prefix of a first number. Most keys of a profile don't occur in the draft, and are rejected here.
   */
  readonly #beginnings = new Uint32Array(2048);
  readonly #rests: Uint32Array;

  constructor(keys: readonly string[]) {
    this.#rests = new Uint32Array(keys.length);
    const slots = new Uint32Array(2 ** Math.ceil(Math.log2(4 * keys.length + 4)));
    for (const [place, key] of keys.entries()) {
      const [one, rest] = numbersOf(key);
      let slot = (2 * one) & (slots.length - 1);
      while (slots[slot]) slot = (slot + 2) & (slots.length - 1);
      slots[slot] = one;
      this.#beginnings[one >>> 21]! |= 1 << (one >>> 16);
      slots[slot + 1] = place;
      this.#rests[place] = rest;
    }
    this.#slots = slots;
  }

  /** Adds the weights of the keys in a profile, multiplied by the factor, to the sums that start at `start`. */
  addTo(sums: Uint8Array, start: number, profile: CompactProfile, factor = 1): void {
    const beginnings = this.#beginnings;
    const slots = this.#slots;
    const rests = this.#rests;
    const last = slots.length - 1;
    const size = profile.length / 2;
    for (let at = 0; at < size; at++) {
      const one = profile[at]!;
      if (((beginnings[one >>> 21]! >>> (one >>> 16)) & 1) === 0) continue;
      let slot = (2 * one) & last;
      let found = slots[slot]!;
      while (found !== one && found !== 0) {
        slot = (slot + 2) & last;
        found = slots[slot]!;
      }
      if (found === 0) continue;
      const place = slots[slot + 1]!;
      const other = profile[size + at]!;
      const weight = other & WEIGHTS;
      if (rests[place] !== (other ^ weight) >>> 0) continue;
      const sum = sums[start + place]! + weight * factor;
      sums[start + place] = sum < LARGEST_SUM ? sum : LARGEST_SUM;
    }
  }
}
