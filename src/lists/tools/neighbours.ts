/**
 * What the tools of the lists ask of subsystems that a page can do without. What is undefined here isn't there, and nothing
 * in the page leads to it. A subsystem puts its own operations in place when it is loaded.
 */
import type { SiteData, StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SiteDataField } from "./apply-site-data.ts";

/** Reads the pages behind links for an encrypted account, whose fields it seals before they are saved. */
export interface PrivateWebsiteDetails {
  /** Nothing when the account or the link has changed meanwhile. */
  prepareWebsiteDetails(record: StackRecord): Promise<SiteData | undefined>;
  saveWebsiteDetails(record: StackRecord, details: SiteData, fields: readonly SiteDataField[]): Promise<void>;
}

export const neighbours = {
  /** Makes an empty text document at the end of the folder that the field for new items belongs to, and opens it. */
  createTextDocument: undefined as ((input: HTMLInputElement) => Promise<void>) | undefined,
  websiteDetails: undefined as PrivateWebsiteDetails | undefined,
  /** Whether the machine saves power, where it can tell. */
  isLowPowerMode: undefined as (() => boolean) | undefined,
};
