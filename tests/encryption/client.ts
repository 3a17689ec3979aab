/**
 * A window of an account for the tests of encryption: the page's own modules without lists. After a reload, it opens
 * the account automatically with the keys that its owner knows.
 */
import type { StackEntry, StackRecord } from "../../shared/bookmarks/index.ts";
import { EDITABLE_FIELDS, type EditableField } from "../../shared/protocol/index.ts";
import { installBookmarks, restoreUnsavedEdits, unsavedTypedItems } from "../../src/bookmarks/index.ts";
import { accountEndpoint, serverAddress } from "../../src/core/addresses/endpoint.ts";
import { installPagePlugins } from "../../src/core/page-plugins/index.ts";
import { q } from "../../src/core/q/index.ts";
import {
  changeEncryption,
  decryptFolder,
  decryptTree,
  encryptionHooks,
  encryptValue,
  etee,
  keyMatchingCheck,
  makeKey,
  startEncryption,
  Vault,
  wholeTreeDecrypted,
} from "../../src/encryption/index.ts";
import {
  bumpRequestGeneration,
  callProcedure,
  guardedFetch,
  installRequestRunner,
  installRequestServices,
} from "../../src/server/requests/index.ts";
import {
  AppState,
  announceAccountChange,
  type BookmarksState,
  isEncryptionProcessing,
  type LockedAccount,
  missingKeys,
  openSealed,
  readUnsavedTexts,
  type UnlockResult,
  unsavedCount,
  type WhichKey,
  waitForSaves,
} from "../../src/server/state/index.ts";
import { installSyncEngine } from "../../src/server/sync/index.ts";

declare global {
  interface Window {
    owner: Owner;
  }
}

/** What a window remembers after its page was reloaded */
interface Memory {
  hash: string;
  /** All keys that the account's owner has ever chosen */
  keys: string[];
}

installBookmarks();
installPagePlugins();
const state = AppState.bookmarks as BookmarksState;

installRequestServices({
  absoluteUrlForPath: () => `${accountEndpoint}/${state.hash}`,
  lang: (marker) => marker,
  hard_message: () => {},
  showHardMessage: () => {},
  markErrorHandled: (error) => error,
  reportClientError: async () => true,
});

function memory(): Memory | undefined {
  return JSON.parse(sessionStorage.getItem("memory") ?? "null") ?? undefined;
}

/** Enters a key that this device hasn't stored, if the account's owner knows it. */
async function enterKey({ key_check, key_check_old }: LockedAccount, which: WhichKey): Promise<UnlockResult> {
  for (const text of memory()?.keys ?? []) {
    const key = await keyMatchingCheck(text, (which === "current" ? key_check : key_check_old) ?? "", true);
    if (!key) continue;
    await Vault.set(which === "current" ? "key" : "key_old", key);
    return { unlocked: true };
  }
  return { unlocked: false };
}

function items(): StackRecord[] {
  return Object.values<Record<number, StackEntry>>(state.stack).flatMap((children) =>
    Object.values(children).map((entry) => entry[0]),
  );
}

async function readIcon({ ete_index = 0, icon, stack_id }: StackRecord): Promise<string> {
  if (!icon) return "";
  const response = await guardedFetch(state.url(), { body: { proc: "get_icon", stack_id } });
  if (response.headers.get("content-type")?.startsWith("image/")) return response.text();
  const { text = "" } = await response.json();
  return new TextDecoder().decode((await openSealed(text, ete_index)) as Uint8Array<ArrayBuffer>);
}

export const owner = {
  state,
  isOpen: false,

  async signIn(email: string, isNew: boolean, pass: string): Promise<string> {
    const url = `${serverAddress}/accounts`;
    const answer = isNew
      ? await callProcedure("register", { name: email, email, pass }, { url })
      : await callProcedure("login", { email, pass }, { url });
    return "hash" in answer ? answer.hash : Promise.reject(new Error(JSON.stringify(answer)));
  },

  /** Opens an account like the manager: loads its keys, its tree, unsaved changes, and a conversion in progress. */
  async open(hash: string, keys: string[] = []): Promise<void> {
    sessionStorage.setItem("memory", JSON.stringify({ hash, keys }));
    Object.assign(state, { hash, url: () => `${accountEndpoint}/${hash}` });
    bumpRequestGeneration();
    installRequestRunner();
    installSyncEngine();
    startEncryption(new AbortController().signal);
    // Replaces the dialog.
    encryptionHooks.askForKey = enterKey;
    const answer = await callProcedure("load", {}, { url: state.url() });
    if (!("stack" in answer)) throw new Error("The server has refused to open the account.");
    for (const which of await missingKeys(answer)) await enterKey(answer, which);
    Object.assign(state, answer);
    decryptTree(state.stack)();
    await wholeTreeDecrypted();
    state.startNamespaces();
    owner.isOpen = true;
    if (isEncryptionProcessing(answer)) await announceAccountChange("encryption", { step: "converting" }, false);
    await restoreUnsavedEdits();
    for (const { options, parentId, text } of await unsavedTypedItems()) {
      state.addBookmark(text, parentId, { ...options, untilSaved: true }).catch(() => {});
    }
  },

  /** Changes the key, or removes it if the text is "". Resolves with the reason for a refusal, or "". */
  async switchTo(text: string, password: string): Promise<string> {
    // The settings don't open before the account has loaded.
    if (!AppState.bookmarks.stack) return "The account is still loading.";
    const { hash, keys } = memory()!;
    sessionStorage.setItem("memory", JSON.stringify({ hash, keys: [...keys, text] }));
    const newKey = text ? await makeKey(text, true) : undefined;
    try {
      await changeEncryption({ request_id: crypto.randomUUID(), password, newKey, remember: true });
      return "";
    } catch (error) {
      return String(error);
    }
  },

  /** Adds a key that was chosen in another window. */
  learn(key: string): void {
    const { hash, keys } = memory()!;
    sessionStorage.setItem("memory", JSON.stringify({ hash, keys: [...keys, key] }));
  },

  /** Adds a link with its own icon. */
  async addWithIcon(address: string, parentId: number, color: string): Promise<void> {
    const square = `<rect width="8" height="8" fill="${color}"/>`;
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8">${square}</svg>`;
    await state.addBookmark(address, parentId, { icon: `data:image/svg+xml;base64,${btoa(picture)}` });
  },

  /** Adds a typed text if an account is open. It is stored on the device until the server has saved it. */
  type(text: string): boolean {
    // While its page is being reloaded, the manager adds nothing: the field shows the text again afterwards.
    if (!owner.isOpen || state.unloading) return false;
    state.addBookmark(text, 0, { untilSaved: true }).catch(() => {});
    return true;
  },

  /** Edits an item as its details view does. Resolves with whether the text is safe, on the server or on the device. */
  async edit(stackId: number, name: EditableField, value: string): Promise<boolean> {
    const record = items().find((each) => each.stack_id === stackId)!;
    // Lists show items only after they have been decrypted.
    await decryptFolder(record.parent_id);
    const field = Object.assign(document.createElement("textarea"), { name, value: record[name] ?? "" });
    q(field).attr("stack_id", stackId).attr("parent_id", record.parent_id).stackUpdate();
    field.value = value;
    field.dispatchEvent(new InputEvent("input"));
    await field._stackUpdateFlush!()?.catch(() => {});
    await waitForSaves();
    // During a conversion, the text is only now being stored on the device.
    for (let tries = 0; tries < 20 && unsavedCount(); tries++) await new Promise((resolve) => setTimeout(resolve, 10));
    return unsavedCount() === 0;
  },

  /** Cancels a conversion if this is offered. */
  cancel(): void {
    document.querySelector<HTMLElement>("#endtoEndProcess .cancelConversion:not([hidden])")?.click();
  },

  /**
   * Clicks the button that the conversion offers, either to try again or to close its summary. Returns whether a
   * conversion is still shown.
   */
  press(): boolean {
    document.querySelector<HTMLElement>("#endtoEndProcess :is(.retryConversion, .openBookmarks)")?.click();
    return document.querySelector("#endtoEndProcess") !== null;
  },

  areAllSealed: () => items().every(({ ete_index }) => ete_index),

  /**
   * Returns how long it takes to encrypt everything in a conversion and to decrypt it again, without anything else, in
   * milliseconds.
   */
  async timeCipher(): Promise<number> {
    const { key } = await makeKey("any", false);
    const texts = items().flatMap((record) => EDITABLE_FIELDS.flatMap((name) => record[name] || []));
    const begin = performance.now();
    for (let next = 0; next < texts.length; next += 64) {
      const group = texts.slice(next, next + 64);
      await Promise.all(group.map(async (text) => etee.get(await encryptValue(key, text), key)));
    }
    return performance.now() - begin;
  },

  /**
   * Returns the same after everything was saved and changes by others were applied. Resolves with undefined while a
   * window is still sending texts that were kept on this device.
   */
  async readSaved() {
    await waitForSaves();
    if ((await readUnsavedTexts("edit")).length) return undefined;
    await state.proc.sync.recover!();
    await state.proc.sync.settled!();
    return owner.read();
  },

  /** Returns the texts and icons of the items as the user sees them. */
  async read() {
    const records = items().sort((one, other) => one.stack_id - other.stack_id);
    return Promise.all(
      records.map(async (record) => {
        const { description, nickname, notes, parent_id, stack_id, tags, value } = record;
        return { stack_id, parent_id, nickname, value, description, notes, tags, icon: await readIcon(record) };
      }),
    );
  },
};

export type Owner = typeof owner;

window.owner = owner;
const earlier = memory();
// Reload like a user who is told that the account could not be loaded.
if (earlier) owner.open(earlier.hash, earlier.keys).catch(() => setTimeout(() => location.reload(), 500));
