/** Functions that adding items needs from the lists. They are set when the page starts. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export const addingHooks: {
  /** Reads the web page of a new link, and fills in its data or only suggests it. Calls `onDone` afterwards. */
  loadSiteData?(record: StackRecord, suggestOnly: boolean, onDone: () => void): void;
} = {};
