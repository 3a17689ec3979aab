/** The worker that holds the index of the open account. */
import { loadFolderRecommendationCatalog } from "../catalog-loader.ts";
import { IndexRunner } from "./index-runner.ts";
import type { FolderRecommendationMessage } from "./messages.ts";

/** Without the catalog there are no names for new folders, but the existing ones are known all the same. */
async function start(): Promise<IndexRunner> {
  const catalog = await loadFolderRecommendationCatalog().catch((error: unknown) => {
    console.error("There are no names for new folders.", error);
    return {};
  });
  return new IndexRunner({ catalog, post: (reply) => postMessage(reply), keepsCopies: true });
}

// Messages that come before wait, in their order.
const starting = start();
addEventListener("message", async ({ data }: MessageEvent<FolderRecommendationMessage>) => {
  (await starting).receive(data);
});
