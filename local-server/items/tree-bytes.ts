/** Reads a whole tree for loading an account or a public collection: tens of thousands of items, in portions */
import { FOLDER, QUICK_BAR_ID, ROOT_ID } from "../../shared/bookmarks/index.ts";
import type { View } from "../database/index.ts";

/** In items. SQLite needs about five milliseconds for this many. */
const BATCH = 1000;
/** How many folders are searched for one portion */
const FOLDERS = 500;

/** The folders that may contain something, by ascending id. With `top`, only that one and those below it. */
function foldersOf(view: View, account: number, top: number | undefined): number[] {
  if (top === undefined || top === ROOT_ID) {
    const folders = view.all<{ id: number }>(
      "SELECT DISTINCT parent_id AS id FROM stack WHERE account = ? ORDER BY id",
      account,
    );
    // The root contains every folder except the quick bar.
    return folders.map(({ id }) => id).filter((id) => top === undefined || id !== QUICK_BAR_ID);
  }
  return view
    .all<{ id: number }>(
      // The cross join iterates over the folders; a normal join would scan the whole account for each of them.
      `WITH RECURSIVE folder (id) AS (
         VALUES (?2) UNION ALL
         SELECT stack_id FROM folder CROSS JOIN stack ON account = ?1 AND parent_id = id AND is_url = ${FOLDER}
       )
       SELECT id FROM folder ORDER BY id`,
      account,
      top,
    )
    .map(({ id }) => id);
}

/**
 * The tree, a `StackMap`, as the bytes of its JSON, in one piece per portion. SQLite creates the JSON, and it is never
 * converted to a string here, which is several times faster than reading rows. With `top`, only includes that folder
 * and everything below it.
 */
export function* treeBytes(view: View, account: number, top?: number): Generator<void, Uint8Array[]> {
  const folders = foldersOf(view, account, top);
  const pieces: Uint8Array[] = [];
  let open: number | undefined;
  /** The position after which the first folder continues */
  let place = 0;
  for (let next = 0; next < folders.length; ) {
    const slice = folders.slice(next, next + FOLDERS);
    const rows = view.all<{ folder: number; count: number; last: number; text: ArrayBuffer }>(
      `SELECT folder, count(*) AS count, max(order_id) AS last, CAST(group_concat(item) AS BLOB) AS text
       FROM (
         SELECT parent_id AS folder, order_id, '"' || stack_id || '":[' || record || ']' AS item
         FROM json_each(?2) AS wanted
         CROSS JOIN stack ON account = ?1 AND parent_id = wanted.value AND (parent_id <> ?3 OR order_id > ?4)
         LIMIT ${BATCH}
       )
       GROUP BY folder ORDER BY folder`,
      account,
      JSON.stringify(slice),
      slice[0]!,
      place,
    );
    const parts = rows.flatMap(({ folder, text }) => {
      const start = folder === open ? "," : `${open === undefined ? "{" : "},"}"${folder}":{`;
      open = folder;
      return [Buffer.from(start), Buffer.from(text)];
    });
    pieces.push(Buffer.concat(parts));
    const isCut = rows.reduce((sum, { count }) => sum + count, 0) === BATCH;
    const last = rows.at(-1);
    // The last folder may contain more items.
    next += isCut ? slice.indexOf(last!.folder) : slice.length;
    place = isCut ? last!.last : 0;
    yield;
  }
  return [...pieces, Buffer.from(open === undefined ? "{}" : "}}")];
}
