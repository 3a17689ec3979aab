/** Whether several people can edit a document, and the requests of their pages about locks */
import {
  type DocumentCollaboration,
  type DocumentLockExchange,
  type DocumentSaveLease,
  documentCodes,
  LOCK_ACTIONS,
  type LockProofs,
  TITLE_LOCK,
} from "../../shared/protocol/index.ts";
import { accountById, mayWrite, NO_ADDRESS } from "../access/index.ts";
import { type AccountCall, malformed, Refusal } from "../call/index.ts";
import { Inside } from "../log/index.ts";
import { type Fields, fieldsOf, isId } from "./document-patch.ts";
import type { SectionLocks, Writer } from "./section-locks.ts";
import { requireDocument } from "./stored-document.ts";

/**
 * Whether others can edit a document as well as the caller. In a collection, every visitor who may write shares it with
 * at least the owner.
 */
export function isShared({ account, database, visit }: AccountCall, id: number): boolean {
  if (visit) return mayWrite(visit.visitor);
  // Encrypted documents can't be shared.
  if (account.key_check || account.converting) return false;
  const folders = database.all<{ folder: number }>(
    `SELECT folder FROM collection WHERE account = ?1 AND path NOT LIKE ? || '%' AND EXISTS (
       SELECT 1 FROM collection_access WHERE collection = collection.id AND account <> ?1 AND status = 'approved'
         AND (role = 'admin' OR role = 'write' AND published)
     )`,
    account.id,
    NO_ADDRESS,
  );
  return folders.some(({ folder }) => new Inside(database, [folder]).has(id));
}

/** The caller, according to the session and not to the page */
export function writerOf({ account, caller, database, session }: AccountCall): Writer {
  const { first } = database.one<{ first: number }>("SELECT first FROM device WHERE id = ?", session.device)!;
  const { name } = caller === account.id ? account : accountById(database, caller)!;
  return { device: first, account: caller, name };
}

function isKey(value: unknown): value is string {
  return value === TITLE_LOCK || isId(value);
}

function readProofs(value: unknown): LockProofs {
  const proofs = Object.entries(fieldsOf(value));
  if (!proofs.every(([key, token]) => isKey(key) && typeof token === "string")) throw malformed();
  return Object.fromEntries(proofs) as LockProofs;
}

function readCaret(value: unknown): DocumentLockExchange["caret"] {
  const { key, offset, section } = fieldsOf(value);
  const isPlace = typeof key === "string" && key.length <= 300 && Number.isSafeInteger(offset) && isKey(section);
  return isPlace ? { key, offset: offset as number, section } : undefined;
}

/** Parses the locks sent with a save. */
export function readLease(value: unknown): DocumentSaveLease | undefined {
  if (value === undefined) return undefined;
  const { client, proofs, release } = fieldsOf(value);
  if (!isId(client)) throw malformed();
  return { client, proofs: readProofs(proofs), release: readProofs(release) };
}

function readExchange(value: unknown): DocumentLockExchange {
  const posted: Fields = fieldsOf(value);
  const { client, finish, revision, sections = [], version } = posted;
  const action = LOCK_ACTIONS.find((name) => name === posted["action"]);
  if (!action || !isId(client) || !Array.isArray(sections) || !sections.every(isKey)) throw malformed();
  const caret = readCaret(posted["caret"]);
  const cancel = fieldsOf(posted["cancel"])["section"];
  return {
    client,
    action,
    proofs: readProofs(posted["proofs"]),
    sections,
    finish: finish === true,
    ...(caret && { caret }),
    ...(Number.isSafeInteger(revision) && { revision: revision as number }),
    ...(Number.isSafeInteger(version) && { version: version as number }),
    ...(isKey(cancel) && { cancel: { section: cancel, version: 0 } }),
  };
}

/** Handles a page's request about locks. Readers have none. */
export function exchangeLocks(
  locks: SectionLocks,
  call: AccountCall,
  id: number,
  posted: unknown,
): DocumentCollaboration {
  const { document } = requireDocument(call, id);
  if (call.visit && !mayWrite(call.visit.visitor)) {
    const error = "[[You can only read this document. =doc7r4]]";
    throw new Refusal({ error, code: documentCodes.readOnly });
  }
  const exchange = readExchange(posted);
  const { revision } = document;
  if (isShared(call, id)) return locks.exchange(id, writerOf(call), exchange, revision, call.now);
  locks.forget(id);
  return { enabled: false, locks: {}, revision };
}
