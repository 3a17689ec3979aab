/** Stored documents: rows, each with the revision of its last change */
import { createHmac } from "node:crypto";
import { maxChunkBytes, type StackRecord, TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import {
  DOCUMENT_ROWS,
  documentCodes,
  type LoadedDocument,
  MAX_DOCUMENT_ENTRIES,
  type SealedDocumentPatch,
  type StoredDocumentRow,
} from "../../shared/protocol/index.ts";
import { type AccountCall, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";
import { editItem, requireItem } from "../items/index.ts";
import type { Change } from "../write/index.ts";
import { documentTooLarge, isSection, patchRejected, sealedLength } from "./document-patch.ts";
import { SectionOrder, type StoredSection } from "./section-order.ts";

export interface StoredDocument {
  revision: number;
  title_revision: number;
  structure_revision: number;
  /** A `StoredSection` array as JSON */
  sections: string;
  body: string | null;
  secret: string;
}

export function findDocument(database: Database, id: number): StoredDocument | undefined {
  return database.one<StoredDocument>("SELECT * FROM document WHERE stack_id = ?", id);
}

/** A document of the account with its item. Refuses the request if it is anything else. */
export function requireDocument(
  call: Pick<AccountCall, "database" | "account">,
  id: number,
): { item: StackRecord; document: StoredDocument } {
  const item = requireItem(call, id);
  const document = item.is_url === TEXT_DOCUMENT && findDocument(call.database, id);
  if (!document) throw new Refusal({ error: "[[This item isn’t a text document. =doc2n6]]", code: "no_document" });
  return { item, document };
}

export function documentConflict(): Refusal {
  const error = "[[Somebody else has changed this document in the meantime. =doc6c9]]";
  return new Refusal({ error, code: documentCodes.conflict });
}

function sectionsOf({ sections }: StoredDocument): StoredSection[] {
  return JSON.parse(sections) as StoredSection[];
}

/** Everything that has changed in a document since a revision */
export function documentSince(
  call: Pick<AccountCall, "database" | "account">,
  id: number,
  since: number,
): LoadedDocument {
  const { document, item } = requireDocument(call, id);
  const { body, revision, structure_revision } = document;
  const common = { stack_id: id, revision, ete_index: item.ete_index ?? 0 };
  if (body !== null) return { ...common, format: 1, title: item.nickname, body, text_content_id: id };
  const rows = call.database.all<StoredDocumentRow>(
    "SELECT id, section AS sectionId, revision, body FROM document_row WHERE stack_id = ? AND revision > ?",
    id,
    since,
  );
  const isOrderNew = !since || structure_revision > since;
  return {
    ...common,
    format: DOCUMENT_ROWS,
    nickname: item.nickname,
    rows,
    ...(isOrderNew && { order: sectionsOf(document).flatMap(([, ...own]) => own) }),
    structure_revision,
    value: item.value,
  };
}

/**
 * The key with which a viewer's pages encrypt references to bookmarks, in Base64; always the same for the same document
 * and account.
 */
export function clipboardKey({ secret }: StoredDocument, viewer: number): string {
  return createHmac("sha256", Buffer.from(secret, "hex")).update(String(viewer)).digest("base64");
}

/** Stores an empty document for an item that was just added. */
export function addDocument({ database }: Pick<Change, "database">, id: number): void {
  database.run(
    "INSERT INTO document (stack_id, revision, title_revision, structure_revision, sections) VALUES (?, 0, 0, 0, '[]')",
    id,
  );
}

/** Refuses a patch if one of its sections has been changed since its base revision. */
function requireUnchanged(
  { database }: Change,
  id: number,
  order: SectionOrder,
  { sections }: SealedDocumentPatch,
  revision: number,
): void {
  const isSame = sections.every((section) => section.base.join() === order.rowsOf(section.id).join());
  const newer = database.one(
    "SELECT 1 FROM document_row WHERE stack_id = ? AND revision > ? AND id IN (SELECT value FROM json_each(?))",
    id,
    revision,
    JSON.stringify(sections.flatMap(({ base }) => base)),
  );
  if (!isSame || newer) throw documentConflict();
}

/** Writes the rows of a patch with the new revision. */
function writeRows(
  { database }: Change,
  { ete_index, stack_id }: StackRecord,
  { sections }: SealedDocumentPatch,
  revision: number,
): void {
  const gone = sections.flatMap(({ base, order }) => {
    const kept = new Set(order);
    return base.filter((row) => !kept.has(row));
  });
  database.run(
    "DELETE FROM document_row WHERE stack_id = ? AND id IN (SELECT value FROM json_each(?))",
    stack_id,
    JSON.stringify(gone),
  );
  for (const { body, id, sectionId } of sections.flatMap(({ upsert }) => upsert)) {
    const { changes } = database.run(
      `INSERT INTO document_row (stack_id, id, section, revision, size, body) VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET revision = excluded.revision, size = excluded.size, body = excluded.body
       WHERE section = excluded.section`,
      stack_id,
      id,
      sectionId,
      revision,
      sealedLength(body, Boolean(ete_index)),
      body,
    );
    // The row belongs to another section.
    if (!changes) throw patchRejected();
  }
}

/**
 * Refuses a change that would make a section unreadable. Encrypted sections can't be checked, but only their owner
 * writes them.
 */
function requireSections(
  { database }: Change,
  { ete_index, stack_id }: StackRecord,
  { sections }: SealedDocumentPatch,
) {
  if (ete_index) return;
  const rows = database.all<{ section: string; body: string }>(
    `SELECT section, body FROM json_each(?) JOIN document_row ON stack_id = ? AND document_row.id = json_each.value
     ORDER BY key`,
    JSON.stringify(sections.flatMap(({ order }) => order)),
    stack_id,
  );
  const bodies = new Map<string, string[]>();
  for (const { body, section } of rows) {
    const known = bodies.get(section);
    if (known) known.push(body);
    else bodies.set(section, [body]);
  }
  if (![...bodies.values()].every(isSection)) throw patchRejected();
}

/** Refuses a change that makes the document too large to be saved by pages. */
function requireSize({ database }: Change, id: number, order: SectionOrder): void {
  const sql = "SELECT total(size) AS size FROM document_row WHERE stack_id = ?";
  const { size } = database.one<{ size: number }>(sql, id)!;
  if (order.size > MAX_DOCUMENT_ENTRIES || size > maxChunkBytes) throw documentTooLarge();
}

/**
 * Saves a patch. Refuses it if somebody else has changed one of its sections since its base revision, or the title, if
 * the patch contains a new one.
 */
export function saveDocument(
  change: Change,
  id: number,
  { patch, revision, title }: { patch: SealedDocumentPatch; revision: number; title: string | undefined },
): void {
  const { database } = change;
  const { document, item } = requireDocument(change, id);
  const isTitleOld = title !== undefined && document.title_revision > revision;
  const isOldForm = document.body !== null;
  if (revision > document.revision || isTitleOld || isOldForm !== Boolean(patch.legacy)) throw documentConflict();
  const order = new SectionOrder(sectionsOf(document));
  requireUnchanged(change, id, order, patch, revision);

  const next = document.revision + 1;
  writeRows(change, item, patch, next);
  const isOrderNew = patch.sections.some((section) => section.base.join() !== section.order.join());
  if (isOrderNew) order.apply(patch.sections);
  requireSize(change, id, order);
  requireSections(change, item, patch);
  // The new value tells other windows that the document has changed.
  editItem(change, item, { value: String(next), ...(title !== undefined && { nickname: title }) });
  database.run("UPDATE document SET revision = ?, body = NULL WHERE stack_id = ?", next, id);
  if (!isOrderNew) return;
  database.run(
    "UPDATE document SET structure_revision = ?, sections = ? WHERE stack_id = ?",
    next,
    JSON.stringify(order.toStored()),
    id,
  );
}

/** Copies the text of a document to a copied item. */
export function copyDocument(database: Database, original: number, copy: number): void {
  database.run(
    `INSERT INTO document (stack_id, revision, title_revision, structure_revision, sections, body)
     SELECT ?, revision, title_revision, structure_revision, sections, body FROM document WHERE stack_id = ?`,
    copy,
    original,
  );
  database.run(
    `INSERT INTO document_row (stack_id, id, section, revision, size, body)
     SELECT ?, id, section, revision, size, body FROM document_row WHERE stack_id = ?`,
    copy,
    original,
  );
}
