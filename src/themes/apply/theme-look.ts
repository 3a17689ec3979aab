/** From a theme's file to a look that `changeLook` takes. */
import { lang } from "../../core/texts/index.ts";
import { convertPendingThemeToPrivateSettings, importThemeFileToPendingThemeAsync } from "../file/index.ts";
import type { NewLook, ThemeSelection } from "./look.ts";

/** Checks a file, in whatever form, and turns it into the whole look that it stands for. Rejects with a text for people. */
export async function readThemeLook(file: Uint8Array | string, selection: ThemeSelection): Promise<NewLook> {
  const { errors, pendingTheme } = await importThemeFileToPendingThemeAsync(file);
  const { updates } = convertPendingThemeToPrivateSettings(pendingTheme);
  if (updates) return { updates, selection };
  console.warn("[Dovenix Theme] The file holds no theme that can be used.", errors[0]?.code, errors[0]?.field);
  throw new Error(lang("[[This theme can't be read. =thlrea]]"));
}

/** The same for one of the themes that come with the application. */
export async function fetchThemeLook(address: string, selection: ThemeSelection): Promise<NewLook> {
  const response = await fetch(address, { credentials: "same-origin", cache: "no-cache" });
  if (!response.ok) throw new Error(lang("[[This theme can't be loaded. =thlloa]]"));
  return readThemeLook(new Uint8Array(await response.arrayBuffer()), selection);
}
