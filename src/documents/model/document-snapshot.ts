/**
 * What is known about the server's state of a document, what a save sends, and how an answer updates the known state.
 * The document store sends and receives these.
 */
import type { PostOf } from "../../../shared/protocol/index.ts";
import {
  type DocumentRow,
  joinDocumentRows,
  rowsBySection,
  splitDocumentRows,
  storedRowThresholds,
} from "./document-rows.ts";
import { type DocumentValue, sameEntry } from "./document-value.ts";

/** The fields of a save as they were sent. The server recognizes a repeated save by its `request_id`. */
export type DocumentPost = PostOf<"text_save"> & { readonly request_id: string };

/** Replaced with each answer. Immutable, except for the last two fields. */
export interface DocumentSnapshot {
  readonly rows: readonly DocumentRow[];
  readonly value: DocumentValue;
  readonly revision: number;
  /** The generation of the key with which it is encrypted, or 0 */
  readonly ete_index: number;
  /** Whether it is stored in the old format, which the next save converts */
  readonly legacy: boolean;
  readonly title?: string;
  readonly order?: readonly string[];
  readonly structure_revision?: number;
  /** The `value` of the document's item */
  readonly metadata?: string;
  /** Whether others may edit it too */
  collaboration?: boolean;
  /** The key for references to bookmarks, until it has been imported */
  clipboardKey?: string;
  /** A save without an answer, to be sent again unchanged */
  pendingSave?: DocumentPost;
  /** The state on which a repeated save is based, if the document has been shared since */
  sharedBase?: DocumentSnapshot;
}

export interface ChangedSectionPatch {
  readonly id: string;
  /** The ids of its previous and current rows */
  readonly base: readonly string[];
  readonly order: readonly string[];
  /** New or changed rows */
  readonly upsert: readonly DocumentRow[];
  readonly after: string | null;
  readonly before: string | null;
}

export interface DeletedSectionPatch {
  readonly id: string;
  readonly base: readonly string[];
  readonly order: readonly [];
  readonly upsert: readonly [];
  readonly delete: true;
}

export interface SectionPatch {
  readonly sections: readonly (ChangedSectionPatch | DeletedSectionPatch)[];
  /** Only if it has changed */
  readonly title?: string;
}

/** A decrypted answer of the server */
export interface DocumentResponse {
  /** Changed and new rows */
  readonly rows: readonly DocumentRow[];
  readonly title: string;
  readonly revision: number;
  /** The ids of all rows; if missing, the known order stays. */
  readonly order?: readonly string[];
  readonly ete_index: number;
  readonly structure_revision: number;
  readonly metadata: string;
}

/** What has to be saved so that the server has this value */
export function diffDocumentRows(
  snapshot: Pick<DocumentSnapshot, "rows" | "value">,
  value: DocumentValue,
): SectionPatch {
  const known = rowsBySection(snapshot.rows);
  const old = new Map(snapshot.value.sections.map((section) => [section.id, section]));
  const { sections, title } = value;
  const changed = sections.flatMap((section, index): ChangedSectionPatch[] => {
    const rows = known.get(section.id) ?? [];
    if (rows.length && sameEntry(old.get(section.id), section)) return [];
    const payloads = new Map(rows.map((row) => [row.id, JSON.stringify(row.payload)]));
    const cut = splitDocumentRows({ title, sections: [section] }, rows, storedRowThresholds);
    const upsert = cut.filter((row) => payloads.get(row.id) !== JSON.stringify(row.payload));
    const base = rows.map((row) => row.id);
    const order = cut.map((row) => row.id);
    if (!upsert.length && base.join() === order.join()) return [];
    const [after, before] = [sections[index - 1]?.id ?? null, sections[index + 1]?.id ?? null];
    return [{ id: section.id, base, order, upsert, after, before }];
  });
  const present = new Set(sections.map((section) => section.id));
  const deleted = [...known].flatMap(([id, rows]): DeletedSectionPatch[] =>
    present.has(id) ? [] : [{ id, base: rows.map((row) => row.id), order: [], upsert: [], delete: true }],
  );
  return { sections: [...changed, ...deleted], ...(title !== snapshot.value.title && { title }) };
}

/** Updates the known state with an answer. Sections whose rows don't change stay the same objects. */
export function applyDocumentResponse(
  snapshot: Pick<DocumentSnapshot, "rows" | "value" | "revision">,
  response: DocumentResponse,
): DocumentSnapshot {
  if (response.revision < snapshot.revision) throw new Error("Document response moved backwards.");
  const known = new Map([...snapshot.rows, ...response.rows].map((row) => [row.id, row]));
  const order = response.order ?? snapshot.rows.map((row) => row.id);
  const rows = order.map((id) => {
    const row = known.get(id);
    if (!row) throw new Error("The server has referred to a row of a document that it hasn't sent.");
    return row;
  });
  const oldRows = rowsBySection(snapshot.rows);
  const oldSections = new Map(snapshot.value.sections.map((section) => [section.id, section]));
  const value = joinDocumentRows(response.title, rows, (id, own) => {
    const old = oldRows.get(id);
    return old?.length === own.length && old.every((row, index) => row === own[index])
      ? oldSections.get(id)
      : undefined;
  });
  return { ...response, order, rows, value, legacy: false };
}
