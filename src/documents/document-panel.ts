/** Everything that open documents need, loaded with the first one */
import type { PanelKind } from "../lists/index.ts";
import { documentParts } from "./document-parts.ts";
import { expandDocumentFromHash, mountTextDocument } from "./store/index.ts";

export {
  convertTextContent,
  createTextDocument,
  flushTextDocuments,
  followOpenDocuments,
  restoreUnsavedDocumentChanges,
  unlockTextDocuments,
} from "./store/index.ts";

export const documentPanel: PanelKind = {
  async mount(body, record) {
    const document = await mountTextDocument(body, record, documentParts);
    return (
      document && {
        focus: () => document.view?.focus(),
        // The document's text is updated by its own save queue.
        refresh: async (_record, what) => (what === "icon" ? document.refreshIcon() : undefined),
        close: () => void document.detach(),
      }
    );
  },
  expandFromHash: expandDocumentFromHash,
};
