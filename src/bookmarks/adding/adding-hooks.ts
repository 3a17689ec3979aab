/** What adding asks of the lists, which lie above it: they put theirs here when the page starts. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export const addingHooks: {
  /** Reads the page behind a new link and fills the link from it, or only suggests what it found. Then calls back. */
  loadSiteData?(record: StackRecord, suggestOnly: boolean, onDone: () => void): void;
} = {};
