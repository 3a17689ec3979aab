/** The part of an item from which the index learns, as pages send it to the worker. */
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
 * Nothing for what teaches the index nothing: text documents, and what somebody else has published, where nothing can be saved. A
 * link to a collection stays a link, though it looks like a folder once it is opened.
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
