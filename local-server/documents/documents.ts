/** The procedures of text documents */
import { TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import { type LoadedDocument, type RowDocument, TITLE_LOCK } from "../../shared/protocol/index.ts";
import { type AccountCall, encryptionChanged, type Handlers } from "../call/index.ts";
import { insertItem, requireGeneration } from "../items/index.ts";
import { refuseWhileConverting, write } from "../write/index.ts";
import { readPatch, requireTitle } from "./document-patch.ts";
import type { SectionLocks } from "./section-locks.ts";
import { isShared, readLease, writerOf } from "./sharing.ts";
import { addDocument, clipboardKey, documentSince, requireDocument, saveDocument } from "./stored-document.ts";

/**
 * The call with a request id specific to this folder. The stored answers contain no texts, so a repeated request calls
 * the handler again.
 */
function named(call: AccountCall, kind: "added" | "saved", name: string): AccountCall {
  return { ...call, requestId: name && `document ${kind} ${name}` };
}

/** What a page receives of an open document, from a revision on */
function describe(call: AccountCall, id: number, since: number): LoadedDocument {
  return { ...documentSince(call, id, since), ...(isShared(call, id) && { collaboration: true }) };
}

export function documentProcedures(locks: SectionLocks) {
  return {
    text_load({ document_clipboard, since, stack_id }, call) {
      const document = describe(call, stack_id, since);
      if (!document_clipboard || !call.caller) return { success: "true", document };
      const clipboard_key = clipboardKey(requireDocument(call, stack_id).document, call.caller);
      return { success: "true", document: { ...document, clipboard_key } };
    },

    text_create({ chunks, creation_id, ete_index, nickname, parent_id }, call) {
      return write(named(call, "added", creation_id), (change) => {
        refuseWhileConverting(change.account);
        if (ete_index !== change.account.ete_index) throw encryptionChanged();
        const isSealed = ete_index !== 0;
        requireTitle(nickname, isSealed);
        const patch = readPatch(chunks, isSealed);
        const texts = { nickname, value: "1", description: "", tags: "", notes: "", icon: "" };
        const stack = insertItem(change, parent_id, "end", { ...texts, is_url: TEXT_DOCUMENT, ete_index });
        addDocument(change, stack.stack_id);
        saveDocument(change, stack.stack_id, { patch, revision: 0, title: undefined });
        return { stack };
      });
    },

    text_save({ chunks, document_editor, ete_index, revision, stack_id, title }, call) {
      const lease = readLease(document_editor);
      const answer = write(named(call, "saved", call.requestId), (change) => {
        refuseWhileConverting(change.account);
        const { item } = requireDocument(change, stack_id);
        requireGeneration(change, item, ete_index);
        const isSealed = ete_index !== 0;
        if (title !== undefined) requireTitle(title, isSealed);
        const patch = readPatch(chunks, isSealed);
        // A document in the old format is converted as a whole before anyone can edit it.
        if (isShared(call, stack_id) && !patch.legacy) {
          const keys = [...patch.sections.map(({ id }) => id), ...(title === undefined ? [] : [TITLE_LOCK])];
          locks.requireLocks(stack_id, writerOf(call), lease, keys, call.now);
        }
        saveDocument(change, stack_id, { patch, revision, title });
        return {};
      });
      if (lease) locks.saved(stack_id, lease.client);
      // A saved document is stored in rows.
      return { ...answer, document: describe(call, stack_id, revision) as RowDocument };
    },
  } satisfies Partial<Handlers>;
}
