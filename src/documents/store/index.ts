/** Loading and saving documents, and all documents that are open */
export { createTextDocument } from "./create-document.ts";
export { type DocumentLabels, documentLabels } from "./document-labels.ts";
export { convertTextContent, exchangeDocumentLease } from "./document-store.ts";
export { mountTextDocument } from "./mount-document.ts";
export type {
  DocumentCards,
  DocumentCardsOptions,
  DocumentEditor,
  DocumentExtra,
  DocumentParts,
  DocumentView,
  DocumentViewOptions,
  DocumentViewState,
  OpenTextDocument,
  SectionLocks,
} from "./open-document.ts";
export {
  expandDocumentFromHash,
  flushTextDocuments,
  followOpenDocuments,
  unlockTextDocuments,
} from "./open-documents.ts";
export { restoreUnsavedDocumentChanges } from "./unsaved-document-changes.ts";
