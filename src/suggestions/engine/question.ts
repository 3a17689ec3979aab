/** Requests names of folders for stored bookmarks. */
import type { StackMap, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { FolderRecommendationRequest, FolderRecommender } from "../types.ts";

/** Converts a stored bookmark to a draft. */
export function draftFromBookmark(item: Partial<StackRecord>) {
  const { description, keywords, nickname, tags, title, value, wordcloud } = item;
  const texts = { title: nickname || title, url: value || nickname, description, tags, keywords, pageWords: wordcloud };
  return Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, text ?? ""])) as Record<
    keyof typeof texts,
    string
  >;
}

/** The request for a stored bookmark. It already has a folder, so only names for new ones are needed. */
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
