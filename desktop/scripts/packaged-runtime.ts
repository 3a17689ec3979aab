/**
 * Which build of the platform's runtime a release carries. Protected media need one with the content-decryption
 * component; `DOVENIX_DESKTOP_RUNTIME` names a JSON file that describes such a build. Without it the release carries
 * the standard runtime of the version that the project depends on.
 */
import { readFileSync } from "node:fs";

export interface PackagedRuntime {
  version: string;
  /** The address that the version's folder of archives follows; the packager's default when it is missing. */
  mirror?: string;
  /** SHA-256 by archive name. An archive that isn't listed, or is another, stops the packager. */
  checksums: Record<string, string>;
}

function readRecord(path: string | URL): Record<string, unknown> {
  return JSON.parse(readFileSync(path, "utf8"));
}

function standardRuntime(): PackagedRuntime {
  return {
    version: String(readRecord("node_modules/electron/package.json")["version"]),
    checksums: readRecord("node_modules/electron/checksums.json") as Record<string, string>,
  };
}

/** The described runtime for builds that update themselves; stores accept the standard one only. */
export function getPackagedRuntime(distribution: string, env: NodeJS.ProcessEnv = process.env): PackagedRuntime {
  const file = env["DOVENIX_DESKTOP_RUNTIME"];
  if (!file || distribution !== "direct") return standardRuntime();
  const { version, mirror, checksums } = readRecord(file);
  if (typeof version !== "string" || typeof mirror !== "string" || !/^https:/.test(mirror) || !checksums) {
    throw new Error(`${file} must have a version, an https mirror and the checksums of the runtime.`);
  }
  return { version, mirror, checksums: checksums as Record<string, string> };
}
