/**
 * Rules for bookmarks whose address is JavaScript: how to recognize them, and whether they may run. Shared by pages and
 * the account server; `script-bookmarks.ts` applies them in the open page.
 */

/** Where bookmarks may run scripts without asking */
export interface ScriptBookmarkSettings {
  /** In the user's own bookmarks */
  ownEnabled: boolean;
  /** In the bookmarks of public collections */
  publicEnabled: boolean;
}

export interface ScriptBookmarkVerdict {
  isJavaScript: boolean;
  allowed: boolean;
  /** Always false, because the caller asks */
  requiresConfirmation: boolean;
  reason:
    | "not-script"
    | "own-automatic"
    | "public-automatic"
    | "own-enabled"
    | "public-enabled"
    | "own-disabled"
    | "public-disabled";
}

export const defaultScriptBookmarkSettings: Readonly<ScriptBookmarkSettings> = Object.freeze({
  ownEnabled: false,
  publicEnabled: false,
});

/** Whether an address is a script. Ignores the same characters as browsers. */
export function isScriptUrl(address: unknown): boolean {
  return /^javascript:/i.test(
    String(address ?? "")
      // biome-ignore lint/suspicious/noControlCharactersInRegex: these characters can hide such an address.
      .replace(/^[\u0000-\u0020]+/, "")
      .replace(/[\t\n\r]/g, ""),
  );
}

/** Returns valid settings, whatever a server or the device has stored. */
export function normalizeScriptBookmarkSettings(raw: unknown): ScriptBookmarkSettings {
  const { ownEnabled, enabled, publicEnabled } = (raw ?? {}) as Record<string, unknown>;
  const isOn = (value: unknown) => value === true || value === 1 || value === "1";
  return { ownEnabled: isOn(ownEnabled ?? enabled), publicEnabled: isOn(publicEnabled) };
}

/** Whether an address may be opened. With `automatic`, the user hasn't clicked it, so scripts never run. */
export function scriptBookmarkDecision({
  url,
  enabled = false,
  automatic = false,
  publicCollection = false,
}: {
  url: string;
  enabled?: boolean;
  automatic?: boolean;
  publicCollection?: boolean;
}): ScriptBookmarkVerdict {
  const isJavaScript = isScriptUrl(url);
  const whose = publicCollection ? "public" : "own";
  const allowed = !isJavaScript || (enabled && !automatic);
  const why = automatic ? "automatic" : enabled ? "enabled" : "disabled";
  return {
    isJavaScript,
    allowed,
    requiresConfirmation: false,
    reason: isJavaScript ? `${whose}-${why}` : "not-script",
  };
}
