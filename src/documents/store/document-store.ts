/**
 * All communication of text documents with the server. Every operation belongs to the account view in which it has
 * started, and is canceled in another one. Nothing is retried here; an open document's save queue decides that.
 */
import {
  isPublicItem,
  locateStackItem,
  maxEncryptedChunkBytes,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import {
  DOCUMENT_ROWS,
  type DocumentCollaboration,
  type DocumentLockExchange,
  type DocumentSaveLease,
  documentCodes,
  type LegacyDocument,
  type LoadedDocument,
} from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import type { ConvertedTextContent } from "../../encryption/index.ts";
import { collectionNameOfItem } from "../../lists/index.ts";
import { callNow, createAccountSaveGuard, isRefused, WriteRefused } from "../../server/requests/index.ts";
import { account, isPublicPage, sealPost } from "../../server/state/index.ts";
import { saveItems } from "../../server/sync/index.ts";
import {
  countedDocumentIds,
  type DocumentPost,
  type DocumentSnapshot,
  defaultDocumentBlocks,
  diffDocumentRows,
  isSaveOutdated,
  normalizeDocumentValue,
  type SectionPatch,
  validateDocumentBlocks,
  withSectionIds,
} from "../model/index.ts";
import { assertDocumentContext, captureDocumentContext, type DocumentContext } from "./document-context.ts";
import { decryptDocument, decryptTexts, fitsSealed, sealPatch } from "./sealed-document.ts";

/** A refusal of the server, with its code */
class DocumentRefused extends Error {
  override readonly name = "DocumentRefused";
  readonly code: string;

  constructor(answer: object) {
    const { error } = answer as { error?: string };
    super(error || "The server has refused a document.");
    this.code = codeOf(answer);
  }
}

/** Whether a document is in a public collection. It is then stored unencrypted, and others may edit it. */
function isInCollection(stack: StackRecord): boolean {
  return isPublicPage() || isPublicItem(stack);
}

/** Whether the account's documents are currently read-only, because their key is being changed */
export function areDocumentsReadOnly(): boolean {
  return Boolean(account.key_check_old);
}

/** The address for requests about a document: that of the account, or of the collection that contains it */
export function documentRequestUrl(stack: StackRecord, { url }: DocumentContext): string {
  if (!isPublicItem(stack) || isPublicPage()) return url;
  const path = collectionNameOfItem(stack);
  if (!path) throw new Error("The collection of a document can't be found.");
  return account.url(`/w/${encodeURIComponent(path)}`);
}

/** The address and the access rights for a request */
function addressed(stack: StackRecord, context: DocumentContext) {
  assertDocumentContext(context);
  const url = documentRequestUrl(stack, context);
  const isElsewhere = url !== context.url;
  return { url, isElsewhere, ...((isElsewhere || context.isVisitor) && { viewer: context.viewer }) };
}

async function fetchDocument(
  stack: StackRecord,
  context: DocumentContext,
  since: number,
  clipboard: boolean,
): Promise<LoadedDocument> {
  const { url, viewer } = addressed(stack, context);
  const answer = await callNow(
    "text_load",
    {
      stack_id: stack.stack_id,
      since,
      ...(clipboard && context.viewer && { document_clipboard: "1" }),
      ...(viewer !== undefined && { document_viewer: viewer }),
    },
    { url },
  );
  assertDocumentContext(context);
  if (isRefused(answer) || !("document" in answer)) throw new DocumentRefused(answer);
  if (Number(answer.document.stack_id) !== Number(stack.stack_id))
    throw new Error("The server has returned another document.");
  return answer.document;
}

async function openLegacy({ body, ete_index, title }: LegacyDocument) {
  const [openTitle, openBody] = await decryptTexts([title, body], Number(ete_index));
  return { title: openTitle!, blocks: validateDocumentBlocks(openBody) };
}

/**
 * Loads a document; with a base, only the changes since then. `clipboard` also requests the key for its references to
 * bookmarks.
 */
export async function loadTextDocument(
  stack: StackRecord,
  context: DocumentContext,
  base?: DocumentSnapshot,
  { clipboard = false } = {},
): Promise<DocumentSnapshot> {
  const known = base?.legacy ? undefined : base;
  const document = await fetchDocument(stack, context, known?.revision ?? 0, clipboard);
  const more = {
    collaboration: document.collaboration === true,
    ...(document.clipboard_key && { clipboardKey: document.clipboard_key }),
  };
  if (document.format === DOCUMENT_ROWS) return { ...(await decryptDocument(document, context, known)), ...more };
  const { blocks, title } = await openLegacy(document);
  assertDocumentContext(context);
  const sections = withSectionIds(blocks.blocks, countedDocumentIds());
  return {
    rows: [],
    value: normalizeDocumentValue({ title, sections }),
    revision: Number(document.revision),
    ete_index: Number(document.ete_index),
    legacy: true,
    ...more,
  };
}

/** Creates an empty document at the end of a folder. The events in the answer add it to the tree. */
export async function createTextDocumentStack(parentId: number, title: string, context: DocumentContext) {
  if (isPublicPage() || areDocumentsReadOnly()) throw new Error("Documents can't be created here at the moment.");
  const value = { title, sections: withSectionIds(defaultDocumentBlocks().blocks) };
  const { sections } = diffDocumentRows({ rows: [], value: { title, sections: [] } }, value);
  const sealed = await sealPatch({ sections, title }, context);
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const creation_id = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  const { chunks, ete_index, title: nickname = "" } = sealed;
  const answer = await saveItems(
    "text_create",
    { parent_id: parentId, nickname, chunks, ete_index, creation_id },
    { isAwaited: true, reportsFailure: false },
  );
  assertDocumentContext(context);
  return answer;
}

async function savePostOf(
  stack: StackRecord,
  snapshot: DocumentSnapshot,
  patch: SectionPatch,
  context: DocumentContext,
  lease: DocumentSaveLease | undefined,
): Promise<DocumentPost> {
  const sealed = await sealPatch(patch, context, { isLegacy: snapshot.legacy, isShared: isInCollection(stack) });
  return {
    stack_id: stack.stack_id,
    revision: snapshot.revision,
    ...sealed,
    ...(lease && { document_editor: JSON.stringify(lease) }),
    request_id: crypto.randomUUID(),
  };
}

/**
 * Saves a patch. If there was no answer, the same save is sent again, whatever the next call contains. The server
 * recognizes it by its `request_id` and saves it only once. `onSend` is called when the save has been prepared.
 */
export async function saveTextDocument(
  stack: StackRecord,
  snapshot: DocumentSnapshot,
  patch: SectionPatch,
  context: DocumentContext,
  lease?: DocumentSaveLease,
  onSend?: () => void,
): Promise<DocumentSnapshot> {
  const { isElsewhere, url, viewer } = addressed(stack, context);
  const isShared = isInCollection(stack);
  if (isShared && !snapshot.collaboration) throw new DocumentRefused({ code: documentCodes.readOnly });
  // If a save was sent with the previous key, only the server knows whether it has arrived.
  const isForOldKey = !isShared && !snapshot.pendingSave && snapshot.ete_index !== context.epoch;
  if (areDocumentsReadOnly() || isForOldKey) throw new Error("The account's key is being changed.");
  // From here on, the save is sent even if the page is being closed, because encryption takes a while.
  const accountSave = createAccountSaveGuard({ url, prepared: true, isChange: true });
  try {
    snapshot.pendingSave ??= await savePostOf(stack, snapshot, patch, context, lease);
    onSend?.();
    const post = { ...snapshot.pendingSave, ...(viewer !== undefined && { document_viewer: viewer }) };
    const answer = await callNow("text_save", post, { url, accountSave, appliesEvents: !isElsewhere });
    assertDocumentContext(context);
    const saved = await decryptDocument(answer.document, context, snapshot.legacy ? undefined : snapshot);
    delete snapshot.pendingSave;
    const isCollaborative = answer.document.collaboration ?? snapshot.collaboration;
    noteSaved(stack, saved);
    return { ...saved, collaboration: isCollaborative === true };
  } catch (error) {
    if (isSaveOutdated(error)) delete snapshot.pendingSave;
    // The panel shows the reason.
    if (error instanceof WriteRefused) error.message = lang(error.message);
    throw error;
  } finally {
    accountSave.finish();
  }
}

/** Updates the document's item with its title and metadata. */
function noteSaved(stack: StackRecord, { metadata = "", value: { title } }: DocumentSnapshot): void {
  const record = locateStackItem(account.stack, stack.stack_id)?.item ?? stack;
  for (const each of new Set([stack, record])) Object.assign(each, { value: metadata, nickname: title });
  account.stackMenu?.updateListTitle(record);
}

/** Sends locks to the server and receives those of others. */
export async function exchangeDocumentLease(
  stack: StackRecord,
  context: DocumentContext,
  exchange: DocumentLockExchange,
): Promise<DocumentCollaboration | undefined> {
  const { url, viewer } = addressed(stack, context);
  const answer = await callNow(
    "sync",
    {
      sync: () => account.sync,
      stack_id: stack.stack_id,
      document_editor: JSON.stringify(exchange),
      ...(viewer !== undefined && { document_viewer: viewer }),
    },
    { url },
  );
  if (isRefused(answer)) throw new DocumentRefused(answer);
  return answer.collaboration;
}

/** A document as the account will store it: encrypted with its current key, or plain. */
export async function convertTextContent(stack: StackRecord): Promise<ConvertedTextContent> {
  const context = captureDocumentContext();
  const document = await fetchDocument(stack, context, 0, false);
  const { ete_index, revision } = document;
  if (document.format === DOCUMENT_ROWS) {
    const { rows, title = "" } = await decryptDocument(document, context);
    const bodies = Object.fromEntries(rows.map(({ id, payload }) => [`row ${id}`, JSON.stringify(payload)]));
    const { fields } = await sealPost<string>({ ...bodies, title });
    const chunks = rows.map(({ id }) => ({ id, body: fields[`row ${id}`]! }));
    return { nickname: fields["title"]!, content: { revision, ete_index, chunks } };
  }
  const { blocks, title } = await openLegacy(document);
  const body = JSON.stringify(blocks);
  if (!fitsSealed(body, maxEncryptedChunkBytes)) throw new DocumentRefused({ code: documentCodes.tooLarge });
  const { fields } = await sealPost({ title, body });
  const { text_content_id } = document;
  return { nickname: fields.title, content: { text_content_id, revision, ete_index, body: fields.body } };
}
