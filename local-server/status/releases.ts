/** The history of the application's releases, which their makers keep in a file: a JSON list of `VersionLogEntry`. */
import { readFile } from "node:fs/promises";
import { compareVersions, type VersionLogEntry } from "../../shared/protocol/index.ts";

/** No page asks for more at once. */
const MOST = 100;

function isRelease(entry: unknown): entry is VersionLogEntry {
  return typeof entry === "object" && entry !== null && typeof (entry as VersionLogEntry).version === "string";
}

/** Reads the file, from the newest release on. It is read each time: a release is there as soon as it is written down. */
export async function readReleases(file: string): Promise<VersionLogEntry[]> {
  if (!file) return [];
  const list: unknown = JSON.parse(await readFile(file, "utf8"));
  if (!Array.isArray(list) || !list.every(isRelease)) throw new Error(`${file} is no list of releases.`);
  return list.sort((one, other) => compareVersions(one.version, other.version));
}

/** Some of them, as pages get them. */
export async function versionLog(file: string, offset: number, limit: number) {
  const releases = await readReleases(file);
  const end = offset + Math.min(Math.max(limit, 1), MOST);
  const page = releases.slice(offset, end).map(({ created, launch_name, message, translations, version }) => ({
    version,
    ...(created && { created }),
    ...(message && { message }),
    ...(translations && { translations }),
    ...(launch_name && { launch: "true" as const, launch_name }),
  }));
  return { ...page, success: "true" as const, more: end < releases.length ? ("true" as const) : ("false" as const) };
}
