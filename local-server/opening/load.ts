/** Opening an account or a public collection, and keeping it up to date */
import { type CollectionLoadAnswer, FEATURE_FLAGS, type LoadAnswer } from "../../shared/protocol/index.ts";
import { allowsAccessRequests, mayWrite, membersOf, readShares, rememberClient, usedClients } from "../access/index.ts";
import { type AccountCall, type Handlers, type Visit, withEvents, withJson } from "../call/index.ts";
import { readCollectionSettings } from "../collections/index.ts";
import { changedDocuments, exchangeLocks, type SectionLocks } from "../documents/index.ts";
import { currentConversion, securityFlags } from "../encryption/index.ts";
import { treeBytes } from "../items/index.ts";
import { lastSeq } from "../log/index.ts";
import { newFeaturesFor } from "../onboarding/index.ts";
import { readSetting, readSettings } from "../settings/index.ts";
import { type SiteReader, siteDataProgress } from "../site-data/index.ts";

const flag = (isSet: boolean) => (isSet ? "true" : "false");

function describeAccount({ account, database }: AccountCall): Omit<LoadAnswer, "stack" | "sync"> {
  const settings = readSettings(database, account.id);
  const conversion = currentConversion(database, account);
  return {
    hash: account.hash,
    name: account.name,
    email: account.email,
    icon: account.icon,
    layout: "user",
    settings: { ...settings, security: { ...settings.security, ...securityFlags(account) } },
    key_check: account.key_check,
    key_check_old: account.key_check_old,
    ete_index: account.ete_index,
    ...(account.key_changed && { key_changed: Math.floor(account.key_changed / 1000) }),
    ...(conversion && { conversion }),
    created: Math.floor(account.created / 1000),
    login_count: account.login_count + 1,
    // Accounts created before there was an onboarding have no value.
    onboarding_done: settings.config["onboarded"] === 0 ? 0 : 1,
    featureFlags: FEATURE_FLAGS,
    web_feeds: readShares(database, account.id),
  };
}

function describeCollection(
  { database }: AccountCall,
  { collection, visitor }: Visit,
): Omit<CollectionLoadAnswer, "stack" | "sync"> {
  const { account } = visitor;
  return {
    // The hash of its owner's account must not be revealed.
    hash: collection.path,
    name: collection.title,
    email: "",
    icon: collection.icon,
    icon_custom: flag(collection.icon !== ""),
    layout: "public",
    settings: readCollectionSettings(database, collection),
    key_check: "",
    ete_index: 0,
    created: Math.floor(collection.created / 1000),
    login_count: 0,
    onboarding_done: 1,
    featureFlags: FEATURE_FLAGS,
    parent_id: collection.folder,
    web_feed_id: collection.id,
    web_feed_description: collection.description,
    web_feed_admin: flag(visitor.role === "admin"),
    ...(visitor.role === "admin" && {
      web_feed_publish: collection.published ? 1 : 0,
      web_feed_access: membersOf(database, collection),
    }),
    web_feed_can_write: flag(mayWrite(visitor)),
    request_write: flag(!mayWrite(visitor) && allowsAccessRequests(database, collection, "write")),
    user: account
      ? {
          hash: account.hash,
          name: account.name,
          email: account.email,
          icon: account.icon,
          reminders: readSetting(database, account.id, "reminders") ? 1 : 0,
          encrypted: flag(account.key_check !== "" || account.converting !== 0),
        }
      : null,
    viewer_javascript_bookmark_settings: account
      ? {
          ownEnabled: readSetting(database, account.id, "javascriptBookmarksEnabled"),
          publicEnabled: readSetting(database, account.id, "javascriptPublicCollectionBookmarksEnabled"),
        }
      : null,
  };
}

/**
 * The procedures of this folder. `sites` knows the state of the links that a ping asks about, `newFeatures` is the file
 * with new features, `locks` are those of documents.
 */
export function openingProcedures(sites: SiteReader, newFeatures: string, locks: SectionLocks) {
  return {
    async load({ modality }, call) {
      const { account, database, log, session, visit } = call;
      if (!visit) {
        database.run(
          "UPDATE device SET opened = ? WHERE id = ? AND opened IS NOT ?",
          account.id,
          session.device,
          account.id,
        );
        rememberClient(database, account.id, modality ?? "");
      }
      const description = visit ? describeCollection(call, visit) : describeAccount(call);
      if (!visit) database.run("UPDATE account SET login_count = login_count + 1 WHERE id = ?", account.id);
      const news = visit ? [] : await newFeaturesFor(newFeatures, database, account);
      // The cursor must belong to exactly the tree that is sent with it.
      const { pieces, sync } = await database.readInPortions(function* (view) {
        const sync = lastSeq(view, log);
        return { sync, pieces: yield* treeBytes(view, account.id, visit?.collection.folder) };
      });
      return withJson(
        { success: "true", ...description, ...(news.length && { new_features: news }), sync },
        "stack",
        pieces,
      );
    },

    get_used_modalities: (_fields, { account, database }) => ({
      success: "true",
      used_modalities: usedClients(database, account.id),
    }),

    async sync({ document_editor, document_watch, proxy_watch, public_theme, stack_id, sync }, call) {
      const { account, database, log, visit } = call;
      if (stack_id && document_editor !== undefined) {
        return {
          success: "true",
          updateSync: [],
          collaboration: exchangeLocks(locks, call, stack_id, document_editor),
        };
      }
      const conversion = visit ? undefined : currentConversion(database, account);
      const progress = proxy_watch && !visit ? await siteDataProgress(call, sites, proxy_watch) : [];
      const settings =
        public_theme &&
        (visit ? readCollectionSettings(database, visit.collection) : readSettings(database, account.id));
      // From the same moment as the events
      const changed = sync === undefined ? [] : changedDocuments(call, document_watch, sync);
      const answer = {
        success: "true",
        ...(conversion && { conversion }),
        ...(changed.length && { changed_documents: changed }),
        ...(progress.length && { proxy_progress: progress }),
        ...(settings && {
          settings: { display: settings.display, themes: settings.themes, _modified: settings._modified },
        }),
      } as const;
      return sync === undefined ? { ...answer, updateSync: [] } : withEvents(database, log, answer, sync);
    },
  } satisfies Partial<Handlers>;
}
