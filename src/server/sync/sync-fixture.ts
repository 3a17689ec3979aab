/** For tests of pages: an open account with a sync engine, and the events with which its server reports changes. */
import { childrenInOrder, makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, type StackKind, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import type { SyncEvent } from "../../../shared/protocol/sync-event.ts";
import { installBookmarks } from "../../bookmarks/bookmarks-namespace.ts";
import { answers, startAccountTest } from "../requests/account-fixture.ts";
import { AppState } from "../state/app-state.ts";
import type { BookmarksState } from "../state/bookmarks-state.ts";
import type { SyncAnswer, SyncEngine } from "../state/sync-types.ts";
import { installSyncEngine } from "./engine.ts";

installBookmarks();

export const state = AppState.bookmarks as BookmarksState;

export function item(stack_id: number, parent_id: number, order_id: number, is_url: StackKind = LINK): StackRecord {
  return {
    stack_id,
    parent_id,
    order_id,
    is_url,
    nickname: `Item ${stack_id}`,
    value: "",
    ete_index: 0,
  } as StackRecord;
}

/**
 * Opens an account whose last event has the number 10. Folder 1 contains the links 11 to 14, and folder 2 contains
 * folder 3 with link 31.
 */
export function startSyncTest(): SyncEngine {
  startAccountTest();
  state.proc = { sync: {} } as BookmarksState["proc"];
  installSyncEngine();
  const links = [11, 12, 13, 14].map((id, index) => item(id, 1, index + 1));
  const folders = [item(1, 0, 1, FOLDER), item(2, 0, 2, FOLDER), item(3, 2, 1, FOLDER)];
  Object.assign(state, {
    layout: "user",
    key_check: "",
    sync: 10,
    stack: makeStackMap([...folders, ...links, item(31, 3, 1)]),
    settings: { config: {}, ui: {}, security: {} },
    remindersByStackId: {},
  });
  return state.proc.sync as SyncEngine;
}

/** Returns the ids of the items in a folder, in their order. */
export function idsIn(folder: number): number[] {
  return childrenInOrder(state.stack, folder).map((record) => record.stack_id);
}

/** Returns an event from another window. Its id is its number plus 100. */
export function event(seq: number, fields: { [Member in keyof SyncEvent]?: unknown }): SyncEvent {
  return { seq, sync_id: 100 + seq, event_action: "edit", table: "stack", ...fields } as SyncEvent;
}

export function moved(seq: number, stack_id: number, key: "parent_id" | "order_id", value: number): SyncEvent {
  return event(seq, { event_action: "move", stack_id, key, value });
}

export function edited(seq: number, stack_id: number, value: string, key = "nickname"): SyncEvent {
  return event(seq, { stack_id, key, value });
}

/** Sets the server's answer to the next request. */
export function answerNext(answer: SyncAnswer, status = 200): void {
  answers.push(() => Response.json({ success: "true", ...answer }, { status }));
}
