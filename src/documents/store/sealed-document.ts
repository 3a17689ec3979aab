/** Encrypts documents for the server if the account is encrypted, and validates them when they are loaded. */
import { MAX_ROW_BYTES, maxEncryptedFieldBytes } from "../../../shared/bookmarks/index.ts";
import {
  documentCodes,
  documentRowTypes,
  type RowDocument,
  type SealedDocumentPatch,
} from "../../../shared/protocol/index.ts";
import { canceledRequestError } from "../../core/errors/index.ts";
import { openSealedTexts, type SealedPost, sealPost } from "../../server/state/index.ts";
import {
  applyDocumentResponse,
  type DocumentSnapshot,
  normalizeDocumentValue,
  type RowPart,
  type RowPayload,
  type SectionPatch,
} from "../model/index.ts";
import { assertDocumentContext, type DocumentContext } from "./document-context.ts";

const NO_SNAPSHOT = { rows: [], value: { title: "", sections: [] }, revision: 0 } as const;

const encoder = new TextEncoder();

/** The document exceeds the server's limit, or will when it is encrypted. */
class DocumentTooLarge extends Error {
  override readonly name = "DocumentTooLarge";
  readonly code = documentCodes.tooLarge;

  constructor() {
    super("Document is too large or invalid.");
  }
}

/** Whether a text still fits into its field after encryption */
export function fitsSealed(text: string, most: number): boolean {
  // A character has at most three bytes, so most texts needn't be encoded to check this.
  return text.length * 3 <= most || encoder.encode(text).length <= most;
}

/** Encrypts the texts of a request with one key. Those of collections stay plain, even in an encrypted account. */
async function seal(texts: Record<string, string>, context: DocumentContext, isShared: boolean) {
  assertDocumentContext(context);
  if (isShared) return { fields: texts, ete_index: 0 } satisfies SealedPost<string>;
  const sealed = await sealPost(texts);
  // Nothing is lost, because the save is rebuilt for the next key.
  if (sealed.ete_index !== context.epoch) throw canceledRequestError("The account has another key by now.");
  return sealed;
}

export interface SealedPatch {
  /** Only if the patch has one */
  title?: string;
  /** As it is sent */
  chunks: string;
  ete_index: number;
}

/** Prepares a patch for sending. An encrypted account never sends plain text. */
export async function sealPatch(
  { sections, title }: SectionPatch,
  context: DocumentContext,
  { isLegacy = false, isShared = false } = {},
): Promise<SealedPatch> {
  if (title !== undefined && !fitsSealed(title, maxEncryptedFieldBytes)) throw new DocumentTooLarge();
  const bodies: Record<string, string> = {};
  for (const { id, payload } of sections.flatMap(({ upsert }) => upsert)) {
    const body = JSON.stringify(payload);
    if (!fitsSealed(body, MAX_ROW_BYTES)) throw new DocumentTooLarge();
    bodies[`row ${id}`] = body;
  }
  const texts = { ...bodies, ...(title !== undefined && { title }) };
  const { ete_index, fields } = await seal(texts, context, isShared);
  const patch: SealedDocumentPatch = {
    sections: sections.map((section) => ({
      ...section,
      upsert: section.upsert.map(({ id, sectionId }) => ({ id, sectionId, body: fields[`row ${id}`]! })),
    })),
    ...(isLegacy && { legacy: true }),
  };
  return { ...(title !== undefined && { title: fields["title"]! }), chunks: JSON.stringify(patch), ete_index };
}

/** Decrypts texts that were encrypted with the same key. Rejects if this device doesn't have the key. */
export async function decryptTexts(texts: readonly string[], generation: number): Promise<string[]> {
  if (!generation) return [...texts];
  const sealed = texts.filter((text) => text !== "");
  const open = (sealed.length ? await openSealedTexts(sealed, generation) : [])?.values();
  return texts.map((text) => {
    const plain = text === "" ? "" : open?.next().value;
    if (typeof plain !== "string") throw new Error("This device has no key for the document.");
    return plain;
  });
}

function isPart(part: unknown): part is RowPart {
  const { checked, end, id, text } = (part ?? {}) as Partial<Record<keyof RowPart, unknown>>;
  return typeof id === "string" && typeof text === "string" && typeof checked === "boolean" && typeof end === "boolean";
}

function readPayload(body: string): RowPayload {
  const payload = JSON.parse(body) as RowPayload | null;
  const parts: unknown = payload?.parts;
  if (!documentRowTypes.includes(payload?.type) || !Array.isArray(parts) || !parts.length || !parts.every(isPart)) {
    throw new Error("A row of the document can't be read.");
  }
  return payload!;
}

/** Updates the known state with the server's answer. Throws if the result isn't a valid document. */
export async function decryptDocument(
  { ete_index, nickname, order, revision, rows, structure_revision, value: metadata }: RowDocument,
  context: DocumentContext,
  base?: DocumentSnapshot,
): Promise<DocumentSnapshot> {
  const generation = Number(ete_index);
  const [title, ...bodies] = await decryptTexts([nickname, ...rows.map(({ body }) => body)], generation);
  assertDocumentContext(context);
  const snapshot = applyDocumentResponse(base ?? NO_SNAPSHOT, {
    title: title!,
    rows: rows.map(({ id, revision, sectionId }, index) => ({
      ...{ id, sectionId, revision: Number(revision) },
      payload: readPayload(bodies[index]!),
    })),
    order,
    revision: Number(revision),
    ete_index: generation,
    structure_revision: Number(structure_revision),
    metadata: String(metadata),
  });
  return { ...snapshot, value: normalizeDocumentValue(snapshot.value) };
}
