/**
 * Profiles of thousands of bookmarks in little memory. Each key becomes a number of 59 bits: among the millions of keys of a large
 * account hardly two ever have the same. The weight has the rest of 64 bits.
 */
import { MOST_WEIGHT, type ReadonlyEvidence } from "../engine/evidence.ts";

/** First 32 bits of each key, then 27 more of each with its weight in the lowest 5: most searches end in the first half. */
export type CompactProfile = Uint32Array<ArrayBuffer>;

const WEIGHT_BITS = 5;
const WEIGHTS = (1 << WEIGHT_BITS) - 1;
/** Sums grow no further: more counts for nothing. */
const LARGEST_SUM = MOST_WEIGHT;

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
  // 0 stands for no key.
  return [one >>> 0 || 1, (other << WEIGHT_BITS) >>> 0];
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
  /** Where a key's first number leads, or behind that: the place in the list after the number itself. 0 ends a search. */
  readonly #slots: Uint32Array;
  /** A bit for each beginning of a first number: most keys of a profile aren't the draft's, and end here. */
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

  /** Adds the weights that a profile has for the keys, times the factor, to a row of sums that begins at `start`. */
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
