/**
 * The object behind every chain: its entries at numeric indices, its state, and the members on the shared prototype.
 * Only the library itself creates, fills and copies chains here.
 */
import type { QChain } from "./index.ts";

/** The state of a chain. Only the library may change it. */
export interface ChainState {
  readonly is_q: 1;
  readonly is_qchain: 1;
  readonly version: string;
  /** 0 for a chain that isn't the result of a search, otherwise the depth of the searched chain + 1 */
  layers: number;
  /**
   * False before a loop, the number of repetitions while it runs, 0 after it has ended. From then on, the chain never
   * waits.
   */
  loopOn: number | false;
  /** Completed repetitions of the loop */
  loopCount: number;
  /** The calls that the loop repeats */
  loopBuffer: readonly RecordedCall[];
  /** The level of the current condition */
  condition_count: number;
  /** The condition of each level. Level 0 is always true. */
  conditions: readonly boolean[];
  /** The chain was empty and `or` has run. From then on, its members do nothing. */
  orFired: boolean;
  /** Set by `withoutQueue`. */
  withoutQueueOn?: boolean;
}

/** A recorded call of a chain's member, to be made later */
export interface RecordedCall {
  readonly name: string;
  readonly args: readonly unknown[];
}

export const VERSION = "3.0.3";

const FIRST_STATE: ChainState = {
  is_q: 1,
  is_qchain: 1,
  version: VERSION,
  layers: 0,
  loopOn: false,
  loopCount: 0,
  loopBuffer: [],
  condition_count: 0,
  conditions: [true],
  orFired: false,
};

class Chain {
  length = 0;
}

/** The prototype of all chains. A member added here is available on every chain. */
export const members = Object.assign(Chain.prototype, FIRST_STATE) as unknown as Record<string, unknown>;

/** A new chain with the entries of a list */
export function makeChain<Entry = HTMLElement>(entries?: ArrayLike<Entry>): QChain<Entry> {
  const chain = new Chain() as unknown as QChain<Entry>;
  return entries ? fill(chain, entries) : chain;
}

/** A new chain with other entries and the state of an existing one */
export function copyChain<Entry>(chain: QChain<Entry>, entries: ArrayLike<Entry>): QChain<Entry> {
  return fill(Object.assign(makeChain<Entry>(), chain), entries);
}

/** Replaces the entries of a chain. */
export function fill<Entry>(chain: QChain<Entry>, entries: ArrayLike<Entry>): QChain<Entry> {
  const record = chain as { length: number; [index: number]: Entry };
  const { length } = entries;
  for (let index = 0; index < length; index++) record[index] = entries[index]!;
  for (let index = length; index < record.length; index++) delete record[index];
  record.length = length;
  return chain;
}

/** The entries of a chain as an array */
export function entriesOf<Entry>(chain: QChain<Entry>): Entry[] {
  // The built-in functions are several times slower for objects that aren't arrays.
  const entries: Entry[] = [];
  for (let index = 0; index < chain.length; index++) entries.push(chain[index]!);
  return entries;
}

export function isObject(value: unknown): value is object {
  return typeof value === "object" && value !== null;
}

export function isChain(value: unknown): value is QChain<unknown> {
  return isObject(value) && "is_qchain" in value && Boolean(value.is_qchain);
}
