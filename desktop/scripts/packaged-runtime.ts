/**
 * Which build of Electron a release contains. Protected media requires one with the content-decryption component.
 * `DOVENIX_DESKTOP_RUNTIME` is the path of a JSON file that describes such a build. Without it, the standard build of
 * the installed version is used.
 */
import { readFileSync } from "node:fs";

export interface PackagedRuntime {
  version: string;
  /** The base address of the archives, to which the version is added. Defaults to the one of the packager. */
  mirror?: string;
  /** SHA-256 by name of the archive. The packager stops if an archive isn't listed or has another checksum. */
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

/**
 * Returns the described build of Electron for applications that update themselves. Stores only accept the standard one.
 */
export function getPackagedRuntime(distribution: string, env: NodeJS.ProcessEnv = process.env): PackagedRuntime {
  const file = env["DOVENIX_DESKTOP_RUNTIME"];
  if (!file || distribution !== "direct") return standardRuntime();
  const { version, mirror, checksums } = readRecord(file);
  if (typeof version !== "string" || typeof mirror !== "string" || !/^https:/.test(mirror) || !checksums) {
    throw new Error(`${file} must have a version, an https mirror and the checksums of the runtime.`);
  }
  return { version, mirror, checksums: checksums as Record<string, string> };
}
