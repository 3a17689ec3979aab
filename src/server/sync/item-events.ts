/**
 * Applies events about items to the tree and the open lists. All positions go through `alterStackOrder`. After a
 * failure, an event may be applied again; then it also repairs the lists.
 */
import {
  assertMoveKeepsTree,
  clearQuickBarOrigin,
  FOLDER,
  type ItemMove,
  insertItem,
  type LocatedItem,
  locateStackItem,
  moveItems,
  removeItem,
  type StackEntry,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type SyncEvent } from "../../../shared/protocol/index.ts";
import { AppState } from "../state/index.ts";
import type { AccountSession } from "./account-session.ts";
import type { EventValues } from "./event-values.ts";

/** An event whose numbers have been parsed */
export type NumberedEvent = SyncEvent & {
  seq: number;
  sync_id: number;
  /** 0 if the event doesn't belong to an item */
  stack_id: number;
  parent_id: number;
};

export interface EventContext {
  /** Whether this page has caused the event */
  isOwn: boolean;
  /** The event has failed before, perhaps after changing the tree. */
  isRepeat: boolean;
}

const TYPED_FIELDS: ReadonlySet<unknown> = new Set(EDITABLE_FIELDS);

/** Whether an event moves an item within its folder or to another one */
export function isMove({ event_action, key, table }: SyncEvent): boolean {
  return table === "stack" && event_action === "move" && (key === "order_id" || key === "parent_id");
}

export function isRemoval({ event_action, table }: SyncEvent): boolean {
  return table === "stack" && event_action === "remove";
}

function keepsTree(item: StackRecord, folder: number): boolean {
  try {
    assertMoveKeepsTree(tree(), item, folder);
    return true;
  } catch {
    return false;
  }
}

function tree(): StackMap {
  return AppState.bookmarks.stack!;
}

export class ItemEvents {
  readonly #session: AccountSession;
  /** Items that the server has announced but not sent yet */
  readonly #announced = new Set<number>();
  /** The parents of announced folders */
  readonly #announcedFolders = new Map<number, number>();
  readonly #values: EventValues;

  constructor(session: AccountSession, values: EventValues) {
    this.#session = session;
    this.#values = values;
  }

  async apply(event: NumberedEvent, circumstances: EventContext): Promise<void> {
    const { event_action: action, stack, stack_id: id } = event;
    if (id <= 0) return;
    if (action === "add") {
      if (stack) await this.#add(event, stack, circumstances);
      else this.#announce(event);
    } else if (action === "remove") {
      await this.#remove(event, circumstances);
    } else if (action === "move" || action === "edit") {
      const found = locateStackItem(tree(), id, event.parent_id);
      if (!found && this.#announced.has(id)) this.#moveAnnounced(event);
      else if (!found) throw new Error(`Synced ${action === "edit" ? "edit" : "reorder"} item is unavailable.`);
      else if (action === "edit") await this.#edit(event, found.item, circumstances);
      else if (event.key === "order_id") await this.#reorder(event, found, circumstances);
      else if (event.key === "parent_id") await this.#moveInto(Number(event.value), found, circumstances);
    }
  }

  /**
   * Applies many consecutive moves at once, because renumbering and drawing would take too long for thousands of single
   * ones. Returns how many events were applied; `apply` handles the next one.
   */
  applyMoves(events: readonly NumberedEvent[]): number {
    let passed = 0;
    function* moves(): Generator<ItemMove> {
      for (const { key, parent_id, stack_id, value } of events) {
        const found = locateStackItem(tree(), stack_id, parent_id);
        const target = Number(value);
        if (!found) return;
        const { item, parentId } = found;
        if (key === "order_id") {
          if (!(target >= 1)) return;
          yield { item, parentId, place: target };
        } else if (target !== parentId) {
          if (!keepsTree(item, target)) return;
          yield { item, parentId: target, place: "end" };
        }
        passed++;
      }
    }
    const folders = moveItems(tree(), moves());
    if (folders.size) AppState.bookmarks.stackMenu?.alignLists?.(folders);
    return passed;
  }

  /** Applies many consecutive removals at once, and returns their number. */
  applyRemovals(events: readonly NumberedEvent[]): number {
    // For folders that have arrived only in part, `apply` knows what is below them.
    if (this.#announced.size) return 0;
    const folders = new Set<number>();
    const { settings, stackMenu } = AppState.bookmarks;
    for (const { parent_id, stack_id } of events) {
      const found = locateStackItem(tree(), stack_id, parent_id);
      if (found) {
        folders.add(found.parentId);
        if (stackMenu) stackMenu.deepRemoveStack(found.parentId, stack_id);
        else removeItem(tree(), found.item);
      }
      clearQuickBarOrigin(settings, stack_id);
    }
    stackMenu?.alignLists?.(folders);
    return events.length;
  }

  #announce({ data_type, parent_id, stack_id }: NumberedEvent): void {
    this.#announced.add(stack_id);
    if (data_type === "folder") this.#announcedFolders.set(stack_id, parent_id);
  }

  #moveAnnounced({ event_action, key, stack_id, value }: NumberedEvent): void {
    if (event_action !== "move" || key !== "parent_id" || !this.#announcedFolders.has(stack_id)) return;
    const destination = Number(value);
    assertMoveKeepsTree(tree(), { stack_id, is_url: FOLDER }, destination, this.#announcedFolders);
    this.#announcedFolders.set(stack_id, destination);
  }

  #forgetAnnounced(id: number): void {
    this.#announced.delete(id);
    this.#announcedFolders.delete(id);
  }

  async #add(event: NumberedEvent, stack: StackRecord, { isOwn }: EventContext): Promise<void> {
    const { key, parent_id, stack_id, value } = event;
    this.#forgetAnnounced(stack_id);
    let record = locateStackItem(tree(), stack_id, parent_id)?.item;
    if (!record) {
      record = Object.assign(stack, { stack_id, parent_id });
      const security = AppState.security!;
      security.normalizeIncomingStack(record);
      // Items that can't be decrypted stay in the tree as they are.
      await security.decryptStack(record);
      if (!this.#session.isOpen) return;
      insertItem(tree(), record, key === "order_id" ? Number(value) : undefined);
    }
    // The code that added the item shows it.
    if (isOwn) return;
    const panel = document.querySelector<HTMLElement>(`#menuStack > .menuList.parent_id_${record.parent_id}`);
    if (!panel) return;
    const row = panel.querySelector<HTMLElement>(`.menuItem.stack_id_${stack_id}`) ?? undefined;
    await AppState.bookmarks.stackMenu?.addItem(record, panel, row);
  }

  async #reorder({ value }: NumberedEvent, { item, parentId }: LocatedItem, { isRepeat }: EventContext) {
    const place = Number(value);
    if (item.order_id === place && !isRepeat) return;
    await AppState.bookmarks.alterStackOrder!({ ...item, parent_id: parentId }, item, place);
  }

  async #moveInto(destination: number, { item, parentId }: LocatedItem, { isRepeat }: EventContext) {
    assertMoveKeepsTree(tree(), item, destination, this.#announcedFolders);
    const stays = destination === parentId;
    if (stays && !isRepeat) return;
    const oldPlace = { ...item, parent_id: parentId };
    item.parent_id = destination;
    await AppState.bookmarks.alterStackOrder!(oldPlace, item, stays ? oldPlace.order_id : "end");
  }

  async #remove({ parent_id, stack_id: id }: NumberedEvent, { isOwn }: EventContext): Promise<void> {
    const found = locateStackItem(tree(), id, parent_id);
    const mayContainAnnounced = this.#announcedFolders.size > 0 && found?.item.is_url === FOLDER;
    if (mayContainAnnounced || this.#announcedFolders.has(id)) await this.#removeBelow(id);
    if (!this.#session.isOpen) return;
    if (found) await this.#removeItem(found, !isOwn);
    clearQuickBarOrigin(AppState.bookmarks.settings, id);
    this.#forgetAnnounced(id);
  }

  async #removeItem({ item, parentId }: LocatedItem, no_animation: boolean): Promise<void> {
    await AppState.bookmarks.alterStackOrder!({ ...item, parent_id: parentId }, null, null, { no_animation });
  }

  /** Empties a folder that has arrived only in part, because nothing connects its parts. */
  async #removeBelow(folderId: number, visited = new Set<number>()): Promise<void> {
    if (visited.has(folderId)) return;
    visited.add(folderId);
    for (const [id, parentId] of [...this.#announcedFolders]) {
      if (parentId === folderId) await this.#removeBelow(id, visited);
    }
    for (const { 0: item } of Object.values<StackEntry>(tree()[folderId] ?? {})) {
      if (item.is_url === FOLDER) await this.#removeBelow(item.stack_id, visited);
      if (!this.#session.isOpen) return;
      await this.#removeItem({ item, parentId: folderId }, true);
    }
    this.#forgetAnnounced(folderId);
  }

  async #edit(event: NumberedEvent, record: StackRecord, { isOwn }: EventContext): Promise<void> {
    const { key = "", stack_id, value } = event;
    const isDocumentText = record.is_url === TEXT_DOCUMENT && key === "value";
    const security = AppState.security!;
    // Decrypt the item first: with a plain text among its encrypted ones, it couldn't be decrypted any more.
    await security.decryptStack(record);
    // Documents encrypt their text themselves. Of the other fields, only texts are encrypted.
    const isOpen = isDocumentText || !TYPED_FIELDS.has(key);
    const open = isOpen ? value : await security.decryptValueForStack(value, record);
    if (!this.#session.isOpen) return;
    if (open === null && value !== null) {
      console.warn("Could not decrypt synced stack edit.", stack_id, key);
      return;
    }
    if (isOwn && TYPED_FIELDS.has(key) && !this.#values.holds(record, key)) return;
    // A change made in this page may come back with a ping before its own answer arrives.
    const isNews = !isOwn && record[key as keyof StackRecord] !== open;
    this.#values.write(record, key, open);

    if (isDocumentText) {
      window.dispatchEvent(new CustomEvent("dovenix-text-document-change", { detail: { stackId: stack_id } }));
    }
    const { stackMenu } = AppState.bookmarks;
    if (key === "nickname") stackMenu?.updateListTitle(record);
    else if (key === "value" || key === "icon") await stackMenu?.updateLists(record);
    if (isNews) stackMenu?.markChanged?.(record);
  }
}
