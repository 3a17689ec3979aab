/** How text documents start with a visit of the manager page */
import { TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import { encryptionHooks } from "../encryption/index.ts";
import { listHooks, registerPanelKind } from "../lists/index.ts";
import { readUnsavedTexts } from "../server/state/index.ts";
import { bufferTyping } from "./buffer-typing.ts";

type Documents = typeof import("./document-panel.ts");

let documents: Promise<Documents> | undefined;

/** Opens documents in their own panels, and saves all text before the account's key changes. */
export function startDocuments(visit: AbortSignal): void {
  documents = undefined;
  // Loaded on demand, because few visits open a document.
  const load = () => {
    documents ??= import("./document-panel.ts").then(
      (loaded) => {
        if (!visit.aborted) loaded.followOpenDocuments(visit);
        return loaded;
      },
      (error: unknown) => {
        // The next call tries again, because the network may be back.
        documents = undefined;
        throw error;
      },
    );
    return documents;
  };
  registerPanelKind(TEXT_DOCUMENT, {
    // If loading fails here, it fails again in the panel, which shows the error.
    prepare: () =>
      load().then(
        () => {},
        () => {},
      ),
    mount: async (...panel) => (await load()).documentPanel.mount(...panel),
    expandFromHash: (stackId) => void load().then((loaded) => loaded.documentPanel.expandFromHash?.(stackId)),
  });
  listHooks.createTextDocument = async (input) => {
    const isOver = new AbortController();
    const readEarly = bufferTyping(isOver.signal);
    try {
      await (await load()).createTextDocument(input, readEarly);
    } finally {
      isOver.abort();
    }
  };
  encryptionHooks.convertTextContent = async (stack) => (await load()).convertTextContent(stack);
  encryptionHooks.flushTextDocuments = async (lock) => (await documents)?.flushTextDocuments(lock);
  encryptionHooks.unlockTextDocuments = async () => (await documents)?.unlockTextDocuments();
}

/** Saves text that was kept on the device because the account didn't accept changes when its page was closed. */
export async function restoreUnsavedDocuments(): Promise<void> {
  if ((await readUnsavedTexts("document")).length)
    await (await import("./document-panel.ts")).restoreUnsavedDocumentChanges();
}
