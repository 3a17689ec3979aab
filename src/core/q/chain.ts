/**
 * The record behind every chain: its entries at the indices, its state beside them, its members on the shared prototype.
 * The library makes, fills and copies chains here; nothing outside of it needs to.
 */
import type { QChain } from "./index.ts";

/** The state of a chain. It belongs to the library; everybody may read it. */
export interface ChainState {
  readonly is_q: 1;
  readonly is_qchain: 1;
  readonly version: string;
  /** 0 for a chain that wasn't made by a search, else the depth of the searched chain + 1. */
  layers: number;
  /** False before a loop, its number of passes while it runs, 0 after its end: then the chain never waits again. */
  loopOn: number | false;
  /** Passes of the loop that are done. */
  loopCount: number;
  /** The calls that the loop repeats. */
  loopBuffer: readonly RecordedCall[];
  /** The level of the condition in force. */
  condition_count: number;
  /** The condition of each level; that of level 0 is always true. */
  conditions: readonly boolean[];
  /** The chain was empty and `or` ran in its place: from then on, its members do nothing. */
  orFired: boolean;
  /** Set by `withoutQueue`. */
  withoutQueueOn?: boolean;
}

/** A call of a chain's member, kept to be made later. */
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

/** What all chains have in common. A member that is added here is one of every chain. */
export const members = Object.assign(Chain.prototype, FIRST_STATE) as unknown as Record<string, unknown>;

/** A new chain of the entries of a list. */
export function makeChain<Entry = HTMLElement>(entries?: ArrayLike<Entry>): QChain<Entry> {
  const chain = new Chain() as unknown as QChain<Entry>;
  return entries ? fill(chain, entries) : chain;
}

/** A new chain in the state of another one. */
export function copyChain<Entry>(chain: QChain<Entry>, entries: ArrayLike<Entry>): QChain<Entry> {
  return fill(Object.assign(makeChain<Entry>(), chain), entries);
}

/** Gives a chain other entries. */
export function fill<Entry>(chain: QChain<Entry>, entries: ArrayLike<Entry>): QChain<Entry> {
  const record = chain as { length: number; [index: number]: Entry };
  const { length } = entries;
  for (let index = 0; index < length; index++) record[index] = entries[index]!;
  for (let index = length; index < record.length; index++) delete record[index];
  record.length = length;
  return chain;
}

/** The entries of a chain as a list. */
export function entriesOf<Entry>(chain: QChain<Entry>): Entry[] {
  // Built-in copying takes several times as long for what isn't an array.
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
