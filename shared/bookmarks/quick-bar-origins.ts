/**
 * Stores from which bookmark a shortcut in the quick bar was made, in the account's settings, as texts: shortcut id →
 * origin id. Used by the quick bar, the sync engine and removals.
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

/** The part of the account's settings that contains the origins */
export interface OriginSettings {
  [SETTING]?: Record<string, unknown>;
}

/** The members of an event that describe a change of an origin */
export interface OriginEvent {
  table?: unknown;
  data_type?: unknown;
  event_action?: unknown;
  key?: unknown;
  stack_id?: unknown;
  value?: unknown;
}

/** Returns a positive integer, which may be given as text, or null. */
function idFrom(value: unknown): number | null {
  const id = typeof value === "string" && value.trim() ? Number(value) : value;
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : null;
}

/** Returns the id of the item from which a shortcut was made, or null. */
export function getQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown): number | null {
  const id = idFrom(shortcut);
  const origins = settings?.[SETTING];
  return id !== null && origins && Object.hasOwn(origins, id) ? idFrom(origins[id]) : null;
}

/** Stores the origin of a shortcut. Returns whether both ids are valid. */
export function setQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown, origin: unknown): boolean {
  const [id, originId] = [idFrom(shortcut), idFrom(origin)];
  if (!settings || id === null || originId === null) return false;
  settings[SETTING] ??= {};
  settings[SETTING][id] = String(originId);
  return true;
}

/** Deletes the origin of a shortcut. Returns false if there are no stored origins. */
export function clearQuickBarOrigin(settings: OriginSettings | undefined, shortcut: unknown): boolean {
  const id = idFrom(shortcut);
  const origins = settings?.[SETTING];
  if (id === null || !origins) return false;
  delete origins[id];
  return true;
}

/** Whether an event describes a change of an origin, with the same shortcut in its key and its item */
export function isQuickBarOriginChange({ data_type, key, stack_id, table }: OriginEvent): boolean {
  if (table !== "settings" || data_type !== "quick_bar" || typeof key !== "string") return false;
  const id = idFrom(stack_id);
  return key.startsWith(KEY_START) && id !== null && idFrom(key.slice(KEY_START.length)) === id;
}

/** Applies an event that changes an origin. Returns whether the event did so. */
export function applyQuickBarOriginChange(settings: OriginSettings | undefined, event: OriginEvent): boolean {
  if (!isQuickBarOriginChange(event)) return false;
  if (event.event_action === "remove") return clearQuickBarOrigin(settings, event.stack_id);
  return event.event_action === "edit" && setQuickBarOrigin(settings, event.stack_id, event.value);
}

/**
 * Returns the bookmark that belongs to a shortcut. If its origin was deleted, another bookmark with the same address is
 * used. Returns null if the shortcut never had an origin.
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

/** Whether a record is a link that can be reached through the user's own folders */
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
