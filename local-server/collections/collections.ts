/** The procedures of public collections: what visitors ask for, and what administrators change on the page itself. */
import {
  type Collection,
  collectionNameOf,
  ensureDevice,
  findCollection,
  obstacleFor,
  signedInAccounts,
  takesRequests,
  visitorOf,
} from "../access/index.ts";
import {
  type Call,
  type CollectionCall,
  closedCollection,
  type Handlers,
  malformed,
  noSuchCollection,
  RawAnswer,
  withJson,
} from "../call/index.ts";
import { treeBytes } from "../items/index.ts";
import { storePicture } from "../pictures/index.ts";
import { write } from "../write/index.ts";

/** The collection whose address was posted to. */
function requireCollection({ database, path }: Call): Collection {
  const collection = findCollection(database, collectionNameOf(path));
  if (!collection) throw noSuchCollection();
  return collection;
}

/** The collection behind a link, for whoever has the link: a `LinkedCollection`. */
async function linkedCollection(call: Call, name: string): Promise<RawAnswer> {
  const { database } = call;
  const collection = findCollection(database, name);
  const obstacle = collection && obstacleFor(call, collection, visitorOf(call, collection));
  if (obstacle?.password_required) {
    return new RawAnswer([Buffer.from(JSON.stringify({ success: "true", password_required: "true" }))]);
  }
  if (!collection || obstacle) throw closedCollection();
  const { account, folder } = collection;
  const pieces = await database.inPortions((view) => treeBytes(view, account, folder));
  return withJson({ success: "true", parent_stack: folder }, "stack", pieces);
}

function changeText(call: CollectionCall, column: "title" | "description", value: string) {
  return write(call, ({ database }) => {
    const text = value.trim();
    if (!text && column === "title") throw malformed();
    database.run(`UPDATE collection SET ${column} = ? WHERE id = ?`, text, call.visit.collection.id);
    return {};
  });
}

export const collectionProcedures = {
  web_feed_load: ({ name }, call) => linkedCollection(call, name),

  async web_feed_password({ name, password }, call) {
    const { database, passwords } = call;
    const collection = name ? findCollection(database, name) : requireCollection(call);
    const isRight = await passwords.check(password, collection?.password || undefined);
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
    if (!name) return { success: "true" };
    return withJson({ success: "true" }, "data", (await linkedCollection(call, name)).pieces);
  },

  async web_feed_kiosk_unlock({ password }, { passwords, visit }) {
    const { kiosk_password } = visit.collection;
    const isRight = !kiosk_password || (await passwords.check(password, kiosk_password));
    return { success: isRight ? "true" : "false" };
  },

  web_feed_title: ({ value }, call) => changeText(call, "title", value),
  web_feed_description: ({ value }, call) => changeText(call, "description", value),

  web_feed_image({ file }, call) {
    return write(call, ({ database }) => {
      const icon = storePicture(database, file);
      database.run("UPDATE collection SET icon = ? WHERE id = ?", icon, call.visit.collection.id);
      return { icon };
    });
  },

  web_feed_request_access({ email, role }, call) {
    const { database } = call;
    const collection = requireCollection(call);
    const visitor = visitorOf(call, collection);
    if (visitor.role === "admin" || visitor.role === role || (role === "read" && visitor.role)) {
      return { success: "true", already_has_access: "true" };
    }
    const account = email ? signedInAccounts(call).find((candidate) => candidate.email === email) : visitor.account;
    if (!account) return { success: "false", [email ? "choose_account" : "login_required"]: "true" };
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
