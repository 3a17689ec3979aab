/** What is new in the application, which its makers keep in a file: a JSON list of `NewFeature`. */
import { readFile } from "node:fs/promises";
import { type NewFeature, SEEN_FEATURES } from "../../shared/protocol/index.ts";
import type { Account } from "../access/index.ts";
import type { Database } from "../database/index.ts";
import { readSetting } from "../settings/index.ts";

function timeOf(created: unknown): number {
  return typeof created === "string" ? Date.parse(`${created.replace(" ", "T")}Z`) : Number.NaN;
}

function isFeature(entry: unknown): entry is NewFeature {
  const { created, text, title } = (entry ?? {}) as Partial<NewFeature>;
  return typeof title === "string" && typeof text === "string" && !Number.isNaN(timeOf(created));
}

/** Reads the file, the oldest first. It is read each time: what is new is there as soon as it is written down. */
export async function readNewFeatures(file: string): Promise<NewFeature[]> {
  if (!file) return [];
  const list: unknown = JSON.parse(await readFile(file, "utf8"));
  if (!Array.isArray(list) || !list.every(isFeature)) throw new Error(`${file} is no list of new features.`);
  return list.sort((one, other) => timeOf(one.created) - timeOf(other.created));
}

/** What an account hasn't been told of yet, unless it wants to hear nothing. To whom all is new, nothing is. */
export async function newFeaturesFor(file: string, database: Database, account: Account): Promise<NewFeature[]> {
  if (!file || readSetting(database, account.id, "never_show_new_features")) return [];
  const seen = database.one<{ value: string }>(
    "SELECT value FROM app_data WHERE account = ? AND app_key = ? AND data_key = ?",
    account.id,
    SEEN_FEATURES.app_key,
    SEEN_FEATURES.data_key,
  );
  const last = Math.max(account.created, seen ? timeOf(JSON.parse(seen.value)) || 0 : 0);
  return (await readNewFeatures(file)).filter(({ created }) => timeOf(created) > last);
}
