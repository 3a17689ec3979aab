/** Public collections: what is stored of one, who asks for it, and what stands before somebody who may not see it. */
import {
  type AccountSettings,
  COLLECTION_PATH,
  type CollectionRole,
  type LoadRefusal,
} from "../shared/protocol/index.ts";
import { type Account, accountToOpen, signedInAccounts } from "./accounts.ts";
import { type Call, Refusal } from "./call.ts";
import type { Database } from "./database.ts";
import { emptyGroups } from "./settings.ts";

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

/** The name of the collection that an address of the server leads to, or "". */
export function collectionNameOf(path: string): string {
  return path.startsWith(COLLECTION_PATH) ? (path.slice(COLLECTION_PATH.length).split("/")[0] ?? "") : "";
}

/** A collection by its name in addresses. One whose folder is gone is gone with it. */
export function findCollection(database: Database, name: string): Collection | undefined {
  return database.one<Collection>(
    `SELECT * FROM collection
     WHERE path = ? AND (folder = 0 OR folder IN (SELECT stack_id FROM stack WHERE stack.account = collection.account))`,
    name.toLowerCase(),
  );
}

/** The collection whose address was posted to. Refuses the request when there is none. */
export function requireCollection({ database, path }: Pick<Call, "database" | "path">): Collection {
  const collection = findCollection(database, collectionNameOf(path));
  if (!collection) {
    throw new Refusal({ error: "[[This collection no longer exists. =pbgone]]", code: "unknown_collection" });
  }
  return collection;
}

/** Who asks. Several accounts may be signed in on a device: the one with the most rights here counts. */
export function visitorOf(call: Call, { account: owner, id }: Collection): Visitor {
  const opened = accountToOpen(call);
  let visitor: Visitor = { role: "", account: opened };
  for (const account of signedInAccounts(call)) {
    const role = account.id === owner ? "admin" : grantedRole(call.database, id, account.id);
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

export function mayWrite({ role }: Visitor): boolean {
  return role === "write" || role === "admin";
}

/** What keeps a visitor from seeing a collection; nothing when it may open. */
export function obstacleFor(call: Call, collection: Collection, visitor: Visitor): LoadRefusal | undefined {
  const { database, session } = call;
  // Whoever has a right of their own needs no password.
  if (visitor.role === "admin") return undefined;
  if (!collection.published) return { success: "false", disabled: "true" };
  if (visitor.role) return undefined;
  if (isRestricted(readCollectionSettings(database, collection))) {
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

function isRestricted({ access }: CollectionSettings): boolean {
  return (access["mode"] ?? "public") !== "public";
}

/** Whether visitors may ask for a right. They may, unless it was switched off. */
export function takesRequests(database: Database, collection: Collection, role: "read" | "write"): boolean {
  const { access } = readCollectionSettings(database, collection);
  return Number(access[role === "read" ? "requestRead" : "requestWrite"] ?? 1) === 1;
}

export type CollectionSettings = AccountSettings & { access: Record<string, unknown> };

/** A collection's settings, in the groups that an account's have, and "access". */
export function readCollectionSettings(database: Database, { id, kiosk_password }: Collection): CollectionSettings {
  const settings: CollectionSettings = { ...emptyGroups(), access: {}, _modified: {} };
  const rows = database.all<{ category: Exclude<keyof CollectionSettings, "_modified">; name: string; value: string }>(
    "SELECT category, name, value FROM collection_setting WHERE collection = ?",
    id,
  );
  for (const { category, name, value } of rows) settings[category][name] = JSON.parse(value);
  if (kiosk_password) settings.kiosk["passwordSet"] = "true";
  return settings;
}
