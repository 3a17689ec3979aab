/** The names by which client and account server refer to kinds of clients */

export type ClientPlatform = "desktop-windows" | "desktop-mac" | "";

/** The kind of client that this page is */
export function clientPlatformSlug(): ClientPlatform {
  const { userAgent } = navigator;
  if (/windows/i.test(userAgent)) return "desktop-windows";
  return /macintosh|mac os x/i.test(userAgent) ? "desktop-mac" : "";
}

/** Normalizes a name for comparisons. Capital letters are removed, not converted. */
export function slugify(text: string | null | undefined): string {
  return (text ?? "").replaceAll("_", "-").replace(/[^a-z0-9-]/g, "");
}
