/** The built-in themes: their list, and the addresses of their files and pictures */
import catalog from "../../assets/themes/catalog.json";
import { isPlainObject, type PlainObject } from "../file/index.ts";
import {
  allowActions,
  cleanLine,
  readTags,
  readTargets,
  type ThemeLibraryEntry,
  type ThemeTarget,
  themeIdOf,
} from "./entry.ts";
import { packagedAssets } from "./packaged-assets.ts";

export interface CuratedThemeGroup {
  id: string;
  name: string;
  description: string;
  /** Themes are sorted by this number, lowest first. */
  order: number;
}

export interface CuratedThemeEntry extends ThemeLibraryEntry {
  source: "curated";
  /** The path of its file in the folder of built-in themes; "" if it isn't available */
  themePath: string;
  previewPath: string;
  group: string;
  order: number;
  /** Its position in the original list */
  manifestIndex: number;
  unavailableReason: string;
  isDefault: boolean;
  isFirstRun: boolean;
}

export interface CuratedThemeManifest {
  version: number;
  /** "" if there are no themes */
  defaultThemeId: string;
  /** The theme that is offered to new accounts first */
  firstRunThemeId: string;
  groups: CuratedThemeGroup[];
  themes: CuratedThemeEntry[];
}

const FOLDER = "src/assets/themes/";
const DEFAULT_THEME = "vanilla";
const DEFAULT_GROUP = "featured";
/** Where a theme can be used if it doesn't say so itself */
export const COMMON_TARGETS: readonly ThemeTarget[] = ["web", "desktop", "public"];

function recordsOf(list: unknown): [record: PlainObject, place: number][] {
  if (!Array.isArray(list)) return [];
  return list.flatMap((record: unknown, place) => (isPlainObject(record) ? [[record, place]] : []));
}

function orderOf(value: unknown, place: number): number {
  const order = Number.parseInt(String(value), 10);
  return order >= 0 ? order : place + 1;
}

function readGroup([record, place]: [PlainObject, number]): CuratedThemeGroup[] {
  const id = themeIdOf(record["id"]);
  if (!id) return [];
  return [
    {
      id,
      name: cleanLine(record["name"] || id, 80),
      description: cleanLine(record["description"], 160),
      order: orderOf(record["order"], place),
    },
  ];
}

function readTheme([record, place]: [PlainObject, number]): CuratedThemeEntry[] {
  const id = themeIdOf(record["id"]);
  if (!id) return [];
  const { theme } = record;
  const themePath = cleanLine(typeof theme === "string" ? theme : `${id}/theme.dnv`, 160);
  const description = themePath ? "Curated Dovenix theme." : "Curated theme data is unavailable.";
  return [
    {
      id,
      source: "curated",
      name: cleanLine(record["name"] || id, 80),
      description: cleanLine(record["description"] || description, 160),
      themePath,
      previewPath: cleanLine(record["thumbnail"] || record["screenshot"], 160),
      group: themeIdOf(record["group"] || record["category"]) || DEFAULT_GROUP,
      order: orderOf(record["order"], place),
      manifestIndex: place,
      metadata: {
        attribution: cleanLine(record["attribution"], 160),
        compatibility: readTargets(record["compatibility"], COMMON_TARGETS),
        tags: readTags(record["tags"], 8),
      },
      privacy: { scope: "public", storage: "packaged" },
      state: themePath ? "ready" : "unavailable",
      unavailableReason: themePath ? "" : "The file of this theme is missing.",
      actions: themePath ? allowActions("preview", "apply") : allowActions(),
      isDefault: false,
      isFirstRun: false,
    },
  ];
}

/**
 * Completes and sorts a list of themes. Missing or invalid values get their defaults; themes without an id are left
 * out.
 */
export function normalizeCuratedThemeManifest(raw: unknown = {}): CuratedThemeManifest {
  const outer = isPlainObject(raw) ? raw : {};
  const inner = outer["default"];
  const manifest = isPlainObject(inner) && Array.isArray(inner["themes"]) ? inner : outer;

  const groups = recordsOf(manifest["groups"]).flatMap(readGroup);
  groups.sort((one, other) => one.order - other.order);
  if (!groups.some(({ id }) => id === DEFAULT_GROUP)) {
    groups.unshift({ id: DEFAULT_GROUP, name: "Featured", description: "Core Dovenix themes.", order: 0 });
  }
  const themes = recordsOf(manifest["themes"]).flatMap(readTheme);
  themes.sort((one, other) => one.order - other.order);

  const firstListed = (...ids: unknown[]) =>
    ids.map(themeIdOf).find((id) => themes.some((theme) => theme.id === id)) ?? themes[0]?.id ?? "";
  const defaultThemeId = firstListed(manifest["defaultThemeId"], DEFAULT_THEME);
  const firstRunThemeId = firstListed(manifest["firstRunThemeId"], defaultThemeId);
  return {
    version: Number(manifest["version"]) || 1,
    defaultThemeId,
    firstRunThemeId,
    groups,
    themes: themes.map((theme) => ({
      ...theme,
      isDefault: theme.id === defaultThemeId,
      isFirstRun: theme.id === firstRunThemeId,
    })),
  };
}

/** The themes of this release. If a fetch function is passed, loads the list that the page's origin serves now. */
export async function loadCuratedThemeManifest(fetchFile?: typeof fetch): Promise<CuratedThemeManifest> {
  if (!fetchFile) return normalizeCuratedThemeManifest(catalog);
  const address = resolveCuratedAssetUrl("catalog.json");
  const response = await fetchFile(address, { credentials: "same-origin", cache: "no-cache" });
  if (!response?.ok) throw new Error("The list of themes can't be loaded.");
  return normalizeCuratedThemeManifest(await response.json());
}

/** The theme with this id, in any spelling */
export function findCuratedTheme(
  manifest: Pick<CuratedThemeManifest, "themes"> | null | undefined,
  id: unknown,
): CuratedThemeEntry | null {
  const wanted = themeIdOf(id);
  return manifest?.themes?.find((theme) => theme.id === wanted) ?? null;
}

/** The theme that is offered to new accounts first */
export function getFirstRunCuratedTheme(manifest: CuratedThemeManifest | null | undefined): CuratedThemeEntry | null {
  return (
    findCuratedTheme(manifest, manifest?.firstRunThemeId) ??
    findCuratedTheme(manifest, manifest?.defaultThemeId) ??
    manifest?.themes?.[0] ??
    null
  );
}

/** The address for a path of the built-in themes. Absolute addresses don't change. */
export function resolveCuratedAssetUrl(path: unknown): string {
  const text = String(path ?? "").trim();
  if (!text || /^(?:https?:\/\/|\/\/|data:|blob:)/i.test(text)) return text;
  const rest = text.replace(/^\/+/, "");
  const key = rest.startsWith(FOLDER) ? rest.slice(FOLDER.length) : rest;
  return packagedAssets.get(key) ?? `/${FOLDER}${key}`;
}

/** The address of a theme's file; "" if it has none */
export function getCuratedThemeFileUrl(
  theme: Partial<Pick<CuratedThemeEntry, "id" | "themePath">> | null | undefined,
): string {
  return resolveCuratedAssetUrl(theme?.themePath);
}

/** The address of its picture; "" if it has none */
export function getCuratedThemePreviewUrl(theme: Pick<ThemeLibraryEntry, "previewPath"> | null | undefined): string {
  return resolveCuratedAssetUrl(theme?.previewPath);
}
