/** What others may use of `src/documents/store/`. */
export { assertDocumentContext, captureDocumentContext, type DocumentContext } from "./document-context.ts";
export { type DocumentLabels, documentLabels } from "./document-labels.ts";
export type {
  DocumentCards,
  DocumentCardsOptions,
  DocumentEditor,
  DocumentExtra,
  DocumentParts,
  DocumentView,
  DocumentViewOptions,
  DocumentViewState,
  EditorField,
  EditorPoint,
  EditorSelection,
  OpenTextDocument,
  SectionLocks,
} from "./open-document.ts";
