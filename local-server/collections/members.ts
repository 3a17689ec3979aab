/** Who may see and change a public collection. Its administrators publish it, grant permissions and answer requests. */
import type { CollectionRole } from "../../shared/protocol/index.ts";
import { accountByEmail, membersOf, sharesEvent } from "../access/index.ts";
import type { CollectionCall, Handlers } from "../call/index.ts";
import { type Change, write } from "../write/index.ts";

/** Each role includes those before it. */
const ROLES: readonly CollectionRole[] = ["read", "write", "admin"];

/**
 * Replaces a user's permission. A pending or refused request for a higher one stays, so that a user with read access
 * isn't told again that they may not write.
 */
function grant({ database }: Change, collection: number, account: number, role: CollectionRole): void {
  database.run(
    `DELETE FROM collection_access
     WHERE collection = ? AND account = ? AND (status = 'approved' OR role IN (SELECT value FROM json_each(?)))`,
    collection,
    account,
    JSON.stringify(ROLES.slice(0, ROLES.indexOf(role) + 1)),
  );
  database.run(
    "INSERT INTO collection_access (collection, account, role, status) VALUES (?, ?, ?, 'approved')",
    collection,
    account,
    role,
  );
}

/** Changes permissions, and returns all users who have one. */
function changeAccess<Fields extends object>(call: CollectionCall, work: (change: Change) => Fields) {
  const { collection } = call.visit;
  const answer = write(call, work);
  // Read again for a repeated request, because others may have changed it since.
  return { ...answer, access: membersOf(call.database, collection) };
}

export const memberProcedures = {
  web_feed_publish: ({ enabled = false }, call) =>
    write(call, (change) => {
      const web_feed_publish = enabled ? 1 : 0;
      change.database.run(
        "UPDATE collection SET published = ? WHERE id = ?",
        web_feed_publish,
        call.visit.collection.id,
      );
      change.log(sharesEvent(change.database, change.account.id));
      return { web_feed_publish } as const;
    }),

  web_feed_access_add: ({ email, role }, call) =>
    changeAccess(call, (change) => {
      const account = accountByEmail(change.database, email.trim());
      if (!account) return { not_found: "true" } as const;
      // The owner already has all permissions.
      if (account.id !== change.account.id) grant(change, call.visit.collection.id, account.id, role);
      return {};
    }),

  web_feed_access_status: ({ role, status, user_id }, call) =>
    changeAccess(call, (change) => {
      const { id } = call.visit.collection;
      const entry = [id, user_id, role] as const;
      const where = "collection = ? AND account = ? AND role = ?";
      // Someone else may have deleted it in the meantime.
      if (!change.database.one(`SELECT 1 FROM collection_access WHERE ${where}`, ...entry)) return {};
      if (status === "approved") grant(change, id, user_id, role);
      else change.database.run(`UPDATE collection_access SET status = ? WHERE ${where}`, status, ...entry);
      return {};
    }),

  web_feed_access_remove: ({ role, user_id }, call) =>
    changeAccess(call, ({ database }) => {
      database.run(
        "DELETE FROM collection_access WHERE collection = ? AND account = ? AND role = ?",
        call.visit.collection.id,
        user_id,
        role,
      );
      return {};
    }),
} satisfies Partial<Handlers>;
