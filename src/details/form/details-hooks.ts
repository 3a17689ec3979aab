/** What the details ask of subsystems that lie above them. What is missing isn't there, and its control isn't either. */
import type { SlidePanel } from "../panels/index.ts";

/** What is shared of a bookmark. */
export interface SharedAddress {
  url: string;
  title: string;
}

export interface DetailsHooks {
  /** Loads the panel for sharing, one for the page. */
  loadSharePanel?(): Promise<SlidePanel<[SharedAddress]>>;
}

export const detailsHooks: DetailsHooks = {};
