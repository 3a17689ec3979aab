/** The part of an item that the index uses, which pages send to the worker */
import { FOLDER, isPublicItem, LINK, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";

export interface IndexStackRecord {
  stack_id: number;
  parent_id: number;
  is_url: number;
  nickname: string;
  tags: string;
  keywords: string;
  description: string;
  value: string;
  wordcloud: string;
}

const text = (value: unknown) => (typeof value === "string" ? value : String(value ?? ""));

/**
 * Undefined for items that the index doesn't use: text documents, and the contents of other users' collections, in
 * which nothing can be saved. A link to a collection stays a link, although it looks like a folder when it is open.
 */
export function toIndexStackRecord(item: StackRecord): IndexStackRecord | undefined {
  const stack_id = Number(item.stack_id) || 0;
  const is_url = item.webfeed_source ? LINK : Number(item.is_url) || FOLDER;
  if (!stack_id || is_url === TEXT_DOCUMENT || isPublicItem(item)) return undefined;
  const parent_id = Number(item.parent_id) || 0;
  const nickname = text(item.nickname || item.title);
  if (is_url === FOLDER) {
    return { stack_id, parent_id, is_url, nickname, tags: "", keywords: "", description: "", value: "", wordcloud: "" };
  }
  const { description, keywords, tags, value, wordcloud } = item;
  return {
    stack_id,
    parent_id,
    is_url,
    nickname,
    tags: text(tags),
    keywords: text(keywords),
    description: text(description),
    value: text(value),
    wordcloud: text(wordcloud),
  };
}
