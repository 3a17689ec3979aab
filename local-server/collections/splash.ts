/**
 * The card that represents a public collection in a frame on another website, with its description and some of its
 * sites
 */
import { COLLECTION_PATH, type SplashAnswer } from "../../shared/protocol/index.ts";
import { type Collection, collectionNameOf, findCollection, loadRefusalFor, visitorOf } from "../access/index.ts";
import type { Handlers } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { ICON_PATH } from "../pictures/index.ts";
import { readSetting } from "../settings/index.ts";

/** One more than the card shows, to know whether there are others */
const SITES = 23;

/** The links of a collection, those with a picture first. Pages may only load pictures from this server. */
function sitesOf(database: Database, { account, folder }: Collection) {
  return database.all<{ value: string; nickname: string; icon: string; total: number }>(
    `WITH RECURSIVE below (id) AS (
       VALUES (?) UNION ALL SELECT stack_id FROM below CROSS JOIN stack ON account = ? AND parent_id = id WHERE is_url = 0
     )
     SELECT value, nickname, iif(icon LIKE ?, icon, '') AS icon, count(*) OVER () AS total
     FROM below CROSS JOIN stack ON account = ? AND parent_id = id
     WHERE is_url = 1 ORDER BY icon NOT LIKE ?, parent_id, order_id LIMIT ?`,
    folder,
    account,
    `${ICON_PATH}%`,
    account,
    `${ICON_PATH}%`,
    SITES,
  );
}

export const splashProcedures = {
  splash(_fields, call): SplashAnswer {
    const { database, path } = call;
    const collection = findCollection(database, collectionNameOf(path));
    const visitor = collection && visitorOf(call, collection);
    const obstacle = collection && visitor && loadRefusalFor(call, collection, visitor);
    if (obstacle?.password_required) return { success: "true", authenticate: "true" };
    // The collection's own page explains the reason.
    if (!collection || obstacle) return { success: "true", skip: "true" };
    const sites = sitesOf(database, collection);
    const account = visitor?.account;
    return {
      success: "true",
      title: collection.title,
      description: collection.description,
      icon: collection.icon,
      url: COLLECTION_PATH + collection.path,
      intBookmarks: sites[0]?.total ?? 0,
      websites: sites.map(({ icon, nickname, value }) => ({ icon, nickname, value })),
      viewer_javascript_bookmark_settings: account
        ? {
            ownEnabled: readSetting(database, account.id, "javascriptBookmarksEnabled"),
            publicEnabled: readSetting(database, account.id, "javascriptPublicCollectionBookmarksEnabled"),
          }
        : null,
    };
  },
} satisfies Partial<Handlers>;
