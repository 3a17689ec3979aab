/**
 * One window of an account for the tests of the sync engine: the page's own modules without its screen. A test loads it
 * into a page of its own, where it is `window.client`.
 */

import { childrenInOrder, locateStackItem } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, ROOT_ID, type StackEntry, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { doubleEncodeURIComponent } from "../../shared/language/double-encode.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";
import { installBookmarks } from "../../src/bookmarks/bookmarks-namespace.ts";
import { accountEndpoint, serverAddress } from "../../src/core/addresses/endpoint.ts";
import { callProcedure } from "../../src/server/requests/call.ts";
import { bumpRequestGeneration } from "../../src/server/requests/request-guard.ts";
import { arequest, installRequestRunner } from "../../src/server/requests/request-runner.ts";
import { installRequestServices } from "../../src/server/requests/request-services.ts";
import { AppState } from "../../src/server/state/app-state.ts";
import type { BookmarksState } from "../../src/server/state/bookmarks-state.ts";
import type { SyncAnswer, SyncEngine } from "../../src/server/state/sync-types.ts";
import { installSyncEngine, moveStackItem } from "../../src/server/sync/index.ts";
import { randomNumbers } from "./random.ts";

installBookmarks();

const state = AppState.bookmarks as BookmarksState;
const sync = () => state.proc.sync as SyncEngine;
const notices: string[] = [];

installRequestServices({
  absoluteUrlForPath: () => `${accountEndpoint}/${state.hash}`,
  lang: (marker) => marker,
  hard_message: (text) => notices.push(text),
  showHardMessage: (text) => notices.push(text),
  markErrorHandled: (error) => error,
  reportClientError: async () => true,
});

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function items(): StackRecord[] {
  return Object.values<Record<number, StackEntry>>(state.stack).flatMap((children) =>
    Object.values(children).map((entry) => entry[0]),
  );
}

type EditedField = "nickname" | "notes" | "value";

/** Texts that couldn't be saved. Whoever typed them tries again. */
const unsaved = new Map<StackRecord, Set<EditedField>>();

/** Edits a field as the details view does: at once in the record, then on the server. */
function edit(record: StackRecord, field: EditedField, value: string): Promise<void> {
  record[field] = value;
  return new Promise((resolve) => {
    const fail = () => {
      unsaved.set(record, new Set(unsaved.get(record)).add(field));
      resolve();
    };
    void arequest<SyncAnswer>({
      url: state.url(),
      sync: "user",
      failureCategory: "bookmark-save",
      post: {
        proc: "modify",
        sync: sync().get,
        stack_id: record.stack_id,
        name: field,
        value: doubleEncodeURIComponent(value),
      },
      async success(answer) {
        if (answer.success !== "true") return fail();
        await sync()
          .generalUpdate(answer)
          .catch(() => {});
        return resolve();
      },
      failure: fail,
      onDiscard: fail,
    });
  });
}

/** One random change. What the server refuses or another window has made impossible is no fault. */
async function change(random: (limit: number) => number, name: string): Promise<unknown> {
  const all = items();
  const record = all[random(all.length || 1)];
  const folders = [ROOT_ID, ...all.filter((item) => item.is_url === FOLDER).map((item) => item.stack_id)];
  const folder = folders[random(folders.length)]!;
  const place = random(childrenInOrder(state.stack, folder).length + 3);
  const kind = random(20);
  if (!record || kind < 6) {
    const text = random(3) ? `https://${name}.example/page` : `Folder ${name}`;
    const createFolderNames = random(10) ? [] : [`Outer ${name}`, `Inner ${name}`];
    return state.addBookmark(text, folder, { orderId: place, createFolderNames });
  }
  if (kind < 11) {
    if (record.is_url === LINK && !random(4)) return edit(record, "value", `https://edited.example/${name}`);
    return edit(record, random(4) ? "nickname" : "notes", `Edited ${name}`);
  }
  if (kind < 17) return moveStackItem({ stack_id: record.stack_id, parent_id: folder, order_id: place + 1 });
  // A full folder goes seldom, and from a small tree nothing: little would be left to disagree about.
  const isFull = childrenInOrder(state.stack, record.stack_id).length > 0;
  if ((isFull && random(6)) || all.length < 20) return sync().pingUpdate({ force: true });
  return sync().removeItems([record.stack_id]);
}

type TreeRow = Pick<
  StackRecord,
  "stack_id" | "parent_id" | "is_url" | "nickname" | "notes" | "value" | "web_data_id"
> & { folder: number; place: number };

const client = {
  state,
  notices,
  edit,
  move: moveStackItem,

  find(title: string): StackRecord {
    return items().find((record) => record.nickname === title)!;
  },

  /** Signs in to an account that is made for this and answers its hash. */
  register(): Promise<string> {
    return client.signIn(`${crypto.randomUUID()}@example.org`, true);
  },

  async signIn(email: string, isNew: boolean, pass = "a long password"): Promise<string> {
    const url = `${serverAddress}/accounts`;
    const answer = isNew
      ? await callProcedure("register", { name: email, email, pass }, { url })
      : await callProcedure("login", { email, pass }, { url });
    return "hash" in answer ? answer.hash : Promise.reject(new Error(JSON.stringify(answer)));
  },

  /** Enters the manager screen with an account, which the screen before has left. */
  async open(hash: string): Promise<void> {
    state.url = () => `${accountEndpoint}/${hash}`;
    bumpRequestGeneration();
    installRequestRunner();
    installSyncEngine();
    await client.takeOver((await callProcedure("load", {}, { url: state.url() })) as LoadAnswer);
    state.startNamespaces();
  },

  /** Makes a load answer the open account. */
  async takeOver(answer: LoadAnswer): Promise<void> {
    await AppState.security!.decryptStacks(answer.stack);
    Object.assign(state, answer);
  },

  leave(): void {
    state.setUnloading();
  },

  /** Makes random changes without waiting for their ends; resolves when the last one has ended. */
  async makeChanges(count: number, seed: number): Promise<void> {
    const random = randomNumbers(seed);
    const pending: Promise<unknown>[] = [];
    for (let index = 0; index < count; index++) {
      pending.push(change(random, `${seed}-${index}`).catch(() => {}));
      await pause(random(12));
      if (random(6) === 0) await Promise.all(pending);
    }
    await Promise.all(pending);
  },

  /** Saves again what couldn't be saved, and asks for the changes of others. */
  async catchUp(): Promise<void> {
    for (const [record, fields] of [...unsaved]) {
      unsaved.delete(record);
      if (!locateStackItem(state.stack, record.stack_id)) continue;
      for (const field of fields) await edit(record, field, record[field]);
    }
    await sync().recover();
    await sync().settled();
  },

  /** What the tree holds, folder by folder, to compare it with other windows. */
  tree(stack = state.stack): TreeRow[] {
    const rows = Object.keys(stack).flatMap((folder) =>
      Object.values<StackEntry>(stack[Number(folder)]!).map(({ 0: record }) => {
        const { is_url, nickname, notes, order_id: place, parent_id, stack_id, value, web_data_id } = record;
        return { folder: Number(folder), place, stack_id, parent_id, is_url, nickname, notes, value, web_data_id };
      }),
    );
    return rows.sort((one, other) => one.folder - other.folder || one.place - other.place);
  },

  async serverTree(): Promise<TreeRow[]> {
    return client.tree(((await callProcedure("load", {}, { url: state.url() })) as LoadAnswer).stack);
  },
};

export type Client = typeof client;

declare global {
  interface Window {
    client: Client;
  }
}

window.client = client;
