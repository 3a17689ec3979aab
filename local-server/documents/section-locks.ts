/**
 * The locks of documents that several people can edit. They are only kept in memory: after a restart, the server knows
 * of none, and pages claim theirs again.
 */
import { randomBytes } from "node:crypto";
import {
  type DocumentCollaboration,
  type DocumentLockExchange,
  type DocumentSaveLease,
  documentCodes,
  LOCK_LIFE,
  MAX_DOCUMENT_ENTRIES,
  type SectionLock,
} from "../../shared/protocol/index.ts";
import { Refusal } from "../call/index.ts";
import { patchRejected } from "./document-patch.ts";

/** The caller, according to the session */
export interface Writer {
  /** The first session of the caller's device, which identifies the device */
  device: number;
  account: number;
  name: string;
}

/** An open document in a page, with the user who has opened it */
interface OpenPage extends Writer {
  /** When its page was last heard from */
  lastContact: number;
  caret?: NonNullable<DocumentLockExchange["caret"]> & { revision: number };
}

interface Lock {
  client: string;
  token: string;
  version: number;
  /** The lock ends with the next save. */
  ends?: boolean;
}

/** One document: its open pages by their ids, and the locks and requests by section */
class Room {
  readonly pages = new Map<string, OpenPage>();
  readonly locks = new Map<string, Lock>();
  /** Requests for locks that others hold, by section */
  readonly requests = new Map<string, string>();
}

export class SectionLocks {
  readonly #rooms = new Map<number, Room>();
  #version = 0;

  /** Handles a page's request about its locks in a document with this revision. */
  exchange(
    document: number,
    writer: Writer,
    posted: DocumentLockExchange,
    revision: number,
    now: number,
  ): DocumentCollaboration {
    this.#forgetSilent(now);
    const room = this.#rooms.get(document) ?? new Room();
    this.#rooms.set(document, room);
    const { caret, client } = posted;
    requireOwn(room.pages.get(client), writer);
    room.pages.set(client, {
      ...writer,
      lastContact: now,
      ...(caret && { caret: { ...caret, revision: posted.revision ?? revision } }),
    });
    if (posted.action === "claim") this.#claim(room, client, posted.sections ?? []);
    else if (posted.action === "takeover") registerRequests(room, posted);
    else if (posted.action === "release") this.#release(room, posted);
    return { enabled: true, locks: describe(room, client), revision };
  }

  /** Refuses a save if the page doesn't hold the locks for all changes. */
  requireLocks(
    document: number,
    writer: Writer,
    lease: DocumentSaveLease | undefined,
    keys: readonly string[],
    now: number,
  ): void {
    if (!lease) {
      const error = "[[Others may write in this document, too. Please try again. =doc9k5]]";
      throw new Refusal({ error, code: documentCodes.lockRequired });
    }
    this.#forgetSilent(now);
    const room = this.#rooms.get(document);
    requireOwn(room?.pages.get(lease.client), writer);
    const isHeld = (key: string) => {
      const lock = room?.locks.get(key);
      if (lock?.client !== lease.client) return false;
      return lock.token === lease.proofs[key] || lock.token === lease.release?.[key];
    };
    if (!keys.every(isHeld)) throw patchRejected();
  }

  /** Releases the locks of a closed page that were only kept for its last save. */
  saved(document: number, client: string): void {
    const room = this.#rooms.get(document);
    for (const [key, lock] of room?.locks ?? []) {
      if (lock.client === client && lock.ends) this.#end(room!, key);
    }
  }

  /** Called when nobody else can edit the document any more. */
  forget(document: number): void {
    this.#rooms.delete(document);
  }

  /** Locks all sections or none. */
  #claim(room: Room, client: string, keys: readonly string[]): void {
    const isFree = (key: string) => (room.locks.get(key)?.client ?? client) === client;
    const isTooMuch = keys.length + room.locks.size > 2 * (MAX_DOCUMENT_ENTRIES + 1);
    if (isTooMuch || !keys.every(isFree)) return;
    for (const key of keys) {
      const lock = room.locks.get(key);
      if (lock) lock.ends = false;
      else this.#give(room, key, client);
    }
  }

  #give(room: Room, key: string, client: string): void {
    room.locks.set(key, { client, token: randomBytes(16).toString("hex"), version: ++this.#version });
    if (room.requests.get(key) === client) room.requests.delete(key);
  }

  #release(room: Room, { cancel, client, finish, proofs }: DocumentLockExchange): void {
    if (cancel && room.requests.get(cancel.section) === client) room.requests.delete(cancel.section);
    for (const [key, token] of Object.entries(proofs)) {
      const lock = room.locks.get(key);
      if (lock?.client !== client || lock.token !== token) continue;
      if (finish) lock.ends = true;
      else this.#end(room, key);
    }
  }

  /** Ends a lock. If somebody has asked for it, they get it immediately. */
  #end(room: Room, key: string): void {
    room.locks.delete(key);
    const next = room.requests.get(key);
    if (next !== undefined) this.#give(room, key, next);
  }

  /** Releases the locks of pages that haven't been heard from for too long. */
  #forgetSilent(now: number): void {
    for (const [document, room] of this.#rooms) {
      const silent = [...room.pages]
        .filter(([, { lastContact }]) => now - lastContact >= LOCK_LIFE)
        .map(([client]) => client);
      for (const client of silent) room.pages.delete(client);
      if (!room.pages.size) this.#rooms.delete(document);
      if (!silent.length) continue;
      for (const [key, client] of room.requests) if (!room.pages.has(client)) room.requests.delete(key);
      for (const [key, { client }] of room.locks) if (!room.pages.has(client)) this.#end(room, key);
    }
  }
}

/** Refuses the request if the page's id belongs to another account or device. */
function requireOwn(page: OpenPage | undefined, { account, device }: Writer): void {
  if (!page || (page.account === account && page.device === device)) return;
  const error = "[[This document is open elsewhere under the same name. =doc3w7]]";
  throw new Refusal({ error, code: documentCodes.access });
}

/**
 * Registers a request for a lock, provided that it is still the lock that the page has seen, and nobody else has asked
 * first.
 */
function registerRequests(room: Room, { client, sections = [], version }: DocumentLockExchange): void {
  for (const key of sections) {
    const lock = room.locks.get(key);
    if (lock && lock.client !== client && lock.version === version && !room.requests.has(key)) {
      room.requests.set(key, client);
    }
  }
}

/** The locks as one page may see them */
function describe({ locks, pages, requests }: Room, client: string): Record<string, SectionLock> {
  const entries = [...locks].map(([key, lock]): [string, SectionLock] => {
    const { caret, name } = pages.get(lock.client)!;
    const asking = requests.get(key);
    const described: SectionLock = {
      ...(lock.client === client && { token: lock.token }),
      name,
      version: lock.version,
      ...(asking !== undefined && { requestedBy: pages.get(asking)!.name }),
      ...(asking === client && { requested: true }),
      ...(caret?.section === key && { caret: { key: caret.key, offset: caret.offset, revision: caret.revision } }),
    };
    return [key, described];
  });
  return Object.fromEntries(entries);
}
