/** What is stored about an account's keys and its latest conversion, in the form in which pages receive it */
import type { AccountKeys, ConversionRecord, ConversionRefusal } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import { type AccountCall, encryptionChanged, Refusal } from "../call/index.ts";
import type { Database } from "../database/index.ts";

export interface Conversion {
  account: number;
  id: string;
  phase: "converting" | "paused" | "done";
  outcome: "" | "completed" | "rolled_back";
  /** Items and icons */
  processed: number;
  total: number;
  source_ete_index: number;
  source_key_check: string;
  /** The number of the event that has announced it */
  switched: number;
}

/** Polling is cheap, but an account may be open in many windows. */
const POLL_DELAY = 2000;

/** The account's latest conversion, even if it has ended */
export function latestConversion(database: Database, account: number): Conversion | undefined {
  return database.one<Conversion>("SELECT * FROM conversion WHERE account = ?", account);
}

function recordOf({ id, outcome, phase, processed, source_ete_index, total }: Conversion): ConversionRecord {
  return {
    id,
    phase,
    ...(outcome && { outcome }),
    processed,
    total,
    source_ete_index,
    poll_delay: POLL_DELAY,
    ...(phase !== "done" && { may_cancel: "true", may_pause: "true" }),
  };
}

export function keysOf({ ete_index, hash, key_check, key_check_old }: Account): AccountKeys {
  return { hash, ete_index, key_check, key_check_old };
}

/** The state that every answer about a conversion includes */
export function stateOf(database: Database, account: Account): { conversion?: ConversionRecord; account: AccountKeys } {
  const conversion = latestConversion(database, account.id);
  return { ...(conversion && { conversion: recordOf(conversion) }), account: keysOf(account) };
}

/** Returns the running conversion of an account, for loads and pings; undefined if there is none. */
export function currentConversion(database: Database, account: Account): ConversionRecord | undefined {
  return account.converting ? stateOf(database, account).conversion : undefined;
}

/** The flags in the settings' group `security` for an account that is being converted */
export function securityFlags({ converting, ete_index }: Account): Record<string, 1> {
  return converting ? { [ete_index ? "endToEndEncrypting" : "endToEndDecrypting"]: 1 } : {};
}

/** Refuses a request, and includes the state of the account's conversion. */
export function refusal(
  { database }: Pick<AccountCall, "database">,
  account: Account,
  reason: { error: string; code: string; refresh_required?: true },
): Refusal {
  const answer: ConversionRefusal = { success: "false", ...reason, ...stateOf(database, account) };
  return new Refusal(answer);
}

/** Refuses a request that is only possible during a conversion. */
export function notRunningRefusal(call: Pick<AccountCall, "database">, account: Account): Refusal {
  const error = "[[This conversion was paused or ended in another window. =enc8s3]]";
  return refusal(call, account, { error, code: "not_converting" });
}

/**
 * The conversion that a request continues. Refuses a request for another one, or if the conversion has ended or is
 * paused.
 */
export function requireRunning(call: Pick<AccountCall, "database">, account: Account, id: string): Conversion {
  const conversion = latestConversion(call.database, account.id);
  if (conversion?.id === id && conversion.phase === "converting") return conversion;
  throw notRunningRefusal(call, account);
}

/** Refuses a page whose data of the account is outdated, so that it reloads. */
export function outdatedTreeRefusal(call: Pick<AccountCall, "database">, account: Account): Refusal {
  const { code = "", error = "" } = encryptionChanged().answer;
  return refusal(call, account, { error, code, refresh_required: true });
}
