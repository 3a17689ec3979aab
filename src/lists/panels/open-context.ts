/** How an item is opened on somebody's behalf: by the search, a folder link, a document. A click needs none of it. */
import type { RevealOptions } from "../../server/state/index.ts";
import type { PanelReservation } from "../strip/index.ts";

export interface OpenContext extends RevealOptions {
  isCurrent(): boolean;
  /** Room that was made for the panel. */
  reservation?: PanelReservation;
}
