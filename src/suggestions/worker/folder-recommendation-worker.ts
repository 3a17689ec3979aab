/** The worker that holds the index of the open account. */
import { loadFolderRecommendationCatalog } from "../catalog-loader.ts";
import { IndexRunner } from "./index-runner.ts";
import type { FolderRecommendationMessage } from "./messages.ts";

// Messages that come before the catalog wait for it, in their order.
const starting = loadFolderRecommendationCatalog().then(
  (catalog) => new IndexRunner({ catalog, post: (reply) => postMessage(reply) }),
);
addEventListener("message", async ({ data }: MessageEvent<FolderRecommendationMessage>) => {
  (await starting).receive(data);
});
