/** The options that all release commands have. */

/** Returns the value of an option, or undefined if it is missing or empty. */
export function readOption(args: readonly string[], name: string): string | undefined {
  const place = args.indexOf(name);
  return place < 0 ? undefined : args[place + 1] || undefined;
}

/** Returns the platform for which this machine creates packages by default. */
export function hostPlatform(): "mac" | "win" {
  return process.platform === "win32" ? "win" : "mac";
}
