/** Opens a text document in a panel of the lists. */
import { isPublicItem, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { documentCodes } from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isOffline } from "../../server/requests/index.ts";
import { account, isEditingLocked } from "../../server/state/index.ts";
import { createBookmarkSeal, type DocumentSnapshot, diffDocumentRows } from "../model/index.ts";
import { assertDocumentContext, captureDocumentContext, type DocumentContext } from "./document-context.ts";
import { DocumentController } from "./document-controller.ts";
import { areDocumentsReadOnly, loadTextDocument, saveTextDocument } from "./document-store.ts";
import { downloadDraft } from "./draft-file.ts";
import type { DocumentParts } from "./open-document.ts";
import { openDocuments } from "./open-documents.ts";

/**
 * Resolves with undefined if the panel has been closed in the meantime, or if the user doesn't want to discard unsaved
 * text.
 */
export async function mountTextDocument(
  body: HTMLElement,
  stack: StackRecord,
  parts: DocumentParts,
): Promise<DocumentController | undefined> {
  const context = captureDocumentContext();
  const isOwner = !context.isVisitor && !isPublicItem(stack);
  if (!(await endEarlierPanels(stack, context, isOwner))) return undefined;
  const itemValue = () => (locateStackItem(account.stack, stack.stack_id)?.item ?? stack).value;
  const known = itemValue();
  const loaded = await loadTextDocument(stack, context, undefined, { clipboard: true });
  const seal = await createBookmarkSeal(loaded.clipboardKey);
  delete loaded.clipboardKey;
  const editable = (isOwner || loaded.collaboration === true) && !areDocumentsReadOnly() && !isEditingLocked();
  const snapshot = editable && loaded.legacy ? await convertLegacy(stack, loaded, context) : loaded;
  assertDocumentContext(context);
  if (!body.isConnected) return undefined;
  const controller = new DocumentController({ stack, context, body, snapshot, seal, isOwner, editable }, parts);
  openDocuments.add(controller);
  controller.ended.addEventListener("abort", () => openDocuments.delete(controller));
  // The document may have been saved while it was loading, for example by this page, with text that an earlier page had
  // left on the device.
  if (itemValue() !== known) void controller.followItem(itemValue());
  if (isOwner && snapshot.collaboration) await controller.restoreUnsaved();
  return controller;
}

/** Converts a document in the old format to rows. */
async function convertLegacy(
  stack: StackRecord,
  snapshot: DocumentSnapshot,
  context: DocumentContext,
): Promise<DocumentSnapshot> {
  try {
    return await saveTextDocument(stack, snapshot, diffDocumentRows(snapshot, snapshot.value), context);
  } catch (error) {
    if (codeOf(error) !== documentCodes.conflict) throw error;
    // Another window has already converted it.
    const converted = await loadTextDocument(stack, context);
    if (converted.legacy) throw new Error("Document conversion needs another load.");
    return converted;
  }
}

/**
 * A previous panel of the same document may have closed with unsaved changes. Resolves with whether that is settled:
 * they are saved, or the user has them as a file.
 */
async function endEarlierPanels(stack: StackRecord, context: DocumentContext, isOwner: boolean): Promise<boolean> {
  for (const earlier of [...openDocuments]) {
    const isIt = earlier.detached && earlier.context.current && earlier.context.url === context.url;
    if (!isIt || Number(earlier.stack.stack_id) !== Number(stack.stack_id)) continue;
    if (!isOwner) {
      try {
        const { collaboration } = await loadTextDocument(stack, context);
        if (!collaboration) earlier.revokeAccess();
      } catch (error) {
        if (codeOf(error) === documentCodes.access) earlier.revokeAccess();
        throw error;
      }
      if (earlier.accessRevoked) continue;
    }
    if ((await earlier.flush()) || earlier.accessRevoked) continue;
    assertDocumentContext(context);
    const text = isOffline()
      ? "[[Dovenix will save your latest changes as soon as you are back online. If you reopen this document now, you will only have them as a file. =tedwai]]"
      : "[[Some changes to this document couldn’t be saved. They will be lost when you reopen it, unless you download them. =tedear]]";
    const isSure = await ask(
      lang("[[Not saved. =tednsv]]"),
      lang(text),
      [
        { label: lang("[[Cancel =b4995d]]"), value: false },
        { label: lang("[[Download draft and reopen =tedeao]]"), value: true, primary: true },
      ],
      earlier.ended,
    );
    // The changes have been saved in the meantime.
    if (earlier.ended.aborted) continue;
    if (!isSure || !earlier.context.current || !earlier.value) return false;
    downloadDraft(earlier.value);
    earlier.discardUnsaved();
    earlier.dispose();
  }
  return true;
}
