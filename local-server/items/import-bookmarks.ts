/** The procedure that imports the content of a bookmark file in batches */
import { FOLDER, LINK } from "../../shared/bookmarks/index.ts";
import type { BookmarkImportChunkResult, ImportPosition } from "../../shared/protocol/index.ts";
import { encryptionChanged, type Handlers, malformed } from "../call/index.ts";
import { type Change, write } from "../write/index.ts";
import { requireAddress } from "./items.ts";
import { findItem, insertItem, moveItems } from "./tree.ts";

/** An open folder, and the position for its next item */
interface OpenFolder {
  id: number;
  place: number;
}

/**
 * The folders that are open between two batches. Users may change items in the meantime: if the last item was moved,
 * the next one is added after it; if a folder was deleted, its remaining items are added to its parent.
 */
function openFolders({ account, database }: Change, { last_stack, orders, parents }: ImportPosition): OpenFolder[] {
  const open: OpenFolder[] = [{ id: 0, place: orders[0] ?? 1 }];
  for (const [index, id] of parents.entries()) {
    if (!index) continue;
    const above = open.at(-1)!;
    // Only folders of this account are accepted.
    const isFolder = findItem(database, account.id, id)?.is_url === FOLDER;
    open.push(isFolder && id !== above.id ? { id, place: orders[index] ?? 1 } : above);
  }
  for (const [index, folder] of open.entries()) {
    const last = findItem(database, account.id, parents[index + 1] ?? last_stack);
    if (last?.parent_id === folder.id) folder.place = last.order_id + 1;
  }
  return open;
}

export const importProcedures = {
  import_bookmarks({ chunk, ete_index = 0, is_ete: isSealed = false, last_stack, level, orders, parents }, call) {
    return write(call, (change) => {
      const { ete_index: generation, key_check } = change.account;
      if (isSealed !== Boolean(key_check) || ete_index !== generation) throw encryptionChanged();
      if (!chunk.length) throw malformed();
      const open = openFolders(change, { parents, orders, level, last_stack });
      const links: number[] = [];
      /**
       * New items that belong before existing ones. They are moved together, so that the others are renumbered only
       * once.
       */
      const between = new Map<OpenFolder, number[]>();
      /** The last item. If it's a folder, items one level deeper belong into it. */
      let last = findItem(change.database, change.account.id, last_stack);
      for (const { description = "", level, link = "", name, notes = "", tags = "", type } of chunk) {
        if (level > open.length && last?.is_url === FOLDER) open.push({ id: last.stack_id, place: 1 });
        open.length = Math.min(open.length, level);
        const folder = open.at(-1)!;
        const value = type === "link" ? link : "";
        if (type === "link") requireAddress(value);
        last = insertItem(change, folder.id, "end", {
          is_url: type === "link" ? LINK : FOLDER,
          ...{ nickname: name, value, description, tags, notes, icon: "", ete_index },
        });
        if (last.order_id > folder.place) between.set(folder, [...(between.get(folder) ?? []), last.stack_id]);
        folder.place++;
        if (type === "link") links.push(last.stack_id);
      }
      for (const [{ id, place }, items] of between) moveItems(change, items, id, place - items.length);
      // The titles come from the user, so titles of web pages must not replace them.
      change.database.run(
        "UPDATE stack SET titled = 1 WHERE nickname <> '' AND stack_id IN (SELECT value FROM json_each(?))",
        JSON.stringify(links),
      );
      const result: BookmarkImportChunkResult = {
        parents: open.map(({ id }) => id),
        orders: open.map(({ place }) => place),
        level: open.length,
        last_stack: last!.stack_id,
        accepted: chunk.length,
        bookmarks_imported: links.length,
        folders_imported: chunk.length - links.length,
        chunk_iteration: chunk.length,
        link_stack_ids: links,
      };
      return { result };
    });
  },
} satisfies Partial<Handlers>;
