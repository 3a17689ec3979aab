/**
 * Information about the application and the account: its releases, and how often the command line may still be used.
 */
import { type Answer, answers, type Flag } from "./answer.ts";
import { whole } from "./fields.ts";
import { reads } from "./procedure.ts";

/** A release */
export interface VersionLogEntry {
  /** Numbers separated by "." */
  version: string;
  /** "2026-12-12 10:00" in UTC */
  created?: string;
  /** The changes, in parts that start with their kind: "-New- Tags in search. -Fixed- Dragging over a long folder." */
  message?: string;
  /**
   * Translations of the message by language code. The server sends them because pages don't contain the texts of newer
   * releases.
   */
  translations?: Record<string, string>;
  /** Whether the release belongs to a launch with a name */
  launch?: Flag;
  launch_name?: string;
}

/** How many more requests the command line may make within a period */
export interface Allowance {
  window: "minute" | "hour" | "day";
  remaining: number;
  allowed: number;
  /** When the next period starts: "2026-12-12 10:00:00" in UTC */
  resets_at: string;
}

export interface CommandLineUsage {
  /** At least one allowance is used up, so the command line has to wait */
  exhausted: boolean;
  reading: Allowance[];
  writing: Allowance[];
}

export const status = {
  /** Returns the releases, newest first, each under its index. */
  version_log: reads(
    ["anybody"],
    { offset: whole, limit: whole },
    answers<Answer & { [place: number]: VersionLogEntry; more: Flag }>(),
  ),
  account_usage: reads(["owner"], {}, answers<Answer & { cli_usage: CommandLineUsage }>()),
};
