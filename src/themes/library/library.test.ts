import { expect, it } from "vitest";
import { importThemeFileToPendingThemeAsync } from "../file/index.ts";
import {
  findCuratedTheme,
  getCuratedThemeFileUrl,
  getFirstRunCuratedTheme,
  loadCuratedThemeManifest,
  normalizeCuratedThemeManifest,
  resolveCuratedAssetUrl,
} from "./catalog.ts";
import {
  checkSavedThemeLimit,
  createImportedThemeEntry,
  createThemeLibraryState,
  normalizeSavedThemeEntry,
  renameSavedThemeEntry,
  upsertSavedThemeEntry,
} from "./library.ts";
import { packagedAssets } from "./packaged-assets.ts";
import { runThemeLibrarySelfChecks } from "./self-checks.ts";

it("contains four built-in themes in order, each with its file and picture", async () => {
  const manifest = await loadCuratedThemeManifest();
  expect(manifest.groups.map(({ id }) => id)).toEqual(["featured", "desktop", "backgrounds"]);
  expect(manifest.themes.map(({ id }) => id)).toEqual(["vanilla", "forsted", "space-suit", "dew"]);
  expect([manifest.defaultThemeId, manifest.firstRunThemeId]).toEqual(["vanilla", "vanilla"]);
  expect(manifest.themes.filter(({ isDefault, isFirstRun }) => isDefault || isFirstRun)).toHaveLength(1);
  for (const { previewPath, themePath } of manifest.themes) {
    expect([packagedAssets.has(themePath), packagedAssets.has(previewPath)], themePath).toEqual([true, true]);
  }
  expect(findCuratedTheme(manifest, " SPACE SUIT ")?.name).toBe("Space Suit");
  expect(findCuratedTheme(manifest, "toString")).toBeNull();
});

it("completes any list of themes", () => {
  const manifest = normalizeCuratedThemeManifest({
    default: {
      version: "none",
      defaultThemeId: "gone",
      groups: [{ id: "desktop", order: 0 }, {}, null],
      themes: [
        { id: "late", order: "20th", compatibility: "Desktop, mobile, moon, desktop", tags: "one, two" },
        { name: "without an id" },
        { id: "No File!", theme: " ", order: -1, tags: Array(11).fill("tag") },
        { id: "early", order: 2, compatibility: ["moon"] },
      ],
    },
  });
  expect(manifest).toMatchObject({ version: 1, defaultThemeId: "early", firstRunThemeId: "early" });
  expect(manifest.groups.map(({ id }) => id)).toEqual(["featured", "desktop"]);
  expect(manifest.themes.map(({ id, manifestIndex, order }) => [id, order, manifestIndex])).toEqual([
    ["early", 2, 3],
    ["no-file", 3, 2],
    ["late", 20, 0],
  ]);
  const [early, missing, late] = manifest.themes;
  expect(early!.metadata.compatibility).toEqual(["web", "desktop", "public"]);
  expect(missing).toMatchObject({ state: "unavailable", actions: { preview: false, apply: false } });
  expect([missing!.metadata.tags.length, getCuratedThemeFileUrl(missing)]).toEqual([8, ""]);
  expect(late).toMatchObject({
    themePath: "late/theme.dnv",
    metadata: { compatibility: ["desktop", "mobile"], tags: ["one, two"] },
  });
  const empty = normalizeCuratedThemeManifest(null);
  expect([empty.defaultThemeId, empty.themes, getFirstRunCuratedTheme(empty)]).toEqual(["", [], null]);
});

it("finds a file with any prefix of its path, and doesn't change absolute addresses", () => {
  const address = packagedAssets.get("dew/theme.dnv");
  for (const path of ["dew/theme.dnv", " /dew/theme.dnv", "/src/assets/themes/dew/theme.dnv"]) {
    expect(resolveCuratedAssetUrl(path), path).toBe(address);
  }
  for (const path of ["HTTPS://example.org/a", "//example.org/a", "data:,a", "blob:a", ""]) {
    expect(resolveCuratedAssetUrl(path)).toBe(path);
  }
  expect(resolveCuratedAssetUrl("moon/theme.dnv")).toBe("/src/assets/themes/moon/theme.dnv");
});

it("keeps at most twelve saved themes, each with its own id", () => {
  const twelve = Array.from({ length: 15 }, (_, place) => ({ id: `theme-${place}`, name: `Theme ${place}` }));
  const { userSaved } = createThemeLibraryState({ userSavedThemes: twelve });
  expect([userSaved.themes.length, checkSavedThemeLimit(userSaved.themes).ok]).toEqual([12, false]);
  expect(upsertSavedThemeEntry(userSaved.themes, { id: "thirteenth" })).toHaveLength(12);
  const changed = upsertSavedThemeEntry(userSaved.themes, { id: "theme-3", name: "Grün" });
  expect([changed.length, changed[3]!.name]).toEqual([12, "Grün"]);
  expect(checkSavedThemeLimit(changed.slice(1)).ok).toBe(true);

  const kept = normalizeSavedThemeEntry({ id: "a", storage: "account", tags: ["own"] })!;
  expect(renameSavedThemeEntry([kept, null], "a", "🌿".repeat(70))[0]).toMatchObject({
    name: "🌿".repeat(64),
    privacy: { storage: "account" },
  });
  expect(renameSavedThemeEntry([kept], "a", "  ")).toEqual([kept]);
});

it.each([
  [{}, "saved-theme", "Saved Theme"],
  [{ name: "  " }, "saved-theme", "Saved Theme"],
  [{ name: "Late Night Train!" }, "late-night-train", "Late Night Train!"],
  [{ name: "!?" }, undefined, undefined],
])("gives a saved theme its id: %j", (raw, id, name) => {
  const entry = normalizeSavedThemeEntry(raw);
  expect([entry?.id, entry?.name, entry?.fileName]).toEqual([id, name, id && `${id}.dnv`]);
});

it("creates an entry for a theme file that was read", async () => {
  const file = (theme: object) =>
    importThemeFileToPendingThemeAsync(
      JSON.stringify({
        format: "dovenix.theme",
        schemaVersion: 1,
        exportedAt: "2026-01-01T00:00:00.000Z",
        appVersion: "6.0.2",
        theme,
      }),
    );
  const entry = createImportedThemeEntry(await file({ display: {} }), { name: "evening.dnv" });
  expect(entry).toMatchObject({ name: "evening.dnv", previewDataUrl: "", state: "pending" });
  expect(createImportedThemeEntry(await file({ display: { brightness: "loud" } }))).toBeNull();
});

it("passes its own checks", () => {
  const failed = runThemeLibrarySelfChecks().filter(({ ok }) => !ok);
  expect(failed).toEqual([]);
});
