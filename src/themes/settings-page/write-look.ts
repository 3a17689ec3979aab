/** Exports the current look as a theme file and reads it back, so that invalid files are never saved or shared. */
import { isServerAddress, serverAddress } from "../../core/addresses/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { getPrivateThemeDesktopSettings } from "../apply/index.ts";
import {
  buildThemeFile,
  type CompressedThemeFile,
  clampDisplayToThemes,
  encodeCompressedThemeFile,
  importThemeFileToPendingThemeAsync,
  plainThemeText,
  THEME_BACKGROUND_IMAGE_KEY,
  type ThemeFileWriteOptions,
} from "../file/index.ts";
import { buildThemeApplyReport, localApplyResult, summarizeThemeValidation, type ThemeApplyReport } from "./report.ts";
import { convertThemeForPage } from "./staged-theme.ts";
import { backgroundPicture } from "./theme-choices.ts";

/** The version, set by the build */
declare const __APP_VERSION__: string;

export interface WrittenLook {
  /** For a download */
  fileName: string;
  file: CompressedThemeFile;
  report: ThemeApplyReport;
}

/** The origin of the file, included in every export */
export function themeGeneratorContext(): Pick<
  ThemeFileWriteOptions,
  "appVersion" | "generatorApp" | "generatorPlatform"
> {
  return {
    appVersion: __APP_VERSION__,
    generatorApp: isOutsideDesktop ? "dovenix-web" : "dovenix-desktop",
    generatorPlatform: isOutsideDesktop ? "web" : "electron",
  };
}

/**
 * The picture at an address of our server. Bypasses the cache, whose copy may not be readable after the page has shown
 * it. Rejects with a message for the user.
 */
export async function fetchPicture(address: string): Promise<Blob> {
  const response = await fetch(address, { cache: "reload" }).catch(() => undefined);
  if (!response?.ok) throw new Error(lang("[[The picture behind your lists can’t be read right now. =tsppic]]"));
  return response.blob();
}

function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(String(reader.result)));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("The picture can't be read.")));
    reader.readAsDataURL(file);
  });
}

/**
 * The account's own picture, which no other server has. Photos of a service are only referred to in the file, with
 * their author.
 */
async function ownPicture(): Promise<string | undefined> {
  const { full = "", link, photographer } = backgroundPicture();
  if (!full || link || photographer || !URL.canParse(full, serverAddress)) return undefined;
  const address = new URL(full, serverAddress).href;
  return isServerAddress(address) ? readAsDataUrl(await fetchPicture(address)) : undefined;
}

/** Rejects if the account's picture can't be loaded, because the look would be incomplete without it. */
export async function writeCurrentLook(
  name: string,
  { description = "", isPrivate = false }: { description?: string; isPrivate?: boolean } = {},
): Promise<WrittenLook> {
  const isPublic = isPublicPage();
  const background = await ownPicture();
  const desktopSettings = isPublic ? undefined : await getPrivateThemeDesktopSettings();
  const display = clampDisplayToThemes({ ...account.settings.display });
  // The file contains the picture itself, so its address isn't needed and stays private.
  if (background) delete display[THEME_BACKGROUND_IMAGE_KEY];
  const written = buildThemeFile(
    { display },
    {
      ...themeGeneratorContext(),
      name: plainThemeText(name),
      description: plainThemeText(description),
      ...(desktopSettings && { desktopSettings }),
      ...(background && { assets: { background } }),
    },
  );
  const file = await encodeCompressedThemeFile(written.theme);
  const imported = await importThemeFileToPendingThemeAsync(file.base64);
  const { compressedBytes: fileBytes, format: compression, jsonBytes } = file;
  const { fileName, ok, theme, warnings } = written;
  const sizes = { fileBytes, jsonBytes, compression };
  const summary = summarizeThemeValidation(imported);
  const { errorCount, warningCount } = summary;
  const status = summary.ok ? "validated" : "failed";
  const report = buildThemeApplyReport({
    export: isPrivate
      ? { ok, status: "private-saved-theme", ...sizes, warningCount: warnings.length, warnings }
      : { ok, status: "exported", fileName, ...sizes, theme, warnings },
    validation: summary,
    import: isPrivate ? { ok: summary.ok, status, errorCount, warningCount } : imported,
    conversion: convertThemeForPage(imported, isPublic),
    apply: localApplyResult("The look was written to a file. Nothing was applied."),
  });
  return { fileName, file, report };
}
