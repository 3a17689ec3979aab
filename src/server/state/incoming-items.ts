/**
 * Makes working items of what the server sends: numbers where it sent texts, open texts where they were sealed, and
 * marks on links to public collections. The bookmarks namespace offers these operations as `AppState.security`.
 *
 * No account is encrypted yet, so there is no key: items that say they are sealed stay as they are, and every operation
 * answers as it does for an account whose key hasn't been entered.
 */

import { LINK, type StackMap, type StackRecord, webAddress } from "../../../shared/bookmarks/index.ts";
import { AppState } from "./app-state.ts";

declare global {
  interface Window {
    /** A further address below which public collections lie, for pages that are served for another site. */
    dovenixWebFeedBase?: string;
  }
}

/** The fields that are sealed on an encrypted account. Items are opened and sealed in this order. */
const SEALED_FIELDS = [
  "nickname",
  "title",
  "keywords",
  "description",
  "tags",
  "notes",
  "phone",
  "email",
  "links",
  "value",
  "wordcloud",
] as const satisfies readonly (keyof StackRecord)[];

const NUMBER_FIELDS = [
  "stack_id",
  "parent_id",
  "order_id",
  "is_url",
  "sync_id",
  "ete_index",
  "web_data_id",
] as const satisfies readonly (keyof StackRecord)[];

/** The incoming-item operations; without a key yet, `Key` is nothing. */
export interface IncomingItems {
  readonly arrDecyptKeys: readonly (keyof StackRecord)[];
  /** The public collection that an address leads to, as its name in addresses, or "". */
  resolveWebFeedSource(address: unknown): string;
  /** Marks a link that leads to a public collection. */
  decorateWebFeedSource(record: StackRecord): StackRecord;
  /** Turns the numbers that came as texts into numbers, in place. */
  normalizeIncomingStack<Item>(record: Item): Item;
  /** The keys that may open an item, the likeliest first. */
  resolveStackDecryptionKeys(record: StackRecord | null): Promise<string[]>;
  /** The open value, or null when no key opens it. */
  decryptValueForStack(value: unknown, record: StackRecord | null): Promise<unknown>;
  /** Opens an item in place; false when it stays sealed. */
  decryptStack(record: StackRecord): Promise<boolean>;
  /** Opens every item of a tree; false when some stay sealed. */
  decryptStacks(tree: StackMap): Promise<boolean>;
  /** Does all of it for a single item. */
  hydrateIncomingStack(record: StackRecord): Promise<StackRecord>;
}

function resolveWebFeedSource(address: unknown): string {
  // Most addresses end here, and there are many.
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

/** Readies an item whose texts are open. */
function open(record: StackRecord): boolean {
  normalizeIncomingStack(record);
  if (!record.decrypted && record.ete_index !== 0) return false;
  record.decrypted = true;
  decorateWebFeedSource(record);
  return true;
}

export const incomingItems: IncomingItems = {
  arrDecyptKeys: SEALED_FIELDS,
  resolveWebFeedSource,
  decorateWebFeedSource,
  normalizeIncomingStack,

  async resolveStackDecryptionKeys() {
    return [];
  },

  async decryptValueForStack(value, record) {
    if (isMissing(value) || !record) return value;
    return normalizeIncomingStack(record).ete_index === 0 ? value : null;
  },

  async decryptStack(record) {
    return record instanceof Object && open(record);
  },

  async decryptStacks(tree) {
    let allOpen = true;
    for (const parentId in tree) {
      const children = tree[parentId]!;
      for (const id in children) if (!open(children[id]![0])) allOpen = false;
    }
    return allOpen;
  },

  async hydrateIncomingStack(record) {
    open(record);
    return decorateWebFeedSource(record);
  },
};
