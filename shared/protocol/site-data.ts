/** Data that the server reads from the web pages of links, and how it is written to the items. */
import type { PreparedIcon, SiteData, StackRecord } from "../bookmarks/index.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { flag, item, links, oneOf, optional, someOf, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";

/** Data from a web page for which there is no link yet */
export interface PageDetails {
  /** Both are "true" if the page was found and contains data */
  success: "true" | "false";
  complete: "true" | "false";
  http_status: number;
  title: string;
  description: string;
  /** Separated by commas */
  keywords: string;
  /** Words from the page's text, separated by spaces */
  wordcloud: string;
  /** A data URL, or "" */
  icon: string;
}

const writers = ["owner", "writer"] as const;

export const siteData = {
  /** Reads the web pages of links, and by default writes their data to the items. */
  process_web: writes(
    writers,
    {
      buffer: links,
      proxy_source: optional(oneOf(["background"])),
      /** Only return suggestions */
      no_apply: optional(flag),
      /**
       * Immediately choose an icon for an item that has none: "open" for the first request of a details view, then
       * "retry"
       */
      selection: optional(oneOf(["open", "retry"])),
    },
    answers<{
      /** One entry for each requested link */
      stacks: SiteData[];
      /** The account has turned site data off. Don't ask again until it is turned on. */
      proxy_disabled?: "true";
    }>(),
    { readsWith: "no_apply" },
  ),
  /** Writes data from the web page to the item, and ends the job. */
  apply_proxy_suggestion: writes(
    writers,
    {
      stack_id: item,
      fields: someOf(["title", "icon", "description"]),
      /** Only write to empty fields */
      missing_only: optional(flag),
      expected_web_data_id: optional(whole),
      expected_value: optional(text()),
    },
    /** The new values of the given fields, with the title as `nickname`, and the new `parse_date` */
    answers<{ applied: Partial<StackRecord> }>(),
  ),
  /** Ends the job, because the user doesn't want any further data or there is none. */
  process_web_parsed: writes(writers, {
    stack_id: item,
    private_proxy: optional(flag),
    ete_index: optional(whole),
  }),
  /** Reads a web page that the user is about to save. `private` is set for encrypted accounts. Nothing is stored. */
  proxy_details: reads(
    ["owner"],
    { url: text(), private: optional(flag) },
    answers<(Answer & PageDetails) | Refused>(),
  ),
  /** Reads the web pages of links and sets the icons of items that have none. */
  prepare_proxy_icons: writes(
    writers,
    { stack_ids: links, source: oneOf(["background", "import"]) },
    answers<{ results: PreparedIcon[] }>(),
  ),
};
