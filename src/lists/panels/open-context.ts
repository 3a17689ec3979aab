/**
 * Options for items that are opened by code, such as the search, a folder link or a document. Clicks don't need them.
 */
import type { RevealOptions } from "../../server/state/index.ts";
import type { PanelReservation } from "../strip/index.ts";

export interface OpenContext extends RevealOptions {
  isCurrent(): boolean;
  /** Room that was already reserved for the panel */
  reservation?: PanelReservation;
}
