/** What the server reads from the pages behind links, and how it gets into the items. */

import type { PreparedIcon, SiteData, StackRecord } from "../bookmarks/index.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { flag, item, links, oneOf, optional, someOf, text, whole } from "./fields.ts";
import { reads, writes } from "./procedure.ts";

/** What a page says about itself, for a link that doesn't exist yet. */
export interface PageDetails {
  /** Both are "true" when the page was found and says something. */
  success: "true" | "false";
  complete: "true" | "false";
  http_status: number;
  title: string;
  description: string;
  /** With "," between them. */
  keywords: string;
  /** Words of the page's text, with blanks between them. */
  wordcloud: string;
  /** A data address, or "". */
  icon: string;
}

const writers = ["owner", "writer"] as const;

export const siteData = {
  /** Reads the pages behind links, and unless told otherwise fills the items from them. */
  process_web: writes(
    writers,
    {
      buffer: links,
      proxy_source: optional(oneOf(["background"])),
      /** Only suggest. */
      no_apply: optional(flag),
      /** Choose an icon for an item without one at once: "open" on the first fetch of a details view, then "retry". */
      selection: optional(oneOf(["open", "retry"])),
    },
    answers<{
      /** One entry for each posted record. */
      stacks: SiteData[];
      /** The account has turned site data off: don't ask again before it is on. */
      proxy_disabled?: "true";
    }>(),
    { readsWith: "no_apply" },
  ),
  /** Writes what was found in the page into the item, and closes the job. */
  apply_proxy_suggestion: writes(
    writers,
    {
      stack_id: item,
      fields: someOf(["title", "icon", "description"]),
      /** Leave fields alone that have a value by now. */
      missing_only: optional(flag),
      expected_web_data_id: optional(whole),
      expected_value: optional(text()),
    },
    /** The named fields as they are now, the title under `nickname`, and the new `parse_date`. */
    answers<{ applied: Partial<StackRecord> }>(),
  ),
  /** Closes the job: the user wants nothing more of what was found, or there is nothing more. */
  process_web_parsed: writes(writers, {
    stack_id: item,
    private_proxy: optional(flag),
    ete_index: optional(whole),
  }),
  /** Reads the page at an address for somebody who is about to save it. `private`: for an encrypted account. Nothing is stored. */
  proxy_details: reads(
    ["owner"],
    { url: text(), private: optional(flag) },
    answers<(Answer & PageDetails) | Refused>(),
  ),
  /** Reads the pages behind links and gives items without an icon theirs. */
  prepare_proxy_icons: writes(
    writers,
    { stack_ids: links, source: oneOf(["background", "import"]) },
    answers<{ results: PreparedIcon[] }>(),
  ),
};
