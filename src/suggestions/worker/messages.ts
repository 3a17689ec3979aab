/** What the page and the index say to each other. The index runs in a worker, or on the page where no worker can. */
import type { RecommendationAnswer } from "../engine/recommendations.ts";
import type { TagSuggestions } from "../engine/tag-suggestions.ts";
import type { FolderQuestion, TagQuestion } from "../index/folder-index.ts";
import type { IndexStackRecord } from "../index/index-record.ts";

/**
 * What people do, by which the index takes its time. "interactive": somebody types or scrolls. "import": bookmarks come by the thousand.
 * "background": nobody sees the page.
 */
export type PriorityMode = "interactive" | "import" | "background" | "normal" | "foreground";

/** The copy that the device keeps of an account's index. */
export interface KeptCopy {
  accountId: string;
  /** Of the account's log: the copy is good for no other state. */
  checkpoint: string;
  key: CryptoKey;
}

export type FolderRecommendationMessage =
  /** `isAwaited`: somebody will ask as soon as the index is ready. */
  | { type: "set-priority"; priority: PriorityMode; isAwaited: boolean }
  /** Items as they are now, then those that are gone. */
  | { type: "batch"; stacks: readonly IndexStackRecord[]; removed?: readonly number[] }
  /** All items have come. */
  | { type: "build" }
  | { type: "query"; requestId: number; options: FolderQuestion }
  | { type: "tag-query"; requestId: number; options: TagQuestion }
  /** Begin with the kept copy, if there is a good one. */
  | ({ type: "hydrate" } & KeptCopy)
  /** Keep a copy from now on, or none any more. */
  | { type: "configure-cache"; requestId: number; copy: KeptCopy | null }
  /** The index has all changes up to here. */
  | { type: "checkpoint"; checkpoint: string };

export type FolderRecommendationReply =
  /** The index has begun with a batch: the next one may come. */
  | { type: "batch-taken" }
  | { type: "index-ready"; generation: number }
  | { type: "query-result"; requestId: number; recommendations: RecommendationAnswer }
  | { type: "tag-query-result"; requestId: number; recommendations: TagSuggestions }
  | { type: "query-failed"; requestId: number; error: string }
  /** An item that the index can't read, and leaves out. Its words are nobody's business. */
  | { type: "item-failed"; stackId: number; error: string }
  | { type: "cache-hydrated" }
  /** There is no good copy: the items have to come. */
  | { type: "cache-miss" }
  | { type: "cache-configured"; requestId: number; success: boolean };
