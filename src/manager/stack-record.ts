/** The items of the bookmark tree and the tree itself, as pages hold them and the server sends them. */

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
  sync_id?: number;
  /** The generation of the key that sealed the item; 0 means not encrypted. */
  ete_index?: number;
  web_data_id?: number;
  /** Unix time in seconds at which page data was last applied. */
  parse_date?: number;
  /** On a link to a public collection. */
  objWebFeed?: { path: string; thumbnail: string };
  /** Set by the page once the sealed texts are open. */
  decrypted?: boolean;
}

/** An entry's first element is the record; readers use no other. */
export type StackEntry = { 0: StackRecord };
/** The children of one folder by item id. A folder without children has none. */
export type StackChildren = Record<number, StackEntry>;
/** Parent id → item id → entry. */
export type StackMap = Record<number, StackChildren>;
