/** The new features of the application, which its developers maintain in a file: a JSON array of `NewFeature` */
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

/** Reads the file, oldest first. It is read each time, so that new entries appear immediately. */
export async function readNewFeatures(file: string): Promise<NewFeature[]> {
  if (!file) return [];
  const list: unknown = JSON.parse(await readFile(file, "utf8"));
  if (!Array.isArray(list) || !list.every(isFeature))
    throw new Error(`${file} doesn't contain a list of new features.`);
  return list.sort((one, other) => timeOf(one.created) - timeOf(other.created));
}

/**
 * The features that an account hasn't seen yet, unless it doesn't want to see any. For a new account, none counts as
 * new.
 */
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
