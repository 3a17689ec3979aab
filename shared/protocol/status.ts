/** What the application tells about itself and the account: its releases, and what the command line may still do. */
import { type Answer, answers, type Flag } from "./answer.ts";
import { whole } from "./fields.ts";
import { reads } from "./procedure.ts";

/** One release, as its makers describe it. */
export interface VersionLogEntry {
  /** Numbers with "." between them. */
  version: string;
  /** "2026-12-12 10:00", in UTC. */
  created?: string;
  /** What is new, in parts that begin with their kind: "-New- Tags in search. -Fixed- Dragging over a long folder." */
  message?: string;
  /** The same in other languages, by their codes. They come with it: pages don't know the texts of a release that is newer than they are. */
  translations?: Record<string, string>;
  /** The release belongs to a launch that has a name. */
  launch?: Flag;
  launch_name?: string;
}

/** So often the command line may still call within a window of time. */
export interface Allowance {
  window: "minute" | "hour" | "day";
  remaining: number;
  allowed: number;
  /** When the window starts again: "2026-12-12 10:00:00", in UTC. */
  resets_at: string;
}

export interface CommandLineUsage {
  /** It has to wait for at least one of them. */
  exhausted: boolean;
  reading: Allowance[];
  writing: Allowance[];
}

export const status = {
  /** The releases from the newest on, each under its number in the answer. */
  version_log: reads(
    ["anybody"],
    { offset: whole, limit: whole },
    answers<Answer & { [place: number]: VersionLogEntry; more: Flag }>(),
  ),
  account_usage: reads(["owner"], {}, answers<Answer & { cli_usage: CommandLineUsage }>()),
};
