/** Runs the folder index in the page if there can be no worker. Only loaded in that case. */
import { loadFolderRecommendationCatalog } from "../catalog-loader.ts";
import type { IndexPort } from "./client.ts";
import { IndexRunner } from "./index-runner.ts";
import type { FolderRecommendationReply } from "./messages.ts";

export async function startPageIndex(
  onReply: (reply: FolderRecommendationReply) => void,
  longestTurn: number,
): Promise<IndexPort> {
  const runner = new IndexRunner({ catalog: await loadFolderRecommendationCatalog(), post: onReply, longestTurn });
  return { post: (message) => runner.receive(message), end: () => runner.end() };
}
