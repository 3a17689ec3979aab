/**
 * Prepares items from the server: converts texts to numbers, decrypts texts, and marks links to public collections. The
 * bookmarks namespace offers these operations as `AppState.security`. Items that can't be decrypted keep their
 * encrypted texts.
 */
import {
  FOLDER,
  LINK,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
  webAddress,
} from "../../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type EditableField } from "../../../shared/protocol/index.ts";
import { AppState } from "./app-state.ts";
import { startLongTask } from "./long-task.ts";
import { openSealed, openSealedTexts } from "./sealing.ts";

declare global {
  interface Window {
    /** Another base address of public collections, for pages that are served for another site */
    dovenixWebFeedBase?: string;
  }
}

const NUMBER_FIELDS = [
  "stack_id",
  "parent_id",
  "order_id",
  "is_url",
  "sync_id",
  "ete_index",
  "web_data_id",
] as const satisfies readonly (keyof StackRecord)[];

/**
 * How many items are decrypted at the same time: enough to use the cipher fully, but few enough to keep the page
 * responsive
 */
const SIDE_BY_SIDE = 16;

export interface IncomingItems {
  readonly arrDecyptKeys: readonly (keyof StackRecord)[];
  /** The name of the public collection that an address leads to, or "" */
  resolveWebFeedSource(address: unknown): string;
  /** Marks links that lead to a public collection. */
  decorateWebFeedSource(record: StackRecord): StackRecord;
  /** Converts numbers that were sent as texts, in place. */
  normalizeIncomingStack<Item>(record: Item): Item;
  /** The decrypted value, or null without its key */
  decryptValueForStack(value: unknown, record: StackRecord | null): Promise<unknown>;
  /** Decrypts all texts of an item in place, or none of them. Resolves with false if it stays encrypted. */
  decryptStack(record: StackRecord): Promise<boolean>;
  /** Prepares every item of a tree. Encrypted items wait for `after`. Resolves with false if some stay encrypted. */
  decryptStacks(tree: StackMap, after?: Promise<unknown>): Promise<boolean>;
  /** Prepares a single item completely. */
  hydrateIncomingStack(record: StackRecord): Promise<StackRecord>;
}

function resolveWebFeedSource(address: unknown): string {
  // This quick test excludes most addresses.
  if (typeof address !== "string" || !/(?:^|\/)w\//i.test(address)) return "";
  if (/^\/?w\//i.test(address)) return slugIn(address.replace(/^\/?/, "/"));
  const target = webAddress(address);
  if (!target) return "";
  for (const base of [AppState.bookmarks.webFeedBase, globalThis.window?.dovenixWebFeedBase]) {
    if (!base) continue;
    const allowed = webAddress(base);
    if (!allowed) console.error("Could not parse allowed feed base URL.", base);
    else if (allowed.host === target.host) {
      const folder = allowed.pathname.replace(/\/+$/, "");
      const isBelow = target.pathname.toLowerCase().startsWith(folder.toLowerCase());
      const slug = (isBelow && slugIn(target.pathname.slice(folder.length))) || slugIn(target.pathname);
      if (slug) return slug;
    }
  }
  return "";
}

function slugIn(path: string): string {
  const [, name = ""] = /^\/w\/([^/?#]*)/i.exec(path) ?? [];
  return name.toLowerCase().replace(/[^a-z0-9-]/g, "");
}

function decorateWebFeedSource(record: StackRecord): StackRecord {
  const slug = record.is_url === LINK ? resolveWebFeedSource(record.value) : "";
  if (!slug) return record;
  record.webfeed_source = slug;
  const { path, thumbnail } = record.objWebFeed ?? {};
  record.objWebFeed = {
    ...record.objWebFeed,
    path: path || slug,
    thumbnail: typeof thumbnail === "string" ? thumbnail : "/",
  };
  return record;
}

function normalizeIncomingStack<Item>(item: Item): Item {
  if (typeof item !== "object" || item === null) return item;
  const record = item as Record<string, unknown>;
  for (const field of NUMBER_FIELDS) {
    const value = record[field];
    if (typeof value === "number" || isMissing(value)) continue;
    const number = Number(value);
    if (Number.isFinite(number)) record[field] = number;
  }
  if (isMissing(record["ete_index"])) record["ete_index"] = Number(AppState.bookmarks.ete_index) || 0;
  return item;
}

function isMissing(value: unknown): boolean {
  return value === undefined || value === null || value === "";
}

/** The encrypted texts of an item. Documents encrypt their content themselves. */
function sealedFields(record: StackRecord): EditableField[] {
  return EDITABLE_FIELDS.filter((name) => record[name] && !(name === "value" && record.is_url === TEXT_DOCUMENT));
}

/** Prepares an item whose texts are plain. */
function ready(record: StackRecord): true {
  record.decrypted = true;
  decorateWebFeedSource(record);
  return true;
}

/** Whether an item doesn't need to be decrypted, or has been already */
function isOpen(record: StackRecord): boolean {
  normalizeIncomingStack(record);
  return record.decrypted === true || record.ete_index === 0;
}

async function decryptStack(record: StackRecord): Promise<boolean> {
  if (!(record instanceof Object)) return false;
  if (isOpen(record)) return ready(record);
  const names = sealedFields(record);
  const texts = await openSealedTexts(
    names.map((name) => String(record[name])),
    record.ete_index!,
  );
  // The item may have been decrypted in the meantime, and its texts may be newer.
  if (record.decrypted) return true;
  if (!texts) return false;
  for (const [index, name] of names.entries()) record[name] = String(texts[index]);
  return ready(record);
}

export const incomingItems: IncomingItems = {
  arrDecyptKeys: EDITABLE_FIELDS,
  resolveWebFeedSource,
  decorateWebFeedSource,
  normalizeIncomingStack,
  decryptStack,

  async decryptValueForStack(value, record) {
    if (isMissing(value) || !record) return value;
    const { ete_index } = normalizeIncomingStack(record);
    return ete_index ? openSealed(String(value), ete_index) : value;
  },

  async decryptStacks(tree, after) {
    const sealed: StackRecord[] = [];
    for (const parentId in tree) {
      const children = tree[parentId]!;
      for (const id in children) {
        const record = children[id]![0];
        if (isOpen(record)) ready(record);
        else sealed.push(record);
      }
    }
    if (sealed.length) await after;
    // Folders first, because their names appear in paths and menus.
    sealed.sort((one, other) => Number(other.is_url === FOLDER) - Number(one.is_url === FOLDER));
    const endTurn = startLongTask();
    let allOpen = true;
    for (let next = 0; next < sealed.length; next += SIDE_BY_SIDE) {
      const results = await Promise.all(sealed.slice(next, next + SIDE_BY_SIDE).map(decryptStack));
      allOpen &&= results.every(Boolean);
      await endTurn();
    }
    return allOpen;
  },

  async hydrateIncomingStack(record) {
    await decryptStack(record);
    return decorateWebFeedSource(record);
  },
};
