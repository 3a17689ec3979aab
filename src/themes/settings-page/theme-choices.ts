/** The themes that can be chosen on this page, and the names of themes and of the current look in its language */
import { serverAddress } from "../../core/addresses/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { lang } from "../../core/texts/index.ts";
import { isPublicPage, settingValue } from "../../server/state/index.ts";
import { currentSelection, type ThemeSelection } from "../apply/index.ts";
import { isPlainObject, THEME_BACKGROUND_IMAGE_KEY } from "../file/index.ts";
import {
  CURRENT_LOOK,
  getCuratedThemePreviewUrl,
  localizeCuratedTheme,
  SAVED_THEME_DESCRIPTION,
  type ThemeLibraryEntry,
  type ThemeLibraryState,
  type ThemePickerTab,
  type ThemeTarget,
} from "../library/index.ts";
import { sketchLook } from "./look-sketch.ts";

/** Where the page runs, in the terms of a theme's targets */
export function themeRuntimeKind(): ThemeTarget {
  if (isPublicPage()) return "public";
  return isOutsideDesktop ? "web" : "desktop";
}

/** Only built-in themes are limited to certain targets. */
export function isThemeEntryCompatible({ metadata, source }: ThemeLibraryEntry, kind = themeRuntimeKind()): boolean {
  const { compatibility } = metadata;
  if (source !== "curated" || !compatibility.length) return true;
  return compatibility.includes(kind) || (kind === "public" && compatibility.includes("web"));
}

/** The address of a theme's picture; "" if it has none */
export function themeEntryPreviewUrl(entry: ThemeLibraryEntry | null | undefined): string {
  if (entry?.previewDataUrl) return entry.previewDataUrl;
  if (!entry?.previewPath) return "";
  return entry.source === "curated" ? getCuratedThemePreviewUrl(entry) : entry.previewPath;
}

/** Translates the library's own texts into the language of the page. */
export function localizeThemeLibraryState(state: ThemeLibraryState): ThemeLibraryState {
  const { curated, current } = state;
  return {
    ...state,
    current: {
      ...current,
      name: lang("[[Your own look =tspown]]"),
      description: lang("[[Your current look. =tspcur]]"),
    },
    curated: { ...curated, themes: curated.themes.map(localizeCuratedTheme) },
  };
}

/** The entry for a selection; undefined if there is none */
export function findThemeEntry(
  { curated, current, imported, userSaved }: ThemeLibraryState,
  { id, source }: { source: string; id: string },
): ThemeLibraryEntry | undefined {
  if (source === CURRENT_LOOK) return current;
  if (source === "imported") return imported ?? undefined;
  const lists: Record<string, readonly ThemeLibraryEntry[]> = {
    curated: curated.themes,
    "user-saved": userSaved.themes,
  };
  return lists[source]?.find((theme) => theme.id === id);
}

/** The theme in use. Accounts that have never chosen one have the theme of their first steps. */
export function activeTheme(): ThemeSelection {
  const first = settingValue("firstRunThemeId");
  if (settingValue("selectedThemeSource") || isPublicPage() || !first) return currentSelection();
  return { source: "curated", id: String(first) };
}

/** The name of the current look */
export function currentLookName(state: ThemeLibraryState): string {
  const worn = activeTheme();
  if (worn.source === "customized") return state.current.name;
  const entry = findThemeEntry(state, worn);
  if (entry) return entry.name;
  if (worn.source === "imported") return lang("[[Theme from a file =tspfil]]");
  return worn.source === "user-saved" ? lang("[[Saved Theme =thm113]]") : state.current.name;
}

/** The background picture, as the settings store it */
export function backgroundPicture(): Record<string, string> {
  try {
    const picture: unknown = JSON.parse(String(settingValue(THEME_BACKGROUND_IMAGE_KEY) || "null"));
    const texts = Object.entries(isPlainObject(picture) ? picture : {}).filter(
      ([, value]) => typeof value === "string",
    );
    return Object.fromEntries(texts) as Record<string, string>;
  } catch {
    return {};
  }
}

/** The address of a picture of the current look */
export function currentLookPicture(state: ThemeLibraryState): string {
  const entry = findThemeEntry(state, activeTheme());
  if (entry?.source === "curated") return themeEntryPreviewUrl(entry);
  const { full, medium } = backgroundPicture();
  const address = medium || full;
  if (address && URL.canParse(address, serverAddress)) return new URL(address, serverAddress).href;
  return themeEntryPreviewUrl(entry) || sketchLook();
}

/** The themes of one source that the picker offers */
export function pickerThemesForTab(
  state: ThemeLibraryState,
  source: "curated" | "user-saved",
  kind = themeRuntimeKind(),
): ThemeLibraryEntry[] {
  const themes: readonly ThemeLibraryEntry[] = source === "curated" ? state.curated.themes : state.userSaved.themes;
  return themes
    .filter((theme) => theme.state !== "unavailable" && theme.actions.apply && isThemeEntryCompatible(theme, kind))
    .map((theme) =>
      theme.description === SAVED_THEME_DESCRIPTION
        ? { ...theme, description: lang("[[Only in your account. =tsppri]]") }
        : theme,
    );
}

/** The picker's tabs. For the schedule, `chosen` is the theme of a rule. */
export function buildThemePickerTabs(
  state: ThemeLibraryState,
  chosen?: { source: string; id: string },
): ThemePickerTab<ThemeLibraryEntry>[] {
  const worn = activeTheme();
  const preferred = (source: string) =>
    chosen?.source === source ? chosen.id : worn.source === source ? worn.id : undefined;
  const tab = (
    id: "curated" | "user-saved",
    label: string,
    fallback: string,
    emptyText: string,
  ): ThemePickerTab<ThemeLibraryEntry> => {
    const themes = pickerThemesForTab(state, id);
    const find = (wanted: string | undefined) => themes.find((theme) => theme.id === wanted);
    const theme = find(preferred(id)) ?? find(fallback) ?? themes[0] ?? null;
    const copy = chosen
      ? lang("[[Your look will switch to it automatically at that time. =tspsco]]")
      : lang("[[Background, lists, picture and window change together. You can go back any time. =thpcop]]");
    return { id, label: lang(label), themes, selectedThemeId: theme?.id ?? "", defaultTheme: theme, copy, emptyText };
  };
  const none =
    state.userSaved.status === "error"
      ? "[[Your themes can’t be loaded right now. Please try again later. =thuoff]]"
      : "[[No saved themes yet. Save your look on the Themes page. =tspnon]]";
  const curated = tab("curated", "[[Dovenix Themes =thm103]]", state.curated.defaultThemeId, "");
  // Collections have no saved themes.
  return isPublicPage() ? [curated] : [curated, tab("user-saved", "[[My Themes =thm104]]", "", lang(none))];
}
