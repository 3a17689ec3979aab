/**
 * How owners publish their folders: the name, switch and password of each page. A page without a name keeps its members
 * and its look until it gets a name again.
 */
import { randomInt } from "node:crypto";
import { FOLDER, ROOT_ID } from "../../shared/bookmarks/index.ts";
import { type SharePathAnswer, sharePath, sharePathError } from "../../shared/protocol/index.ts";
import { type Collection, closeCollection, forgetVisitors, hasAddress, sharesEvent } from "../access/index.ts";
import { type AccountCall, type Handlers, malformed, Refusal } from "../call/index.ts";
import { requireItem } from "../items/index.ts";
import { type Change, write } from "../write/index.ts";

const LETTERS = "abcdefghijkmnpqrstuvwxyz23456789";
const NAME_LENGTH = 10;

/** What pages send instead of an unknown password that shouldn't change */
const KEPT = "true";

/** Makes sure that a folder can be shared, and returns its name. */
function requireShareable({ account, database }: Change, folder: number): string {
  if (account.key_check || account.converting) {
    const error = "[[Others can’t read what is encrypted. Turn off the encryption of this account first. =shr7en]]";
    throw new Refusal({ error, code: "encrypted" });
  }
  if (folder === ROOT_ID) return account.name;
  if (folder < 0) throw malformed();
  const { is_url, nickname } = requireItem({ account, database }, folder);
  if (is_url !== FOLDER) throw malformed();
  return nickname;
}

function collectionOf({ account, database }: Change, folder: number): Collection | undefined {
  return database.one<Collection>("SELECT * FROM collection WHERE account = ? AND folder = ?", account.id, folder);
}

/** The collection of a shared folder */
function requireShared(change: Change, folder: number): Collection {
  requireShareable(change, folder);
  const collection = collectionOf(change, folder);
  if (!collection || !hasAddress(collection)) {
    throw new Refusal({ error: "[[This folder no longer has a page. =shr7no]]", code: "unknown_collection" });
  }
  return collection;
}

/** Runs a change of how a folder is shared, and notifies the account's other windows if it has had an effect. */
function writeShare<Fields extends object>(call: AccountCall, work: (change: Change) => Fields) {
  return write(call, (change) => {
    const fields = work(change);
    if (!("taken" in fields)) change.log(sharesEvent(change.database, change.account.id));
    return fields;
  });
}

/** Sets the name of a folder's page. A new page is unpublished until it is switched on. */
function name(change: Change, folder: number, path: string, title: string, password: string): void {
  const { account, database, now } = change;
  const collection = collectionOf(change, folder);
  if (collection) {
    // Encrypting the account has removed its title.
    database.run(
      "UPDATE collection SET path = ?, title = iif(title = '', ?, title) WHERE id = ?",
      path,
      title,
      collection.id,
    );
    if (password) database.run("UPDATE collection SET password = ? WHERE id = ?", password, collection.id);
    return;
  }
  database.run(
    "INSERT INTO collection (account, folder, path, title, password, published, created) VALUES (?, ?, ?, ?, ?, 0, ?)",
    account.id,
    folder,
    path,
    title,
    password,
    now,
  );
}

function isTaken({ account, database }: Change, path: string, folder: number): boolean {
  return (
    database.one(
      "SELECT 1 FROM collection WHERE path = ? AND NOT (account = ? AND folder = ?)",
      path,
      account.id,
      folder,
    ) !== undefined
  );
}

function randomName(): string {
  return Array.from({ length: NAME_LENGTH }, () => LETTERS[randomInt(LETTERS.length)]).join("");
}

const hashOf = ({ passwords }: AccountCall, password: string) =>
  password && password !== KEPT ? passwords.hash(password) : "";

export const shareProcedures = {
  async checkShareURL({ password, path: typed, stack_id, web_feed_name }, call) {
    const hashed = await hashOf(call, password);
    return writeShare(call, (change): SharePathAnswer => {
      const title = requireShareable(change, stack_id);
      const collection = collectionOf(change, stack_id);
      const path = sharePath(typed);
      if (!path) {
        if (collection) closeCollection(change.database, collection.id);
        return { path: "", removed: "true" };
      }
      if (sharePathError(path)) throw malformed();
      if (isTaken(change, path, stack_id)) {
        return { path: collection && hasAddress(collection) ? collection.path : "", taken: "true" };
      }
      name(change, stack_id, path, web_feed_name.trim() || title, hashed);
      return { path };
    });
  },

  async generateShareURL({ password, stack_id }, call) {
    const hashed = await hashOf(call, password);
    return writeShare(call, (change) => {
      const title = requireShareable(change, stack_id);
      let path = randomName();
      while (isTaken(change, path, stack_id)) path = randomName();
      name(change, stack_id, path, title, hashed);
      return { path };
    });
  },

  webfeed_enabled: ({ enabled, stack_id }, call) =>
    writeShare(call, (change) => {
      const { id } = requireShared(change, stack_id);
      const publish = enabled === "true" ? 1 : 0;
      change.database.run("UPDATE collection SET published = ? WHERE id = ?", publish, id);
      return { publish } as const;
    }),

  async webfeed_password({ password, stack_id }, call) {
    const hashed = password && (await call.passwords.hash(password));
    return writeShare(call, (change) => {
      const { id } = requireShared(change, stack_id);
      change.database.run("UPDATE collection SET password = ? WHERE id = ?", hashed, id);
      // If a new password is set later, having entered this one must not count.
      if (!hashed) forgetVisitors(change.database, id);
      return { password: hashed ? "true" : "" } as const;
    });
  },

  webfeed_reset_visitors: ({ stack_id }, call) =>
    write(call, (change) => {
      forgetVisitors(change.database, requireShared(change, stack_id).id);
      return {};
    }),
} satisfies Partial<Handlers>;
