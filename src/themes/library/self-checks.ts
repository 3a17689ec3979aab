/** Checks the library's functions, as part of the self-test on the settings page. */
import { COMMON_TARGETS, normalizeCuratedThemeManifest } from "./catalog.ts";
import { cleanLine, type ThemeLibraryEntry, type ThemeTarget } from "./entry.ts";
import {
  checkSavedThemeLimit,
  createImportedThemeEntry,
  createThemeLibraryState,
  normalizeSavedThemeEntry,
  renameSavedThemeEntry,
  SAVED_THEME_LIMIT,
  upsertSavedThemeEntry,
} from "./library.ts";

export interface ThemeSelfCheck {
  name: string;
  ok: boolean;
  /**
   * The values that the check has looked at, so that a failure shows what was found instead.
   */
  details: object;
}

/**
 * The record type demands a label for each target, so a new target doesn't compile until it has
 * one here.
 */
const TARGET_LABELS: Readonly<Record<ThemeTarget, string>> = {
  web: "Web app",
  desktop: "Desktop app",
  extension: "Browser extension",
  mobile: "Mobile apps",
  public: "Public Collections",
};
/**
 * The self-test expects the text for a saved theme to start with "Private", so keep that beginning
 * when changing the wording.
 */
const STORAGE_LABELS: Readonly<Record<ThemeLibraryEntry["privacy"]["storage"], string>> = {
  packaged: "Comes with Dovenix.",
  account: "Private: kept in this account.",
  session: "Private: kept until this window closes.",
  import: "Private: read from a file.",
  current: "Private: the look of this account.",
  device: "Private: kept on this device.",
};

type Described = Pick<ThemeLibraryEntry, "metadata" | "privacy">;

/**
 * Keeps the order of the entry's own list: "desktop", "web" gives "Desktop app, Web app". An empty
 * list joins to an empty text, which the fallback replaces.
 */
export function compatibilityLabel({ metadata }: Pick<Described, "metadata">): string {
  return metadata.compatibility.map((target) => TARGET_LABELS[target]).join(", ") || "Compatibility not specified.";
}

/**
 * The fallback also covers an attribution of which `cleanLine` leaves nothing.
 */
export function attributionText({ metadata }: Pick<Described, "metadata">): string {
  return cleanLine(metadata.attribution, 160) || "No attribution.";
}

export function privacyLabel({ privacy }: Pick<Described, "privacy">): string {
  return STORAGE_LABELS[privacy.storage];
}

/** The entries whose name, description or tags contain a text */
export function searchThemeEntries<Entry extends ThemeLibraryEntry>(
  entries: readonly Entry[],
  query: unknown,
): Entry[] {
  // The query is one phrase and isn't split into words. If it is empty, every entry matches,
  // because each text contains the empty text.
  const words = cleanLine(query, 80).toLowerCase();
  return entries.filter((entry) => {
    const { description, metadata, name } = entry;
    // The labels are searched as the user reads them, fallbacks included, so "browser" finds
    // themes by their target and "private" finds them by their storage.
    const texts = [name, description, attributionText(entry), compatibilityLabel(entry), privacyLabel(entry)];
    // Joining the tags lets a phrase run across neighbours: "window translucent" matches a theme
    // with these two tags in this order.
    return [...texts, metadata.tags.join(" ")].some((text) => text.toLowerCase().includes(words));
  });
}

/**
 * The themes are listed with the orders 20, 10 and 30, so the check of the order fails if the list
 * is merely passed through. "remote" has no label above, and the expected compatibility text
 * leaves it out.
 */
const SAMPLE_CATALOG = {
  version: 1,
  defaultThemeId: "vanilla",
  firstRunThemeId: "vanilla",
  themes: [
    {
      id: "desktop-glass",
      name: "Desktop Glass",
      description: "A window to look through.",
      theme: "desktop-glass/theme.dnv",
      screenshot: "desktop-glass/screenshot.png",
      attribution: "Made by Dovenix",
      compatibility: ["desktop", "web", "remote"],
      tags: ["window", "translucent"],
      order: 20,
    },
    {
      id: "vanilla",
      name: "Default Theme",
      description: "Default Dovenix appearance with no added theme.",
      theme: "vanilla/theme.dnv",
      screenshot: "vanilla/screenshot.jpg",
      compatibility: COMMON_TARGETS,
      order: 10,
    },
    { id: "missing", name: "Missing", description: "Its file is gone.", theme: "", compatibility: ["web"], order: 30 },
  ],
};

/**
 * Has the shape of a successful read of a theme file. The `as const` parts keep the literal types,
 * which would otherwise widen to boolean and string. No targets are given, so those in the check
 * come from `createImportedThemeEntry`.
 */
const SAMPLE_IMPORT = {
  ...{ ok: true as const, errors: [], warnings: [], errorCount: 0, warningCount: 0 },
  pendingTheme: {
    format: "dovenix.theme" as const,
    schemaVersion: 1,
    exportedAt: "2026-01-01T00:00:00.000Z",
    appVersion: "6.0.2",
    name: "Imported Theme",
    author: "",
    description: "A theme from a file.",
    generator: {},
    theme: { desktop: {}, display: {}, assets: {} },
    _meta: { pendingTheme: true as const },
  },
};

/** Runs all checks with sample data. Doesn't read the account. */
export function runThemeLibrarySelfChecks(): ThemeSelfCheck[] {
  // The sample passes through both the normalizing of the catalog and the building of the state,
  // so the checks on curated themes cover the two steps together.
  const { curated } = createThemeLibraryState({ curatedManifest: normalizeCuratedThemeManifest(SAMPLE_CATALOG) });
  const glass = curated.themes.find(({ id }) => id === "desktop-glass");
  const missing = curated.themes.find(({ id }) => id === "missing");
  const imported = createImportedThemeEntry(SAMPLE_IMPORT, { name: "imported.dnv" });
  // Used raw for the list and normalized for `saved`. Its id must survive the renaming.
  const sample = { id: "private-theme", name: "Private Theme", fileBytes: 128, themeFile: "sample" };
  const saved = normalizeSavedThemeEntry(sample);
  // Starting from an empty list, the insertion must give exactly one entry, and renaming must not
  // add a second.
  const list = upsertSavedThemeEntry([], sample);
  const renamed = renameSavedThemeEntry(list, "private-theme", "Renamed Theme");

  // If an entry wasn't found, its texts stay empty. The check then reports a failure, and the
  // remaining checks still get their turn.
  const attribution = glass ? attributionText(glass) : "";
  const compatibility = glass ? compatibilityLabel(glass) : "";
  // The word occurs in the sample only as a tag of "desktop-glass", so a count of 1 shows that
  // tags are searched and that other themes are left out.
  const matchCount = searchThemeEntries(curated.themes, "translucent").length;
  const order = curated.themes.map(({ id }) => id);
  const importedTargets = imported ? compatibilityLabel(imported) : "";
  const privacy = saved ? privacyLabel(saved) : "";
  // The list holds exactly as many entries as the limit allows, and the check expects a refusal
  // already at this size. The same entry is repeated, since the expectation concerns the length.
  const limit = checkSavedThemeLimit(Array.from({ length: SAVED_THEME_LIMIT }, () => saved));
  // A failed expectation is returned with `ok: false` and isn't thrown, so one run can report
  // several failures.
  return [
    {
      name: "settings state carries attribution and compatibility",
      ok: attribution === "Made by Dovenix" && compatibility === "Desktop app, Web app",
      details: { attribution, compatibility },
    },
    {
      name: "search finds themes by their tags",
      ok: matchCount === 1 && searchThemeEntries(curated.themes, "nowhere").length === 0,
      details: { matchCount },
    },
    {
      name: "curated themes keep their order and defaults",
      ok:
        order[0] === "vanilla" &&
        order[1] === "desktop-glass" &&
        curated.defaultThemeId === "vanilla" &&
        curated.firstRunThemeId === "vanilla",
      details: { order, defaultThemeId: curated.defaultThemeId, firstRunThemeId: curated.firstRunThemeId },
    },
    {
      name: "themes without a file can't be used",
      ok: missing?.state === "unavailable" && !missing.actions.preview && !missing.actions.apply,
      details: { state: missing?.state, preview: missing?.actions.preview },
    },
    {
      name: "settings imported state remains pending and compatible",
      ok: imported?.state === "pending" && importedTargets === "Web app, Desktop app, Browser extension",
      details: { state: imported?.state, compatibility: importedTargets },
    },
    {
      name: "saved themes are private",
      ok: saved?.privacy.scope === "private" && privacy.startsWith("Private"),
      details: { privacy },
    },
    {
      name: "saved themes can be renamed",
      ok:
        list.length === 1 &&
        renamed.length === 1 &&
        renamed[0]!.name === "Renamed Theme" &&
        renamed[0]!.id === sample.id,
      details: { savedCount: list.length, renamedName: renamed[0]?.name },
    },
    { name: "saved themes have a limit", ok: !limit.ok, details: limit },
  ];
}
