/**
 * The procedures of public collections: the requests of visitors, and changes that administrators make on the page
 * itself
 */
import type { Refused } from "../../shared/protocol/index.ts";
import {
  allowsAccessRequests,
  type Collection,
  checkGuess,
  collectionNameOf,
  ensureDevice,
  findCollection,
  loadRefusalFor,
  sharesEvent,
  signedInAccounts,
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

/** The collection whose address was called */
function requireCollection({ database, path }: Call): Collection {
  const collection = findCollection(database, collectionNameOf(path));
  if (!collection) throw noSuchCollection();
  return collection;
}

/** The collection that a link in an account leads to (`LinkedCollection`) */
async function linkedCollection(call: Call, name: string): Promise<RawAnswer> {
  const { database } = call;
  const collection = findCollection(database, name);
  if (!collection) throw noSuchCollection();
  const obstacle = loadRefusalFor(call, collection, visitorOf(call, collection));
  if (obstacle?.password_required) {
    return new RawAnswer([Buffer.from(JSON.stringify({ success: "true", password_required: "true" }))]);
  }
  if (obstacle) throw closedCollection();
  const { account, folder } = collection;
  const pieces = await database.readInPortions((view) => treeBytes(view, account, folder));
  return withJson({ success: "true", parent_stack: folder }, "stack", pieces);
}

/** The answer to a password that was wrong or refused */
function refusalFor(verdict: Awaited<ReturnType<typeof checkGuess>>): Refused | undefined {
  if (verdict === "right") return undefined;
  // This needs a message of its own, because even the right password is refused now.
  const failure = "[[Too many wrong passwords. Wait 15 minutes. =upwwt6]]";
  return { success: "false", ...(verdict === "wait" && { failure }) };
}

function changeText(call: CollectionCall, column: "title" | "description", value: string) {
  return write(call, ({ account, database, log }) => {
    const text = value.trim();
    if (!text && column === "title") throw malformed();
    database.run(`UPDATE collection SET ${column} = ? WHERE id = ?`, text, call.visit.collection.id);
    // The owner's own pages show its name.
    if (column === "title") log(sharesEvent(database, account.id));
    return {};
  });
}

export const collectionProcedures = {
  web_feed_load: ({ name }, call) => linkedCollection(call, name),

  async web_feed_password({ name, password }, call) {
    const { database, network } = call;
    const collection = name ? findCollection(database, name) : requireCollection(call);
    if (!collection?.password) return { success: "false" };
    const guess = { opens: `collection ${collection.id}`, by: network };
    const refusal = refusalFor(await checkGuess(call, guess, password, collection.password));
    if (refusal) return refusal;
    // The owner may have changed the password while the check was waiting.
    if (findCollection(database, collection.path)?.password !== collection.password) return { success: "false" };
    database.transaction(() => {
      // Visitors need no account, but their device must be recognized the next time.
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

  async web_feed_kiosk_unlock({ password }, call) {
    const { id, kiosk_password } = call.visit.collection;
    const guess = { opens: `kiosk ${id}`, by: call.network };
    const refusal = kiosk_password && refusalFor(await checkGuess(call, guess, password, kiosk_password));
    return refusal || { success: "true" };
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
    if (!collection.published || !allowsAccessRequests(database, collection, role)) {
      return { success: "false", requests_closed: "true" };
    }
    // Asking again changes nothing, even after a refusal.
    database.run(
      "INSERT INTO collection_access (collection, account, role, status) VALUES (?, ?, ?, 'pending') ON CONFLICT DO NOTHING",
      collection.id,
      account.id,
      role,
    );
    return { success: "true" };
  },
} satisfies Partial<Handlers>;
