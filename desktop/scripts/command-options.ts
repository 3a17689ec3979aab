/** The options that the release commands share. */

/** The text after an option's name; nothing when the option is missing, empty or the last argument. */
export function readOption(args: readonly string[], name: string): string | undefined {
  const place = args.indexOf(name);
  return place < 0 ? undefined : args[place + 1] || undefined;
}

/** The platform that this machine packages for when it isn't told one. */
export function hostPlatform(): "mac" | "win" {
  return process.platform === "win32" ? "win" : "mac";
}
