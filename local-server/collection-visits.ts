/** The procedures of public collections: what visitors see and ask for, and what administrators change on the page itself. */
import type { LinkedCollection, LoadRefusal, SyncAnswer } from "../shared/protocol/index.ts";
import { signedInAccounts } from "./accounts.ts";
import { type Call, type Handlers, malformed, type Posted, RawAnswer, Refusal } from "./call.ts";
import { collectionEventsAfter, lastCollectionSeq } from "./collection-log.ts";
import {
  type Collection,
  collectionNameOf,
  findCollection,
  mayWrite,
  obstacleFor,
  readCollectionSettings,
  requireCollection,
  takesRequests,
  visitorOf,
} from "./collections.ts";
import { contentOf } from "./icons.ts";
import { storePicture } from "./pictures.ts";
import { ensureDevice } from "./sessions.ts";
import { readSetting } from "./settings.ts";
import { treeBytes } from "./tree.ts";

const TITLE_LENGTH = 200;
const DESCRIPTION_LENGTH = 2000;

/** Answers the load of a collection's page. */
export function loadCollection(call: Call): RawAnswer | LoadRefusal {
  const { database, path } = call;
  const collection = findCollection(database, collectionNameOf(path));
  if (!collection) return { success: "false", not_found: "true" };
  const visitor = visitorOf(call, collection);
  const obstacle = obstacleFor(call, collection, visitor);
  if (obstacle) return obstacle;
  const { account } = visitor;
  const flag = (isSet: boolean) => (isSet ? "true" : "false");
  const answer = JSON.stringify({
    success: "true",
    // The hash of its owner's account is nobody's business.
    hash: collection.path,
    name: collection.title,
    email: "",
    icon: collection.icon,
    icon_custom: flag(collection.icon !== ""),
    layout: "public",
    sync: lastCollectionSeq(database, collection),
    settings: readCollectionSettings(database, collection),
    key_check: "",
    ete_index: 0,
    created: Math.floor(collection.created / 1000),
    login_count: 0,
    parent_id: collection.folder,
    web_feed_id: collection.id,
    web_feed_description: collection.description,
    web_feed_admin: flag(visitor.role === "admin"),
    web_feed_can_write: flag(mayWrite(visitor)),
    request_write: flag(!mayWrite(visitor) && takesRequests(database, collection, "write")),
    user: account ? { hash: account.hash, name: account.name, email: account.email, icon: account.icon } : null,
    viewer_javascript_bookmark_settings: account
      ? {
          ownEnabled: readSetting(database, account.id, "config", "javascriptBookmarksEnabled"),
          publicEnabled: readSetting(database, account.id, "config", "javascriptPublicCollectionBookmarksEnabled"),
        }
      : null,
  });
  const tree = treeBytes(database, collection.account, collection.folder);
  return new RawAnswer(
    Buffer.concat([Buffer.from(`${answer.slice(0, -1)},"stack":`), tree, Buffer.from("}")]),
    "application/json",
  );
}

/** Answers the ping of a collection's page. */
export function syncCollection(post: Posted<"sync">, call: Call): SyncAnswer {
  const { database, path } = call;
  const collection = findCollection(database, collectionNameOf(path));
  if (!collection || obstacleFor(call, collection, visitorOf(call, collection))) {
    // The next load says why.
    return { success: "true", updateSync: [], refresh_required: true };
  }
  const { display, themes } = readCollectionSettings(database, collection);
  return {
    success: "true",
    updateSync: collectionEventsAfter(database, collection, Number(post.sync) || 0),
    ...(post.public_theme === "1" && { settings: { display, themes } }),
  };
}

/** The collection behind a link, for whoever has the link. */
function linkedCollection(call: Call, name: string | undefined): LinkedCollection {
  const collection = findCollection(call.database, name ?? "");
  const obstacle = collection ? obstacleFor(call, collection, visitorOf(call, collection)) : undefined;
  if (obstacle?.password_required) return { success: "true", password_required: "true" };
  if (!collection || obstacle) {
    throw new Refusal({ error: "[[This collection is not open to you. =pbshut]]", code: "unknown_collection" });
  }
  const { account, folder } = collection;
  const stack = JSON.parse(treeBytes(call.database, account, folder).toString()) as LinkedCollection["stack"];
  return { success: "true", parent_stack: folder, stack };
}

function requireAdministrator(call: Call): Collection {
  const collection = requireCollection(call);
  if (visitorOf(call, collection).role === "admin") return collection;
  throw new Refusal({ error: "[[You may not change this collection. =pbnadm]]", code: "no_right" });
}

function changeText(call: Call, column: "title" | "description", value: string | undefined, longest: number) {
  const collection = requireAdministrator(call);
  const text = value?.trim() ?? "";
  if (!text && column === "title") throw malformed();
  if (text.length > longest) {
    throw new Refusal({ error: "[[This text is too long to be saved. =txl7c3]]", code: "too_long" });
  }
  call.database.run(`UPDATE collection SET ${column} = ? WHERE id = ?`, text, collection.id);
  return { success: "true" } as const;
}

export const collectionProcedures = {
  web_feed_load: (post, call) => linkedCollection(call, post.name),

  async web_feed_password(post, call) {
    const { database, passwords } = call;
    const collection = post.name ? findCollection(database, post.name) : requireCollection(call);
    const isRight = await passwords.check(post.password ?? "", collection?.password || undefined);
    if (!collection || !isRight) return { success: "false" };
    database.transaction(() => {
      // Visitors need no account, but their device has to be known again.
      ensureDevice(database, call.session, call.now);
      database.run(
        "INSERT INTO collection_visit (collection, device) VALUES (?, ?) ON CONFLICT DO NOTHING",
        collection.id,
        call.session.device,
      );
    });
    return { success: "true", ...(post.name && { data: linkedCollection(call, post.name) }) };
  },

  async web_feed_kiosk_unlock(post, call) {
    const { kiosk_password } = requireCollection(call);
    const isRight = !kiosk_password || (await call.passwords.check(post.password ?? "", kiosk_password));
    return { success: isRight ? "true" : "false" };
  },

  web_feed_title: (post, call) => changeText(call, "title", post.value, TITLE_LENGTH),
  web_feed_description: (post, call) => changeText(call, "description", post.value, DESCRIPTION_LENGTH),

  async web_feed_image(_post, call) {
    const { id } = requireAdministrator(call);
    const icon = storePicture(call.database, await contentOf(call.file));
    call.database.run("UPDATE collection SET icon = ? WHERE id = ?", icon, id);
    return { success: "true", icon };
  },

  web_feed_request_access(post, call) {
    const { database } = call;
    const { role } = post;
    if (role !== "read" && role !== "write") throw malformed();
    const collection = requireCollection(call);
    const visitor = visitorOf(call, collection);
    if (visitor.role === "admin" || visitor.role === role || (role === "read" && visitor.role)) {
      return { success: "true", already_has_access: "true" };
    }
    const account = post.email ? signedInAccounts(call).find(({ email }) => email === post.email) : visitor.account;
    if (!account) return { success: "false", [post.email ? "choose_account" : "login_required"]: "true" };
    if (!collection.published || !takesRequests(database, collection, role)) {
      return { success: "false", requests_closed: "true" };
    }
    // Who asks again has asked already, also after a refusal.
    database.run(
      "INSERT INTO collection_access (collection, account, role, status) VALUES (?, ?, ?, 'pending') ON CONFLICT DO NOTHING",
      collection.id,
      account.id,
      role,
    );
    return { success: "true" };
  },
} satisfies Partial<Handlers>;
