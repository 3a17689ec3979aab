import { expect, it } from "vitest";
import { startSyncTest, state } from "../server/sync/sync-fixture.ts";
import { FolderRecommendationClient } from "../suggestions/account/index.ts";
import { indexFolders } from "./connect-suggestions.ts";

it("learns the folders of a collection if the visitor may write in it", () => {
  const visit = new AbortController();
  startSyncTest();
  const learns = (web_feed_can_write: string) => {
    Object.assign(state, { layout: "public", web_feed_can_write });
    indexFolders(visit.signal);
    return FolderRecommendationClient.isOperational();
  };
  expect([learns("false"), learns("true")]).toEqual([false, true]);
  visit.abort();
});
