/** Information about the application and the account */
import type { Handlers } from "../call/index.ts";
import { commandLineUsage } from "./command-line-usage.ts";
import { versionLog } from "./releases.ts";

export { readReleases } from "./releases.ts";

/** `releases` is the file with the releases. Without it, there are none. */
export const statusProcedures = (releases: string) =>
  ({
    version_log: ({ limit, offset }) => versionLog(releases, offset, limit),
    account_usage: (_fields, { account, database, now }) => ({
      success: "true",
      cli_usage: commandLineUsage(database, account.id, now),
    }),
  }) satisfies Partial<Handlers>;
