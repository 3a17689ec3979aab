/**
 * A window of an account for the tests of the sync engine: the page's own modules without its screen. Tests load it
 * into a separate page, where it is `window.client`.
 */
import { childrenInOrder } from "../../shared/bookmarks/placement.ts";
import { FOLDER, LINK, ROOT_ID, type StackEntry, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import type { LoadAnswer, SyncEvent } from "../../shared/protocol/index.ts";
import { AddRefused, unsavedTypedItems } from "../../src/bookmarks/adding/index.ts";
import { installBookmarks } from "../../src/bookmarks/bookmarks-namespace.ts";
import { accountEndpoint, serverAddress } from "../../src/core/addresses/endpoint.ts";
import { q } from "../../src/core/q/index.ts";
import { sortFolder } from "../../src/lists/menus/sort-folder.ts";
import { callProcedure } from "../../src/server/requests/call.ts";
import { bumpRequestGeneration } from "../../src/server/requests/request-guard.ts";
import { installRequestRunner } from "../../src/server/requests/request-runner.ts";
import { installRequestServices } from "../../src/server/requests/request-services.ts";
import type { AddBookmarkOptions } from "../../src/server/state/add-bookmark-types.ts";
import { AppState } from "../../src/server/state/app-state.ts";
import type { BookmarksState } from "../../src/server/state/bookmarks-state.ts";
import type { SyncEngine } from "../../src/server/state/sync-types.ts";
import { startSaves } from "../../src/server/state/unsaved.ts";
import { installSyncEngine, moveStackItem, moveStackItems } from "../../src/server/sync/index.ts";
import { randomNumbers } from "./random.ts";

declare global {
  interface Window {
    client: Client;
    /**
     * Tells the test what has to outlive this page: the events that the server has confirmed, and the items that the
     * page has accepted.
     */
    note?(what: "confirmed" | "taken", value: number | string): void;
  }
}

installBookmarks();
// Sorting looks for open lists.
document.body.append(Object.assign(document.createElement("div"), { id: "menuStack", panels: [] }));

const { fetch } = window;
window.fetch = async (...request) => {
  const response = await fetch(...request);
  if (window.note) {
    const { sync_id = [], sync_ids = [] } = await response
      .clone()
      .json()
      .catch(() => ({}));
    for (const id of [sync_id, sync_ids].flat()) window.note("confirmed", Number(id));
  }
  return response;
};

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

/**
 * The start of the keys for texts that were returned to the user. Stored, because a message from a page that is being
 * closed might not arrive.
 */
const GIVEN_BACK = "given back: ";

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function items(): StackRecord[] {
  return Object.values<Record<number, StackEntry>>(state.stack).flatMap((children) =>
    Object.values(children).map((entry) => entry[0]),
  );
}

/** Fields whose text the server has refused, with their items. The user tries again. */
const refused = new Map<HTMLInputElement, StackRecord>();

/** Edits a field like the details view: immediately in the record, then on the server. */
async function edit(record: StackRecord, name: "nickname" | "notes" | "value", value: string): Promise<void> {
  const field = Object.assign(document.createElement("input"), { name, value: record[name] ?? "" });
  q(field).attr("stack_id", record.stack_id).attr("parent_id", record.parent_id).stackUpdate();
  field.value = value;
  field.dispatchEvent(new InputEvent("input"));
  await flush(field, record);
}

/** Adds a text that the user has entered. */
async function add(text: string, folder: number | string, options: AddBookmarkOptions): Promise<void> {
  window.note?.("taken", text);
  try {
    await state.addBookmark(text, folder, { ...options, untilSaved: true });
  } catch (error) {
    if (error instanceof AddRefused) localStorage.setItem(`${GIVEN_BACK}${text}`, "");
  }
}

async function flush(field: HTMLInputElement, record: StackRecord): Promise<void> {
  refused.delete(field);
  await field._stackUpdateFlush!()?.catch(() => refused.set(field, record));
}

/** Makes a random change. It isn't an error if the server refuses it or another window has made it impossible. */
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
    return add(text, folder, { orderId: place, createFolderNames });
  }
  if (kind < 11) {
    if (record.is_url === LINK && !random(4)) return edit(record, "value", `https://edited.example/${name}`);
    return edit(record, random(4) ? "nickname" : "notes", `Edited ${name}`);
  }
  if (kind < 15) return moveStackItem({ stack_id: record.stack_id, parent_id: folder, order_id: place + 1 });
  if (kind < 17) {
    const ids = Array.from({ length: 2 + random(5) }, () => all[random(all.length)]!.stack_id);
    return moveStackItems([...new Set([record.stack_id, ...ids])], { parent_id: folder, order_id: place + 1 });
  }
  if (kind === 17) return sortFolder(folder, "title", random(2) === 0, () => {});
  // Folders with items are rarely removed, and nothing is removed from a small tree, because otherwise too little would
  // be left to compare.
  const isFull = childrenInOrder(state.stack, record.stack_id).length > 0;
  if ((isFull && random(6)) || all.length < 20) return sync().pingUpdate({ force: true });
  return sync().removeItems([record.stack_id]);
}

type TreeRow = Pick<
  StackRecord,
  "stack_id" | "parent_id" | "is_url" | "nickname" | "notes" | "value" | "web_data_id"
> & { folder: number; place: number };

export const client = {
  state,
  notices,
  edit,
  move: moveStackItem,

  find(title: string): StackRecord {
    return items().find((record) => record.nickname === title)!;
  },

  /** Registers a new account, skips its onboarding, and returns its hash. */
  async register(): Promise<string> {
    const hash = await client.signIn(`${crypto.randomUUID()}@example.org`, true);
    const url = `${accountEndpoint}/${hash}`;
    for (const proc of ["onboarded", "starting_choices_dismiss"] as const)
      await callProcedure(proc, { value: 1 }, { url });
    await callProcedure(
      "theme_first_run_complete",
      { theme_system_enabled: 1, theme_id: "", status: "skipped" },
      { url },
    );
    return hash;
  },

  async signIn(email: string, isNew: boolean, pass = "a long password"): Promise<string> {
    const url = `${serverAddress}/accounts`;
    const answer = isNew
      ? await callProcedure("register", { name: email, email, pass }, { url })
      : await callProcedure("login", { email, pass }, { url });
    return "hash" in answer ? answer.hash : Promise.reject(new Error(JSON.stringify(answer)));
  },

  /** Opens an account like the manager screen. The previous one has to be closed. */
  async open(hash: string): Promise<void> {
    state.url = () => `${accountEndpoint}/${hash}`;
    bumpRequestGeneration();
    installRequestRunner();
    installSyncEngine();
    const answer = await callProcedure("load", {}, { url: state.url() });
    if (!("stack" in answer)) throw new Error("The server has refused to open the account.");
    await client.takeOver(answer);
    state.loaded = true;
    state.startNamespaces();
    for (const { options, parentId, text } of await unsavedTypedItems()) void add(text, parentId, options);
  },

  /** Makes the answer to "load" the open account. */
  async takeOver(answer: LoadAnswer): Promise<void> {
    await AppState.security!.decryptStacks(answer.stack);
    Object.assign(state, answer);
  },

  leave(): void {
    state.setUnloading();
  },

  /** Makes random changes without waiting for each one. Resolves when all of them have ended. */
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

  /** Saves unsaved changes again, and requests the changes of others. */
  async catchUp(): Promise<void> {
    await startSaves();
    for (const [field, record] of [...refused]) {
      // Otherwise the field has been changed elsewhere in the meantime.
      if (record[field.name as "notes"] === field.value) await flush(field, record);
    }
    await sync().recover();
    await sync().settled();
  },

  /** Returns the contents of the tree, folder by folder, for comparing it with other windows. */
  tree(stack = state.stack): TreeRow[] {
    const rows = Object.keys(stack).flatMap((folder) =>
      Object.values<StackEntry>(stack[Number(folder)]!).map(({ 0: record }) => {
        const { is_url, nickname, notes, order_id: place, parent_id, stack_id, value, web_data_id } = record;
        return { folder: Number(folder), place, stack_id, parent_id, is_url, nickname, notes, value, web_data_id };
      }),
    );
    return rows.sort((one, other) => one.folder - other.folder || one.place - other.place);
  },

  /** The texts that this device's windows have returned to their fields, to be sent again */
  givenBack(): string[] {
    return Object.keys(localStorage).flatMap((key) =>
      key.startsWith(GIVEN_BACK) ? [key.slice(GIVEN_BACK.length)] : [],
    );
  },

  /** Returns all events in the history of the account. */
  async events(): Promise<SyncEvent[]> {
    const { updateSync = [] } = await callProcedure("sync", { sync: 0, ping: true }, { url: state.url() });
    return updateSync;
  },

  async serverTree(): Promise<TreeRow[]> {
    return client.tree(((await callProcedure("load", {}, { url: state.url() })) as LoadAnswer).stack);
  },
};

export type Client = typeof client;

window.client = client;
