/** The words by which client and account server name a kind of client. */

export type ClientPlatform = "desktop-windows" | "desktop-mac" | "";

/** The kind of client that this page is. */
export function clientPlatformSlug(): ClientPlatform {
  const { userAgent } = navigator;
  if (/windows/i.test(userAgent)) return "desktop-windows";
  return /macintosh|mac os x/i.test(userAgent) ? "desktop-mac" : "";
}

/** Brings such a word to its plain form, so that two can be compared. Capital letters are dropped, not lowered. */
export function slugify(text: string | null | undefined): string {
  return (text ?? "").replaceAll("_", "-").replace(/[^a-z0-9-]/g, "");
}
