/**
 * The history of the application's releases, which its developers maintain in a file: a JSON array of `VersionLogEntry`
 */
import { readFile } from "node:fs/promises";
import { compareVersions, type VersionLogEntry } from "../../shared/protocol/index.ts";

/** The maximum number per request */
const MAX_RELEASES = 100;

function isRelease(entry: unknown): entry is VersionLogEntry {
  return typeof entry === "object" && entry !== null && typeof (entry as VersionLogEntry).version === "string";
}

/** Reads the file, newest release first. It is read each time, so that new entries appear immediately. */
export async function readReleases(file: string): Promise<VersionLogEntry[]> {
  if (!file) return [];
  const list: unknown = JSON.parse(await readFile(file, "utf8"));
  if (!Array.isArray(list) || !list.every(isRelease)) throw new Error(`${file} doesn't contain a list of releases.`);
  return list.sort((one, other) => compareVersions(one.version, other.version));
}

/** Some of them, in the form in which pages receive them */
export async function versionLog(file: string, offset: number, limit: number) {
  const releases = await readReleases(file);
  const end = offset + Math.min(Math.max(limit, 1), MAX_RELEASES);
  const page = releases.slice(offset, end).map(({ created, launch_name, message, translations, version }) => ({
    version,
    ...(created && { created }),
    ...(message && { message }),
    ...(translations && { translations }),
    ...(launch_name && { launch: "true" as const, launch_name }),
  }));
  return { ...page, success: "true" as const, more: end < releases.length ? ("true" as const) : ("false" as const) };
}
