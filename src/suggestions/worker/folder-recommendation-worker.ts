/** The worker with the index of the open account */
import { loadFolderRecommendationCatalog } from "../catalog-loader.ts";
import { IndexRunner } from "./index-runner.ts";
import type { FolderRecommendationMessage } from "./messages.ts";

/** Without the catalog, there are no names for new folders, but existing ones can still be suggested. */
async function start(): Promise<IndexRunner> {
  const catalog = await loadFolderRecommendationCatalog().catch((error: unknown) => {
    console.error("The names for new folders could not be loaded.", error);
    return {};
  });
  return new IndexRunner({ catalog, post: (reply) => postMessage(reply), keepsCopies: true });
}

// Earlier messages wait, in order.
const starting = start();
addEventListener("message", async ({ data }: MessageEvent<FolderRecommendationMessage>) => {
  (await starting).receive(data);
});
