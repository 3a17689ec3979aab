/** Stores a theme's picture on the server, so that the settings only have to contain its name. */
import { lang } from "../../core/texts/index.ts";
import { callNow, ProcedureError } from "../../server/requests/index.ts";
import { AppState, isPublicPage, settingValue, themeSystemEnabled } from "../../server/state/index.ts";
import { bytesFromBase64, isPlainObject, THEME_BACKGROUND_IMAGE_KEY, type ThemeAsset } from "../file/index.ts";
import { getPrivateThemeSessionKey } from "./context.ts";

/** The picture's hash, by which the server names it; "" if the theme has none */
async function digestOf({ data = "" }: ThemeAsset): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", bytesFromBase64(data));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** The server's answers for pictures, by account and hash. It keeps pictures as long as the account. */
const answered = new Map<string, string>();

/** The setting's value for the background picture, if it has this hash */
function activePicture(digest: string): string | undefined {
  const stored = settingValue(THEME_BACKGROUND_IMAGE_KEY);
  if (typeof stored !== "string" || !stored) return undefined;
  try {
    const picture: unknown = JSON.parse(stored);
    return isPlainObject(picture) && picture["id"] === digest ? stored : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Resolves with the value that the settings store for a theme's picture, and whether the picture had to be uploaded for
 * that. Rejects with a message for the user; without a network, it does so immediately.
 */
export async function assimilateThemeAssetUpdates(asset: ThemeAsset): Promise<{ value: string; isNew: boolean }> {
  const digest = await digestOf(asset);
  const key = `${getPrivateThemeSessionKey()} ${digest}`;
  const known = activePicture(digest) ?? answered.get(key);
  if (known) return { value: known, isNew: false };
  const proc = isPublicPage() ? "web_feed_theme_background_import" : "theme_background_import";
  const post = {
    sync: () => AppState.bookmarks.sync,
    theme_system_enabled: themeSystemEnabled(),
    asset: JSON.stringify(asset),
  };
  try {
    const { background } = await callNow(proc, post, { appliesEvents: true });
    if (!background) throw new Error("Theme background image import did not return background metadata.");
    const value = JSON.stringify(background);
    answered.set(key, value);
    return { value, isNew: true };
  } catch (cause) {
    if (!(cause instanceof ProcedureError)) throw cause;
    const text = cause.isFinal
      ? "[[Dovenix’s server did not accept the picture of this theme. =thpref]]"
      : "[[Dovenix can’t reach its server, which needs to store the picture of this theme. Please try again later. =thpnet]]";
    throw new Error(lang(text), { cause });
  }
}
