/**
 * The rules for bookmarks whose address is code: what such an address is, and whether it may run. Pages and the account
 * server share them; `script-bookmarks.ts` applies them to the open page.
 */

/** Where bookmarks may run their code without a question. */
export interface ScriptBookmarkSettings {
  /** In the user's own bookmarks. */
  ownEnabled: boolean;
  /** In the bookmarks of public collections. */
  publicEnabled: boolean;
}

export interface ScriptBookmarkVerdict {
  isJavaScript: boolean;
  allowed: boolean;
  /** Always false: the caller asks. */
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

/** Whether an address is code. Browsers skip the same characters when they read one. */
export function isScriptUrl(address: unknown): boolean {
  return /^javascript:/i.test(
    String(address ?? "")
      // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what hides such an address.
      .replace(/^[\u0000-\u0020]+/, "")
      .replace(/[\t\n\r]/g, ""),
  );
}

/** Settings from whatever a server or the device has kept of them. */
export function normalizeScriptBookmarkSettings(raw: unknown): ScriptBookmarkSettings {
  const { ownEnabled, enabled, publicEnabled } = (raw ?? {}) as Record<string, unknown>;
  const isOn = (value: unknown) => value === true || value === 1 || value === "1";
  return { ownEnabled: isOn(ownEnabled ?? enabled), publicEnabled: isOn(publicEnabled) };
}

/** Whether an address may be opened. `automatic`: nobody has clicked it, so code never runs. */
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
