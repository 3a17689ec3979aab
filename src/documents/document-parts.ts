/** What the panels of text documents are made of. */
import { type DocumentParts, PlainDocumentView } from "./store/index.ts";

export const documentParts: DocumentParts = {
  makeView: (options) => new PlainDocumentView(options),
};
