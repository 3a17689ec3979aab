/** The parts from which panels of text documents are built */
import { DocumentBookmarkCards } from "./cards/index.ts";
import { SectionLockSession } from "./locks/index.ts";
import { addFullscreen, addIconControls, ContinuousDocumentView } from "./panel/index.ts";
import type { DocumentParts } from "./store/index.ts";

export const documentParts: DocumentParts = {
  makeView: (options) => new ContinuousDocumentView(options),
  makeCards: (options) => new DocumentBookmarkCards(options),
  makeLocks: (document) => new SectionLockSession(document),
  addFullscreen,
  addIconControls,
};
