/**
 * Checks the caller's rights before anything else in a request is read. The protocol's tables say who may call a
 * procedure. Pages of accounts and of public collections call the same procedures. For visitors of a collection, the
 * call concerns its owner's account, and this file makes sure that it affects nothing outside the collection.
 */
import { type Answer, type Caller, documentCodes, type LoadRefusal } from "../../shared/protocol/index.ts";
import {
  accountById,
  accountHashOf,
  collectionNameOf,
  findCollection,
  isEndedElsewhere,
  loadRefusalFor,
  mayWrite,
  signedInAccounts,
  visitorOf,
  waitingAccounts,
} from "../access/index.ts";
import {
  type Call,
  closedCollection,
  type Entry,
  noSuchCollection,
  type ReferencedItems,
  Refusal,
} from "../call/index.ts";
import { requireItem } from "../items/index.ts";
import { Inside } from "../log/index.ts";

/** The caller has no right to this procedure. */
export class NoRight extends Refusal {
  /** The answer for a page that is trying to load */
  readonly obstacle: LoadRefusal;

  constructor(answer: Answer, obstacle: LoadRefusal) {
    super(answer);
    this.obstacle = { success: "false", ...obstacle };
  }
}

function mayNotChange(): Answer {
  return { error: "[[You don’t have permission to change this Collection. =pbnadm]]", code: "no_right" };
}

const OUT_OF_REACH = new Set(["no_right", "unknown_collection", "unknown_item"]);

/** Converts a refusal for a page with an open document, so that it stops saving, whatever the reason. */
export function documentRefusal(refusal: Refusal): Answer {
  const { answer } = refusal;
  if (!OUT_OF_REACH.has(answer.code ?? "")) return answer;
  const mayRead = refusal instanceof NoRight && answer.code === "no_right";
  return { ...answer, code: mayRead ? documentCodes.readOnly : documentCodes.access };
}

const SIGNED_OUT = { redirect_to_login: "true" } as const;

/** The answer for pages whose account isn't signed in */
export function signedOutAnswer({ database, path, session }: Pick<Call, "database" | "path" | "session">) {
  const isEnded = isEndedElsewhere(database, session, accountHashOf(path));
  return { ...SIGNED_OUT, ...(isEnded && ({ forget_keys: "true" } as const)) };
}

/**
 * Determines which account a call concerns; undefined if it concerns none. Throws a `NoRight` if the caller isn't one
 * of `by`.
 */
export function enter(by: readonly Caller[], call: Call): Entry | undefined {
  if (by.includes("anybody")) return undefined;
  if (by.includes("signedIn")) {
    if (signedInAccounts(call).length) return undefined;
    throw new NoRight(SIGNED_OUT, SIGNED_OUT);
  }
  const name = collectionNameOf(call.path);
  const isOfCollection = name ? by.some((caller) => caller !== "owner") : !by.includes("owner");
  return isOfCollection ? enterCollection(by, call, name) : enterAccount(call);
}

function enterAccount(call: Call): Entry {
  const { database, path } = call;
  const hash = accountHashOf(path);
  const account = signedInAccounts(call).find((candidate) => candidate.hash === hash);
  if (account) return { account, caller: account.id, log: { of: "account", id: account.id } };
  const signedOut = signedOutAnswer(call);
  const waiting = waitingAccounts(call).find((candidate) => candidate.hash === hash);
  if (waiting) throw new NoRight(signedOut, { confirm_email: "true", email: waiting.email });
  // This doesn't reveal that an account exists, because its hash consists of 30 random characters.
  const exists = database.one("SELECT 1 FROM account WHERE hash = ?", hash);
  const notFound = { not_found: "true" } as const;
  // Pages where it is open then delete its data from the device.
  throw new NoRight(exists || !hash ? signedOut : notFound, exists ? signedOut : notFound);
}

function enterCollection(by: readonly Caller[], call: Call, name: string): Entry {
  const { database } = call;
  const collection = findCollection(database, name);
  if (!collection) throw new NoRight(noSuchCollection().answer, { not_found: "true" });
  const visitor = visitorOf(call, collection);
  const { account } = visitor;
  const log = { of: "collection", id: collection.id } as const;
  const entry = { caller: account?.id ?? 0, log, visit: { collection, visitor } };
  if (by.includes("visitor")) {
    if (account) return { ...entry, account };
    throw new NoRight(SIGNED_OUT, SIGNED_OUT);
  }
  const obstacle = loadRefusalFor(call, collection, visitor);
  const may: Partial<Record<Caller, boolean>> = {
    reader: !obstacle,
    writer: !obstacle && mayWrite(visitor),
    administrator: visitor.role === "admin",
  };
  if (!by.some((caller) => may[caller])) {
    throw new NoRight(obstacle ? closedCollection().answer : mayNotChange(), obstacle ?? {});
  }
  return { ...entry, account: accountById(database, collection.account)! };
}

/** Makes sure that the given items exist and, on the page of a collection, that all of them are in the collection. */
export function requireItemRights(
  { database }: Call,
  { account, visit }: Entry,
  { folders, several, single }: ReferencedItems,
): void {
  if (!visit) {
    for (const id of single) requireItem({ database, account }, id);
    return;
  }
  const top = visit.collection.folder;
  // The published folder itself isn't one of them, because its name and position belong to its owner.
  const items = [...single, ...several];
  const inside = new Inside(database, [top]);
  const areInside = items.every((id) => id !== top && inside.has(id)) && folders.every((id) => inside.has(id));
  if (!areInside) throw new Refusal(mayNotChange());
}
