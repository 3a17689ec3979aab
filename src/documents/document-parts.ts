/** What the panels of text documents are made of. */
import { SectionLockSession } from "./locks/index.ts";
import { type DocumentParts, PlainDocumentView } from "./store/index.ts";

export const documentParts: DocumentParts = {
  makeView: (options) => new PlainDocumentView(options),
  makeLocks: (document) => new SectionLockSession(document),
};
