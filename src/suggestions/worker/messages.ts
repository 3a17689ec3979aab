/** The messages between the page and the index, which runs in a worker, or in the page if there can be none */
import type { RecommendationAnswer } from "../engine/recommendations.ts";
import type { TagSuggestions } from "../engine/tag-suggestions.ts";
import type { FolderQuestion, TagQuestion } from "../index/folder-index.ts";
import type { IndexStackRecord } from "../index/index-record.ts";

/**
 * The activity of the user, which determines the pace of the index. "interactive": typing or scrolling. "import":
 * thousands of bookmarks are being added. "background": the page is hidden.
 */
export type PriorityMode = "interactive" | "import" | "background" | "normal" | "foreground";

/** The copy of an account's index on this device */
export interface KeptCopy {
  accountId: string;
  /** The position in the account's log. The copy isn't valid for any other state. */
  checkpoint: string;
  key: CryptoKey;
}

export type FolderRecommendationMessage =
  /** `isAwaited`: a request is waiting for the index. */
  | { type: "set-priority"; priority: PriorityMode; isAwaited: boolean }
  /** The current data of changed items, and the ids of deleted ones */
  | { type: "batch"; stacks: readonly IndexStackRecord[]; removed?: readonly number[] }
  /** All items have been sent. */
  | { type: "build" }
  | { type: "query"; requestId: number; options: FolderQuestion }
  | { type: "tag-query"; requestId: number; options: TagQuestion }
  /** Start with the stored copy if it is valid. */
  | ({ type: "hydrate" } & KeptCopy)
  /** Start storing a copy, or stop it. */
  | { type: "configure-cache"; requestId: number; copy: KeptCopy | null }
  /** The index has received all changes up to this position. */
  | { type: "checkpoint"; checkpoint: string };

export type FolderRecommendationReply =
  /** The index has started with a batch, so the next one can be sent. */
  | { type: "batch-taken" }
  | { type: "index-ready"; generation: number }
  | { type: "query-result"; requestId: number; recommendations: RecommendationAnswer }
  | { type: "tag-query-result"; requestId: number; recommendations: TagSuggestions }
  | { type: "query-failed"; requestId: number; error: string }
  /** An item that the index can't process and skips. Its texts aren't reported. */
  | { type: "item-failed"; stackId: number; error: string }
  | { type: "cache-hydrated" }
  /** There is no valid copy, so the items have to be sent. */
  | { type: "cache-miss" }
  | { type: "cache-configured"; requestId: number; success: boolean };
