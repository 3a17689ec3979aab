/** The items of the bookmark tree and the tree itself, as pages hold them and the server sends them. */
import type { SiteData, SiteDataProgress } from "./site-data.ts";

export const FOLDER = 0;
export const LINK = 1;
export const TEXT_DOCUMENT = 2;
export type StackKind = typeof FOLDER | typeof LINK | typeof TEXT_DOCUMENT;

/** The root folder has this id and no record. */
export const ROOT_ID = 0;
/** Quick-bar shortcuts lie under this parent. */
export const QUICK_BAR_ID = -1;

/** One folder, link or text document. On an encrypted account the texts travel sealed. */
export interface StackRecord {
  stack_id: number;
  parent_id: number;
  /** 1-based place among the siblings, without gaps. */
  order_id: number;
  is_url: StackKind;
  /** The title that the user sees. */
  nickname: string;
  /** A link's address. */
  value: string;
  description: string;
  tags: string;
  notes: string;
  /** Filled from the page data of a link. */
  title: string;
  keywords: string;
  wordcloud: string;
  icon: string;
  phone?: string;
  email?: string;
  /** JSON: a list of links that the page names. */
  links?: string;
  sync_id?: number;
  /** The generation of the key that sealed the item; 0 means not encrypted. */
  ete_index?: number;
  web_data_id?: number;
  /** Unix time in seconds at which page data was last applied. */
  parse_date?: number;
  /** When the item was added: "YYYY-MM-DD hh:mm:ss" in UTC. */
  created?: string;
  /** On a link to a public collection. */
  objWebFeed?: { path: string; thumbnail: string };
  /** On a link to a public collection: the collection's name in addresses. */
  webfeed_source?: string;
  /** The item lies in a public collection and isn't the user's own; ask `isPublicItem`. */
  webfeed?: boolean | number | string;
  /** The user typed the link's address without a scheme. */
  protocol_omitted?: boolean;
  /** Set by the page once the sealed texts are open. */
  decrypted?: boolean;
  /** Set by the page: how far the server is with the page behind the link, and for which address. */
  _proxyPending?: SiteDataProgress & { value: string };
  /** Set by the page: what the server has found there, for the details view to suggest. */
  _proxySuggestion?: SiteData & { _missingIconOnly: boolean };
}

/** An entry's first element is the record; readers use no other. */
export type StackEntry = { readonly 0: StackRecord };
/** The children of one folder by item id. A folder without children has none. */
export type StackChildren = { readonly [stackId: number]: StackEntry };
/**
 * Parent id → item id → entry. Only `placement.ts` puts items in, moves them or takes them out, so that every item
 * stands in one place and siblings keep the places 1 to n.
 */
export type StackMap = { readonly [parentId: number]: StackChildren };

/** Whether an item belongs to a public collection: nothing in it counts as the user's own. */
export function isPublicItem({ webfeed }: Pick<StackRecord, "webfeed">): boolean {
  return webfeed === true || webfeed === "true" || Number(webfeed) === 1;
}
