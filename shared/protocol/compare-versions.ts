/** Compares versions such as "6.0.10" by their numbers. */

function versionNumbers(version: string | null | undefined): number[] {
  return (version ?? "").split(".").map((part) => Number.parseInt(part, 10) || 0);
}

/** Returns 1 if `latest` is newer than `current`, -1 if it is older, and 0 if they are equal. */
export function compareVersions(current: string | null | undefined, latest: string | null | undefined): number {
  const installed = versionNumbers(current);
  const offered = versionNumbers(latest);
  for (let place = 0; place < Math.max(installed.length, offered.length); place++) {
    const difference = (offered[place] ?? 0) - (installed[place] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}
