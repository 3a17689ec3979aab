/** Converts a theme file to a look for `changeLook`. */
import { lang } from "../../core/texts/index.ts";
import { convertPendingThemeToPrivateSettings, importThemeFileToPendingThemeAsync } from "../file/index.ts";
import type { NewLook, ThemeSelection } from "./look.ts";

/** Checks a theme file of any format, and converts it to a complete look. Rejects with a message for the user. */
export async function readThemeLook(file: Uint8Array | string, selection: ThemeSelection): Promise<NewLook> {
  const { errors, pendingTheme } = await importThemeFileToPendingThemeAsync(file);
  const { updates } = convertPendingThemeToPrivateSettings(pendingTheme);
  if (updates) return { updates, selection };
  console.warn("[Dovenix Theme] The file contains no usable theme.", errors[0]?.code, errors[0]?.field);
  throw new Error(lang("[[This theme can’t be read. =thlrea]]"));
}

/** The same for a built-in theme */
export async function fetchThemeLook(address: string, selection: ThemeSelection): Promise<NewLook> {
  const response = await fetch(address, { credentials: "same-origin", cache: "no-cache" });
  if (!response.ok) throw new Error(lang("[[This theme can’t be loaded. =thlloa]]"));
  return readThemeLook(new Uint8Array(await response.arrayBuffer()), selection);
}
