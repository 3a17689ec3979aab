/** The items of the bookmark tree and the tree itself, as they are used in pages and sent by the server. */
import type { SiteData, SiteDataProgress } from "./site-data.ts";

export const FOLDER = 0;
export const LINK = 1;
export const TEXT_DOCUMENT = 2;
export type StackKind = typeof FOLDER | typeof LINK | typeof TEXT_DOCUMENT;

/** The id of the root folder, which has no record */
export const ROOT_ID = 0;
/** The parent id of shortcuts in the quick bar */
export const QUICK_BAR_ID = -1;

/** A folder, link or text document. On encrypted accounts, its texts are transferred encrypted. */
export interface StackRecord {
  stack_id: number;
  parent_id: number;
  /** The 1-based place among the siblings, without gaps */
  order_id: number;
  is_url: StackKind;
  /** The title that the user sees */
  nickname: string;
  /** The address of a link */
  value: string;
  description: string;
  tags: string;
  notes: string;
  /** Read from the web page of a link */
  title: string;
  keywords: string;
  wordcloud: string;
  icon: string;
  phone?: string;
  email?: string;
  /** A JSON list of links in the web page */
  links?: string;
  sync_id?: number;
  /** The generation of the key with which the item is encrypted; 0 means not encrypted */
  ete_index?: number;
  web_data_id?: number;
  /** When data from the web page was last applied, as Unix time in seconds */
  parse_date?: number;
  /** When the item was added: "YYYY-MM-DD hh:mm:ss" in UTC */
  created?: string;
  /** Only for links to a public collection */
  objWebFeed?: { path: string; thumbnail: string };
  /** For links to a public collection: the collection's name in its address */
  webfeed_source?: string;
  /** The item belongs to a public collection instead of the user. Use `isPublicItem` to check this. */
  webfeed?: boolean | number | string;
  /** The user typed the link's address without a scheme */
  protocol_omitted?: boolean;
  /** Set by the page after decrypting the texts */
  decrypted?: boolean;
  /** Set by the page: the server's progress in reading the link's web page, and for which address */
  _proxyPending?: SiteDataProgress & { value: string };
  /** Set by the page: data from the web page that the details view suggests */
  _proxySuggestion?: SiteData & { _missingIconOnly: boolean };
}

/** Only the first element, the record, is used. */
export type StackEntry = { readonly 0: StackRecord };
/** The children of a folder by item id. Empty folders have no entry in the tree. */
export type StackChildren = { readonly [stackId: number]: StackEntry };
/**
 * Parent id → item id → entry. Only `placement.ts` adds, moves and removes items, so that every item is in exactly one
 * folder and siblings are numbered from 1 to n.
 */
export type StackMap = { readonly [parentId: number]: StackChildren };

/** Whether an item belongs to a public collection, so that nothing in it is the user's own */
export function isPublicItem({ webfeed }: Pick<StackRecord, "webfeed">): boolean {
  return webfeed === true || webfeed === "true" || Number(webfeed) === 1;
}
