/**
 * Changes that visitors make on the page of a public collection. They post what owners post to their own accounts; here it
 * is made sure that it concerns nothing outside of the collection, and the answer names the collection's own events.
 */
import type { Answer, ProcedureName, WriteAnswer } from "../shared/protocol/index.ts";
import type { Account } from "./accounts.ts";
import { type Call, jsonValue, RawAnswer, Refusal } from "./call.ts";
import { collectionEventsAfter, collectionEventsFrom, isInside } from "./collection-log.ts";
import { collectionNameOf, mayWrite, obstacleFor, requireCollection, visitorOf } from "./collections.ts";

type Post = Readonly<Record<string, string>>;
type Run = (post: Post, call: Call) => Promise<Answer | RawAnswer>;

interface Named {
  /** Ids of items. The published folder is none of them: its own name and place are its owner's. */
  items?: readonly (string | undefined)[];
  /** Ids of folders that take something in. */
  folders?: readonly (string | undefined)[];
}

/** What each procedure that visitors may post concerns. */
const NAMED: { readonly [Name in ProcedureName]?: (post: Post) => Named } = {
  new: ({ parent_id }) => ({ folders: [parent_id] }),
  new_with_folder: ({ parent_id }) => ({ folders: [parent_id] }),
  modify: ({ stack_id }) => ({ items: [stack_id] }),
  move: ({ parent_id, stack_id }) => ({ items: [stack_id], folders: [parent_id] }),
  remove: ({ stack_id }) => ({ items: stack_id?.split(",") }),
  save_order: ({ orders }) => ({ items: orders?.split(",").map((pair) => pair.split(":")[1]) }),
  stack_icon: ({ stack_id }) => ({ items: [stack_id] }),
  get_icon: ({ stack_id }) => ({ items: [stack_id] }),
  process_web: ({ buffer }) => ({ items: listedItems(buffer) }),
  apply_proxy_suggestion: ({ stack_id }) => ({ items: [stack_id] }),
  process_web_parsed: ({ stack_id }) => ({ items: [stack_id] }),
  prepare_proxy_icons: ({ stack_ids }) => ({ items: listedItems(stack_ids) }),
};

/** This is the visitor's own, wherever it is chosen. */
const VISITORS_OWN: ProcedureName = "javascriptPublicCollectionBookmarksEnabled";

function listedItems(text: string | undefined): string[] {
  const list = jsonValue(text);
  return Array.isArray(list) ? list.map((entry) => String(entry?.stack_id ?? entry)) : [];
}

/** Whether a procedure of accounts was posted to a collection, where it needs `runForVisitor`. */
export function isOfVisitor(name: ProcedureName, { path }: Call): boolean {
  return collectionNameOf(path) !== "" && (name === VISITORS_OWN || NAMED[name] !== undefined);
}

/** Runs a procedure of accounts in the account that it concerns, if the visitor has the right to it. */
export async function runForVisitor(
  name: ProcedureName,
  post: Post,
  call: Call,
  run: Run,
): Promise<Answer | RawAnswer> {
  const { database } = call;
  const collection = requireCollection(call);
  const visitor = visitorOf(call, collection);
  // The cursor belongs to the collection's log.
  const { sync: cursor, ...fields } = post;
  if (name === VISITORS_OWN) {
    if (!visitor.account) throw new Refusal({ redirect_to_login: "true" });
    return run(fields, { ...call, account: visitor.account });
  }

  const { folders = [], items = [] } = NAMED[name]!(post);
  const isBelow = (id: number) => id !== collection.folder && isInside(database, id, collection.folder);
  const isAllowed =
    mayWrite(visitor) &&
    !obstacleFor(call, collection, visitor) &&
    items.every((id) => isBelow(Number(id))) &&
    folders.every((id) => isInside(database, Number(id), collection.folder));
  if (!isAllowed) {
    throw new Refusal({ error: "[[You may not change this collection. =pbnadm]]", code: "no_right" });
  }
  const owner = database.one<Account>("SELECT * FROM account WHERE id = ?", collection.account);
  const answer = await run(fields, { ...call, account: owner });
  if (answer instanceof RawAnswer) return answer;
  const { sync_id, sync_ids = [], ...rest } = answer as WriteAnswer;
  const own = collectionEventsFrom(database, collection, sync_id === undefined ? sync_ids : [sync_id]);
  return {
    ...rest,
    ...(cursor && { updateSync: collectionEventsAfter(database, collection, Number(cursor) || 0) }),
    ...(own.length === 1 && { sync_id: own[0] }),
    ...(own.length > 1 && { sync_ids: own }),
  } as Answer;
}
