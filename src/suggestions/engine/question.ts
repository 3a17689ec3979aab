/** Asks about stored bookmarks. */
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { FolderRecommendationRequest, FolderRecommender } from "../types.ts";

/** A stored bookmark as questions describe it. */
export function draftFromBookmark(item: Partial<StackRecord>) {
  const { description, keywords, nickname, tags, title, value, wordcloud } = item;
  const texts = { title: nickname || title, url: value || nickname, description, tags, keywords, pageWords: wordcloud };
  return Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, text ?? ""])) as Record<
    keyof typeof texts,
    string
  >;
}

/** The question about a stored bookmark: it lies in a folder already, so only names for new ones are wanted. */
export function buildFolderRecommendationRequest(
  item: Partial<StackRecord> = {},
  options: {
    stacksByParent?: StackMap;
    currentFolderId?: number;
    rootLabel?: string;
    limit?: number;
    request?: FolderRecommender | null | undefined;
  } = {},
): FolderRecommendationRequest {
  return {
    draft: draftFromBookmark(item),
    currentFolderId: Number(options.currentFolderId ?? item.parent_id) || 0,
    rootLabel: options.rootLabel || "Home",
    limit: options.limit ?? 4,
    suppressExistingFolders: true,
    ...(options.request ? { recommender: options.request } : { stacksByParent: options.stacksByParent ?? {} }),
  };
}
