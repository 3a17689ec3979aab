/** Public collections: their stored data, their visitors, and the reasons why a visitor may not see one */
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
  /** The account that the collection belongs to */
  account: number;
  /** The published folder; 0 for the whole account */
  folder: number;
  path: string;
  title: string;
  description: string;
  icon: string;
  /** The hash, like `kiosk_password`; "" for none */
  password: string;
  kiosk_password: string;
  published: number;
  created: number;
}

/** A visitor's role, and the account that has it */
export interface Visitor {
  role: CollectionRole | "";
  account: Account | undefined;
}

const RIGHTS: readonly Visitor["role"][] = ["", "read", "write", "admin"];

/** The beginning of `path` for collections without an address. Names in addresses can't contain it. */
export const NO_ADDRESS = "/";

export function hasAddress({ path }: Pick<Collection, "path">): boolean {
  return !path.startsWith(NO_ADDRESS);
}

/** The name of the collection at an address of the server, or "" */
export function collectionNameOf(path: string): string {
  return path.startsWith(COLLECTION_PATH) ? (path.slice(COLLECTION_PATH.length).split("/")[0] ?? "") : "";
}

/**
 * Finds a collection by its name in addresses. It doesn't exist any more if its folder was deleted or its account is
 * encrypted.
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

/**
 * The visitor of a collection. If several accounts are signed in on the device, the one with the most rights counts.
 */
export function visitorOf(asking: Asking, { account: owner, id }: Collection): Visitor {
  const opened = accountToOpen(asking);
  // The account that is currently open may still be waiting for its code.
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

/** The accounts that have a right in a collection or have asked for one, open requests first */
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

/** Returns why a visitor may not see a collection; undefined if it may be opened. */
export function loadRefusalFor(
  { database, session }: Asking,
  collection: Collection,
  visitor: Visitor,
): LoadRefusal | undefined {
  // Accounts with a right of their own don't need the password.
  if (visitor.role === "admin") return undefined;
  if (!collection.published) return { success: "false", disabled: "true" };
  if (visitor.role) return undefined;
  if ((accessSetting(database, collection, "mode") ?? "public") !== "public") {
    return {
      success: "false",
      access_restricted: "true",
      request_read: allowsAccessRequests(database, collection, "read") ? "true" : "false",
      request_write: allowsAccessRequests(database, collection, "write") ? "true" : "false",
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

/** Whether visitors may ask for access. This is allowed unless it was switched off. */
export function allowsAccessRequests(database: Database, collection: Collection, role: "read" | "write"): boolean {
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
