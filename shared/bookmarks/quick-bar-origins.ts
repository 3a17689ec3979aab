/**
 * Which bookmark of the lists a shortcut on the quick bar was made from. The account's settings hold it, as texts: shortcut id
 * to origin id. The quick bar, the sync engine and removals use these rules.
 */
import { locateStackItem } from "./placement.ts";
import {
  FOLDER,
  isPublicItem,
  LINK,
  QUICK_BAR_ID,
  ROOT_ID,
  type StackEntry,
  type StackMap,
  type StackRecord,
} from "./stack-record.ts";

const SETTING = "quick_bar_origin";
const KEY_START = `${SETTING}:`;

/** The part of the account's settings that holds origins. */
export interface OriginSettings {
  [SETTING]?: Record<string, unknown>;
}

/** An event of the account's log, as far as it tells an origin change. */
export interface OriginEvent {
  table?: unknown;
  data_type?: unknown;
  event_action?: unknown;
  key?: unknown;
  stack_id?: unknown;
  value?: unknown;
}

/** A whole number above 0, also given as text; anything else is no id. */
function idFrom(value: unknown): number | null {
  const id = typeof value === "string" && value.trim() ? Number(value) : value;
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : null;
}

/** The id of the item that a shortcut was made from, or null. */
export function getQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown): number | null {
  const id = idFrom(shortcut);
  const origins = settings?.[SETTING];
  return id !== null && origins && Object.hasOwn(origins, id) ? idFrom(origins[id]) : null;
}

/** Notes a shortcut's origin; answers whether both ids are sound. */
export function setQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown, origin: unknown): boolean {
  const [id, originId] = [idFrom(shortcut), idFrom(origin)];
  if (!settings || id === null || originId === null) return false;
  settings[SETTING] ??= {};
  settings[SETTING][id] = String(originId);
  return true;
}

/** Forgets a shortcut's origin; answers whether there is a place where it could stand. */
export function clearQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown): boolean {
  const id = idFrom(shortcut);
  const origins = settings?.[SETTING];
  if (id === null || !origins) return false;
  delete origins[id];
  return true;
}

/** Whether an event tells an origin, and names one shortcut in both places. */
export function isQuickBarOriginChange({ data_type, key, stack_id, table }: OriginEvent): boolean {
  if (table !== "settings" || data_type !== "quick_bar" || typeof key !== "string") return false;
  const id = idFrom(stack_id);
  return key.startsWith(KEY_START) && id !== null && idFrom(key.slice(KEY_START.length)) === id;
}

/** Takes over what an event says of an origin; answers whether it said anything. */
export function applyQuickBarOriginChange(settings: OriginSettings | undefined, event: OriginEvent): boolean {
  if (!isQuickBarOriginChange(event)) return false;
  if (event.event_action === "remove") return clearQuickBarOrigin(settings, event.stack_id);
  return event.event_action === "edit" && setQuickBarOrigin(settings, event.stack_id, event.value);
}

/**
 * The bookmark in the lists that a shortcut stands for. When its origin is gone, another one with the shortcut's address takes
 * its place. A shortcut that never had an origin stands for none.
 */
export function resolveQuickBarOrigin(
  tree: StackMap,
  settings: OriginSettings | undefined,
  shortcut: unknown,
): StackRecord | null {
  const originId = getQuickBarOrigin(settings, shortcut);
  if (originId === null) return null;
  const origin = locateStackItem(tree, originId)?.item;
  if (origin && isInLists(tree, origin)) return origin;
  const own = locateStackItem(tree, Number(shortcut))?.item;
  if (own?.is_url !== LINK || own.parent_id !== QUICK_BAR_ID || !own.value) return null;
  const others = Object.values(tree)
    .flatMap((children) => Object.values<StackEntry>(children ?? {}))
    .map((entry) => entry[0])
    .filter((record) => record.stack_id !== originId && record.value === own.value && isInLists(tree, record));
  return others.sort((one, other) => one.stack_id - other.stack_id)[0] ?? null;
}

/** Whether a record is a link that somebody can reach through folders of the own lists. */
function isInLists(tree: StackMap, record: StackRecord): boolean {
  if (record.is_url !== LINK || record.parent_id === QUICK_BAR_ID || isPublicItem(record)) return false;
  const seen = new Set([record.stack_id]);
  for (let id = record.parent_id; id !== ROOT_ID; ) {
    if (idFrom(id) === null || seen.has(id)) return false;
    seen.add(id);
    const folder = locateStackItem(tree, id)?.item;
    if (folder?.is_url !== FOLDER || isPublicItem(folder)) return false;
    id = folder.parent_id;
  }
  return true;
}
