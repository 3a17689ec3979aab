/** Public collections: what is stored of one, who asks for it, and what stands before somebody who may not see it. */
import {
  COLLECTION_PATH,
  type CollectionMember,
  type CollectionRole,
  type LoadRefusal,
} from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";
import { type Account, type Asking, accountToOpen, signedInAccounts } from "./accounts.ts";

export interface Collection {
  id: number;
  /** The account that it lies in. */
  account: number;
  /** The published folder; 0 is the whole account. */
  folder: number;
  path: string;
  title: string;
  description: string;
  icon: string;
  /** Hashed, as `kiosk_password`; "" for none. */
  password: string;
  kiosk_password: string;
  published: number;
  created: number;
}

/** Somebody who asks for a collection: a right that they have by name, and the account that has it. */
export interface Visitor {
  role: CollectionRole | "";
  account: Account | undefined;
}

const RIGHTS: readonly Visitor["role"][] = ["", "read", "write", "admin"];

/** Begins the `path` of a collection that has no address: no name in an address holds it. */
export const NO_ADDRESS = "/";

export function hasAddress({ path }: Pick<Collection, "path">): boolean {
  return !path.startsWith(NO_ADDRESS);
}

/** The name of the collection that an address of the server leads to, or "". */
export function collectionNameOf(path: string): string {
  return path.startsWith(COLLECTION_PATH) ? (path.slice(COLLECTION_PATH.length).split("/")[0] ?? "") : "";
}

/**
 * A collection by its name in addresses. One whose folder is gone is gone with it, and what its owner has encrypted can't be
 * shown to others.
 */
export function findCollection(database: Database, name: string): Collection | undefined {
  if (!hasAddress({ path: name })) return undefined;
  return database.one<Collection>(
    `SELECT collection.* FROM collection JOIN account ON account.id = account
     WHERE path = ? AND key_check = '' AND NOT converting
       AND (folder = 0 OR folder IN (SELECT stack_id FROM stack WHERE stack.account = collection.account))`,
    name.toLowerCase(),
  );
}

/** Who asks. Several accounts may be signed in on a device: the one with the most rights here counts. */
export function visitorOf(asking: Asking, { account: owner, id }: Collection): Visitor {
  const opened = accountToOpen(asking);
  // The opened one may still wait for its code.
  let visitor: Visitor = { role: "", account: undefined };
  for (const account of signedInAccounts(asking)) {
    const role = account.id === owner ? "admin" : grantedRole(asking.database, id, account.id);
    const isMore = RIGHTS.indexOf(role) > RIGHTS.indexOf(visitor.role);
    if (isMore || !visitor.account || (role === visitor.role && account.id === opened?.id)) visitor = { role, account };
  }
  return visitor;
}

function grantedRole(database: Database, collection: number, account: number): Visitor["role"] {
  const granted = database
    .all<{ role: CollectionRole }>(
      "SELECT role FROM collection_access WHERE collection = ? AND account = ? AND status = 'approved'",
      collection,
      account,
    )
    .map(({ role }) => role);
  return RIGHTS.findLast((role) => role && granted.includes(role)) ?? "";
}

/** Who has a right of their own in a collection or has asked for one, those who wait first. */
export function membersOf(database: Database, { id }: Collection): CollectionMember[] {
  return database.all<CollectionMember>(
    `SELECT account.id AS user_id, email, role, status FROM collection_access JOIN account ON account.id = account
     WHERE collection = ? ORDER BY status <> 'pending', email, role`,
    id,
  );
}

export function mayWrite({ role }: Visitor): boolean {
  return role === "write" || role === "admin";
}

/** What keeps a visitor from seeing a collection; nothing when it may open. */
export function obstacleFor(
  { database, session }: Asking,
  collection: Collection,
  visitor: Visitor,
): LoadRefusal | undefined {
  // Whoever has a right of their own needs no password.
  if (visitor.role === "admin") return undefined;
  if (!collection.published) return { success: "false", disabled: "true" };
  if (visitor.role) return undefined;
  if ((accessSetting(database, collection, "mode") ?? "public") !== "public") {
    return {
      success: "false",
      access_restricted: "true",
      request_read: takesRequests(database, collection, "read") ? "true" : "false",
      request_write: takesRequests(database, collection, "write") ? "true" : "false",
      login_required: visitor.account ? "false" : "true",
    };
  }
  const knowsPassword = database.one(
    "SELECT 1 FROM collection_visit WHERE collection = ? AND device = ?",
    collection.id,
    session.device,
  );
  return collection.password && !knowsPassword ? { success: "false", password_required: "true" } : undefined;
}

/** Whether visitors may ask for a right. They may, unless it was switched off. */
export function takesRequests(database: Database, collection: Collection, role: "read" | "write"): boolean {
  const choice = accessSetting(database, collection, role === "read" ? "requestRead" : "requestWrite");
  return Number(choice ?? 1) === 1;
}

function accessSetting(database: Database, { id }: Collection, name: string): unknown {
  const row = database.one<{ value: string }>(
    "SELECT value FROM collection_setting WHERE collection = ? AND category = 'access' AND name = ?",
    id,
    name,
  );
  return row && JSON.parse(row.value);
}
