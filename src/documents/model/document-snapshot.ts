/**
 * What the server is known to have of a document, what a save tells it, and how its answer is laid over what was known. The store
 * sends and receives these.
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

/** The fields of a save, as they went out. The server knows it by its `request_id`. */
export type DocumentPost = PostOf<"text_save"> & { readonly request_id: string };

/** Replaced with each answer, never changed, but for the two fields at its end. */
export interface DocumentSnapshot {
  readonly rows: readonly DocumentRow[];
  readonly value: DocumentValue;
  readonly revision: number;
  /** The key generation under which it is stored, 0 for none. */
  readonly ete_index: number;
  /** Stored in the older form, which the next save converts. */
  readonly legacy: boolean;
  readonly title?: string;
  readonly order?: readonly string[];
  readonly structure_revision?: number;
  /** The `value` of the document's item. */
  readonly metadata?: string;
  /** Others may write in it too. */
  collaboration?: boolean;
  /** The key of references to bookmarks, until it is imported. */
  clipboardKey?: string;
  /** A save without an answer: it goes out again as it was. */
  pendingSave?: DocumentPost;
  /** What a repeated save works on, after the document has come to be shared. */
  sharedBase?: DocumentSnapshot;
}

export interface ChangedSectionPatch {
  readonly id: string;
  /** The rows that it had, and those that it has now. */
  readonly base: readonly string[];
  readonly order: readonly string[];
  /** Rows that are new or say something else. */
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
  /** Only where it has changed. */
  readonly title?: string;
}

/** What an answer says, opened. */
export interface DocumentResponse {
  /** Those that have changed or are new. */
  readonly rows: readonly DocumentRow[];
  readonly title: string;
  readonly revision: number;
  /** The ids of all rows; the known order if it is missing. */
  readonly order?: readonly string[];
  readonly ete_index: number;
  readonly structure_revision: number;
  readonly metadata: string;
}

/** What has to be saved so that the server has this value. */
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

/** The server's state after an answer. Sections whose rows it doesn't touch stay the same objects. */
export function applyDocumentResponse(
  snapshot: Pick<DocumentSnapshot, "rows" | "value" | "revision">,
  response: DocumentResponse,
): DocumentSnapshot {
  if (response.revision < snapshot.revision) throw new Error("Document response moved backwards.");
  const known = new Map([...snapshot.rows, ...response.rows].map((row) => [row.id, row]));
  const order = response.order ?? snapshot.rows.map((row) => row.id);
  const rows = order.map((id) => {
    const row = known.get(id);
    if (!row) throw new Error("The server names a row of a document that it hasn't sent.");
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
