/**
 * A self-test of themes with sample data. Nothing of the account is read, changed or sent. Users start it on the Themes
 * page and send us the result.
 */
import {
  buildThemeFile,
  convertPendingThemeToPrivateSettings,
  createThemeFileSizeRejection,
  importThemeFileToPendingTheme,
  serializeThemeFile,
  THEME_ASSET_MAX_BYTES,
  THEME_BACKGROUND_IMAGE_KEY,
  THEME_FORMAT_ID,
  THEME_MAX_JSON_BYTES,
  THEME_REFERENCE_TIMESTAMP,
  type ThemeFileWriteOptions,
  type ThemeImportOptions,
  type ThemeImportResult,
  type ThemeIssue,
} from "../file/index.ts";
import {
  getFirstRunCuratedTheme,
  normalizeCuratedThemeManifest,
  normalizeUserThemeManifest,
  runThemeLibrarySelfChecks,
} from "../library/index.ts";
import { runThemeScheduleSelfChecks } from "../schedule/index.ts";
import type { ThemePageState } from "./page-state.ts";
import {
  buildThemeApplyReport,
  localApplyResult,
  makeThemeCheck,
  type ThemeApplyReport,
  type ThemeCheck,
} from "./report.ts";
import { themeGeneratorContext } from "./write-look.ts";

/** A picture of one pixel */
const PICTURE = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
/**
 * The same picture with the start of a data address. Checks hand in this form and expect the bare
 * PICTURE back.
 */
const PICTURE_ADDRESS = `data:image/png;base64,${PICTURE}`;

/**
 * These are settings as the account holds them, with every value a string. A file holds real
 * booleans instead: "1" for stackTextEnabled is expected as true in the file and as "1" again
 * after the import.
 */
const FULL_LOOK = {
  brightness: "dim",
  backgroundBlur: "12",
  backgroundBrightness: "80",
  backgroundMotion: "1",
  mixBlendMode: "multiply",
  stackBrightness: "80",
  stackBackgroundEnabled: "1",
  stackBackgroundColor: "#20304a",
  stackBackgroundOpacity: "65",
  stackTextEnabled: "1",
  stackTextColor: "#f0f4ff",
  backgroundTextEnabled: "1",
  backgroundTextColor: "#c0ffee",
  reducedMotionAll: "1",
};
/**
 * Settings of the window are real booleans and numbers, not strings, and are compared as such
 * after the round trip.
 */
const FULL_WINDOW = {
  desktopWindowBackgroundEnabled: true,
  desktopAppearanceMode: "blur",
  desktopBackdropBlur: true,
  desktopBackdropBlurAmount: 20,
  desktopVibrancyMaterial: "sidebar",
  desktopBackgroundImageOpacity: 74,
  desktopWindowTransparency: 32,
};
/**
 * The object is left open on purpose. Each check adds its own ending, or a mere comma to get
 * broken JSON.
 */
const START = `{"format":"${THEME_FORMAT_ID}"`;

const codesOf = (issues: readonly ThemeIssue[]) => issues.map(({ code }) => code);
/**
 * An undefined value gives an empty list, so a failed step still yields details for the report.
 * Sorting makes reports comparable whatever order the keys were written in.
 */
const sortedKeys = (value: object | undefined) => Object.keys(value ?? {}).sort();

/**
 * Builds the smallest file the checks start from. The given members replace whole top-level
 * members and aren't merged into them, so a caller that passes its own theme has to include
 * display again.
 */
function minimalFile(members: object): object {
  const exportedAt = THEME_REFERENCE_TIMESTAMP;
  return {
    format: THEME_FORMAT_ID,
    schemaVersion: 1,
    exportedAt,
    appVersion: "check",
    theme: { display: {} },
    ...members,
  };
}

/** Exports a look, imports it, and converts it to settings. */
function roundTrip(display: object, options: ThemeFileWriteOptions = {}) {
  // The generator context is spread last and so wins over an option of the same name.
  const written = buildThemeFile({ display }, { ...options, ...themeGeneratorContext() });
  // The theme goes through its text form instead of being handed over as an object, so the check
  // covers writing and parsing as well.
  const text = serializeThemeFile(written.theme);
  const imported = importThemeFileToPendingTheme(text);
  const conversion = convertPendingThemeToPrivateSettings(imported.pendingTheme);
  // The conversion runs even after a failed import, so all three outcomes have to be good for the
  // round trip to count.
  return { written, text, imported, conversion, isOk: written.ok && imported.ok && conversion.ok };
}

/**
 * Compares one round trip at two points: in the written file, where values have their types, and
 * in the converted updates, where display values are strings again. A mistake in one direction
 * can't be hidden by the opposite mistake in the other.
 */
function checkFullLook({ conversion, imported, isOk, text, written }: ReturnType<typeof roundTrip>): ThemeCheck[] {
  const { desktop: window, display } = written.theme.theme;
  const updates = conversion.updates;
  // The empty defaults let a failed conversion end as a failed check with details, not as an
  // exception that would stop the whole self-test.
  const { set = {}, delete: dropped = [] } = updates?.display ?? {};
  const shell = updates?.desktop.set ?? {};
  const color = FULL_LOOK.backgroundTextColor;
  return [
    makeThemeCheck(
      "a look comes back from its file",
      isOk &&
        display.stackTextEnabled === true &&
        set.stackTextEnabled === "1" &&
        display.backgroundTextColor === color &&
        set.backgroundTextColor === color,
      {
        ...{ exportOk: written.ok, importOk: imported.ok, conversionOk: conversion.ok, fileBytes: text.length },
        ...{ setKeys: sortedKeys(set), deleteKeys: [...dropped].sort(), desktopSetKeys: sortedKeys(shell) },
      },
    ),
    makeThemeCheck(
      "the look of a window comes back from its file",
      isOk &&
        window?.desktopWindowBackgroundEnabled === true &&
        window.desktopAppearanceMode === FULL_WINDOW.desktopAppearanceMode &&
        shell.desktopWindowBackgroundEnabled === true &&
        shell.desktopVibrancyMaterial === FULL_WINDOW.desktopVibrancyMaterial &&
        shell.desktopWindowTransparency === 32,
      { exportDesktop: window, conversionDesktop: updates?.desktop },
    ),
  ];
}

/**
 * Runs two round trips. The first embeds a picture as background and preview; the second only
 * names pictures by their paths, with no embedded data to go with them.
 */
function checkPictures(): ThemeCheck[] {
  const size = { width: 1, height: 1 };
  const picture = { mediaType: "image/png", ...size, data: PICTURE_ADDRESS };
  const round = roundTrip({ brightness: "dim" }, { assets: { background: picture, preview: picture } });
  const { conversion, imported, written } = round;
  // Warnings of the export and the import are joined, so the details show both sides of the trip.
  const warningCodes = codesOf([...written.warnings, ...imported.warnings]);
  const read = imported.pendingTheme?.theme.assets ?? {};
  const converted = conversion.updates?.assets ?? {};
  // All four places must hold exactly the bare data: both pictures after the import and both after
  // the conversion. A missing picture counts as a failure too, since undefined doesn't equal
  // PICTURE.
  const isBare = [read.background, read.preview, converted.background, converted.preview].every(
    (asset) => asset?.data === PICTURE,
  );

  const references = { full: "/images/a.jpg", regular: "/images/b.jpg", thumb: "/images/c.jpg" };
  // The setting is itself a JSON text with three sizes of one picture. No assets are passed, so
  // the export has nothing to embed.
  const named = roundTrip({ [THEME_BACKGROUND_IMAGE_KEY]: JSON.stringify(references) });
  const displayBackground = named.conversion.updates?.display.set[THEME_BACKGROUND_IMAGE_KEY];
  // A warning is the expected result here: the check passes only if the export says that the asset
  // is missing while the name is still carried through to the settings.
  const namedCodes = codesOf(named.written.warnings);
  return [
    makeThemeCheck(
      "exported embedded background asset",
      written.ok && written.theme.theme.assets?.background && imported.ok,
      {
        ...{ exportOk: written.ok, importOk: imported.ok },
        ...{ assetKeys: sortedKeys(written.theme.theme.assets), warningCodes },
      },
    ),
    makeThemeCheck(
      "read embedded background and preview assets",
      conversion.ok && converted.background !== undefined && converted.preview !== undefined,
      { conversionOk: conversion.ok, assetKeys: sortedKeys(converted), warningCodes: codesOf(conversion.warnings) },
    ),
    makeThemeCheck("pictures lose the start of their data address", isBare, {
      ...{ importOk: imported.ok, conversionOk: conversion.ok },
      ...{ importAssetKeys: sortedKeys(read), conversionAssetKeys: sortedKeys(converted) },
    }),
    makeThemeCheck(
      "a picture that is only named stays named",
      named.isOk &&
        !named.written.theme.theme.assets?.background &&
        named.written.theme.theme.display[THEME_BACKGROUND_IMAGE_KEY] !== undefined &&
        displayBackground !== undefined &&
        namedCodes.includes("THEME_EXPORT_ASSET_MISSING"),
      {
        ...{ exportOk: named.written.ok, importOk: named.imported.ok, conversionOk: named.conversion.ok },
        ...{ displayBackground, warningCodes: namedCodes },
      },
    ),
  ];
}

/** Checks that a file is refused with this error code, and with errors in these fields. */
function checkRefusal(name: string, result: ThemeImportResult, code: string, ...fields: string[]): ThemeCheck {
  // Each listed field needs at least one error of its own. Without any fields this is true, and
  // the code alone decides.
  const isTold = fields.every((field) => result.errors.some((error) => error.field === field));
  const errorCodes = codesOf(result.errors);
  // The result is turned round: a refused import makes a passed check. In the report, importOk is
  // therefore false for each of these that passed.
  return makeThemeCheck(name, !result.ok && errorCodes.includes(code) && isTold, { importOk: result.ok, errorCodes });
}

const read = (input: unknown, options?: ThemeImportOptions) => importThemeFileToPendingTheme(input, options);
/**
 * The given members come after type and role, and the rest of the file is valid, so a refusal can
 * be put down to the picture.
 */
const withBackground = (background: object) =>
  read(
    minimalFile({
      theme: { display: {}, assets: { background: { type: "image", role: "background", ...background } } },
    }),
  );

/**
 * The first result is passed in because the caller also puts its errors into the report. The other
 * files are made here, each with one kind of fault, so that the expected code tells which rule
 * refused it.
 */
function checkRefusals(invalid: ThemeImportResult): ThemeCheck[] {
  const image = { mediaType: "image/png", width: 1, height: 1, encoding: "base64" };
  const window = { desktopWindowBackgroundEnabled: "sometimes", desktopWindowTransparency: 101 };
  // The paths are derived from the faulty values, for example
  // "theme.desktop.desktopWindowTransparency". A value added to the object above is then expected
  // to cause an error as well.
  const fields = Object.keys(window).map((key) => `theme.desktop.${key}`);
  // Compared with minimalFile, this ending leaves out the app version and the theme, while the
  // JSON itself stays valid.
  const rest = `,"schemaVersion":1,"exportedAt":"${THEME_REFERENCE_TIMESTAMP}"}`;
  // The filler alone has 128 characters, well over the 32 bytes allowed in the check below.
  // Lowering the limit saves building a really large file.
  const long = `${START},"filler":"${"x".repeat(128)}"}`;
  // Only the stated size is one byte over the limit; the data itself has 12 characters. The
  // refusal must therefore come from the metadata, without a large picture.
  const heavy = { ...image, bytes: THEME_ASSET_MAX_BYTES + 1, data: "iVBORw0KGgo=" };
  return [
    checkRefusal("rejected a value beyond its limits", invalid, "THEME_INVALID_FIELD_VALUE"),
    checkRefusal(
      "rejected wrong values of the window",
      read(minimalFile({ theme: { display: {}, desktop: window } })),
      ...(["THEME_INVALID_BOOLEAN", ...fields] as const),
    ),
    checkRefusal("rejected a file with members missing", read(`${START}${rest}`), "THEME_MISSING_REQUIRED_FIELD"),
    checkRefusal(
      "rejected a picture from elsewhere",
      withBackground({ ...image, bytes: 67, url: "https://example.org/a.png", data: PICTURE }),
      "THEME_REMOTE_ASSET_REJECTED",
    ),
    checkRefusal("rejected a broken file", read(`${START},`), "THEME_INVALID_JSON"),
    checkRefusal("rejected oversized json", read(long, { maxJsonBytes: 32 }), "THEME_FILE_TOO_LARGE"),
    checkRefusal(
      "rejected an oversized file unread",
      createThemeFileSizeRejection(THEME_MAX_JSON_BYTES + 1),
      "THEME_FILE_TOO_LARGE",
    ),
    checkRefusal("rejected oversized asset metadata", withBackground(heavy), "THEME_ASSET_TOO_LARGE"),
  ];
}

/**
 * An older app version must be read and converted like any other. A higher schema version must be
 * accepted too, but with a warning, so refusing it would fail the check just as silence would.
 */
function checkOtherReleases(): ThemeCheck[] {
  const theme = { display: { brightness: "light" } };
  const old = read(minimalFile({ appVersion: "1.0.0", theme }));
  const conversion = convertPendingThemeToPrivateSettings(old.pendingTheme);
  const newer = read(minimalFile({ schemaVersion: 2, theme }));
  const detailsOf = ({ errors, ok, warnings }: ThemeImportResult) => ({
    importOk: ok,
    errorCodes: codesOf(errors),
    warningCodes: codesOf(warnings),
  });
  return [
    makeThemeCheck("read a file of an older release", old.ok && conversion.ok, {
      ...detailsOf(old),
      conversionOk: conversion.ok,
    }),
    makeThemeCheck(
      "read a file of a newer release, and said so",
      newer.ok && codesOf(newer.warnings).includes("THEME_NEWER_SCHEMA_VERSION"),
      detailsOf(newer),
    ),
  ];
}

function checkLists(): ThemeCheck[] {
  const saved = { id: "private-server-theme", name: "Private", fileName: "private.dnv", fileBytes: 128 };
  // Two entries go in and one is expected back: the one named Nameless has to be dropped. The
  // other must come out as private and stored in the account, without a theme file.
  const { themes } = normalizeUserThemeManifest({
    version: 1,
    updatedAt: "2026-01-01T00:00:00+00:00",
    themes: [
      { ...saved, previewDataUrl: PICTURE_ADDRESS, storage: "account", scope: "private" },
      { id: "", name: "Nameless" },
    ],
  });
  const [own] = themes;
  // The themes are given with the orders 20, 10 and 30, so sorting must put default-theme before
  // second-theme. No theme has the id given for the first run, "vanilla"; default-theme is still
  // the one expected there.
  const manifest = normalizeCuratedThemeManifest({
    ...{ version: 1, defaultThemeId: "default-theme", firstRunThemeId: "vanilla" },
    groups: [{ id: "featured", name: "Featured", order: 1 }],
    themes: [
      { id: "second-theme", name: "Second Theme", theme: "second/theme.dnv", order: 20 },
      { id: "default-theme", name: "Default Theme", screenshot: "vanilla/screenshot.png", order: 10 },
      { id: "missing-theme", name: "Missing Theme", theme: "", order: 30 },
    ],
  });
  const order = manifest.themes.map(({ id }) => id);
  const first = getFirstRunCuratedTheme(manifest);
  // This theme has to stay in the list and be marked as unavailable. If it were dropped, missing
  // would be undefined and the check below would fail.
  const missing = manifest.themes.find(({ id }) => id === "missing-theme");
  const { defaultThemeId } = manifest;
  return [
    makeThemeCheck(
      "saved themes are private, and listed without their files",
      themes.length === 1 && own?.privacy.storage === "account" && own.privacy.scope === "private" && !own.themeFile,
      { count: themes.length, storage: own?.privacy.storage, hasThemeFile: Boolean(own?.themeFile) },
    ),
    makeThemeCheck(
      "normalized curated manifest keeps admin order and first run vanilla",
      order[0] === "default-theme" &&
        order[1] === "second-theme" &&
        first?.id === "default-theme" &&
        defaultThemeId === "default-theme",
      { order, firstRunThemeId: first?.id, defaultThemeId },
    ),
    makeThemeCheck(
      "a theme without a file can't be chosen",
      missing?.state === "unavailable" && !missing.actions.preview && !missing.actions.apply,
      { state: missing?.state, preview: missing?.actions.preview },
    ),
  ];
}

/**
 * Needs only the method that shows a report, so it can be run without a whole page. The checks run
 * in a fixed order, and their outcomes are gathered before anything is shown.
 */
export function runThemeSelfChecks(page: Pick<ThemePageState, "showThemeDiagnostics">): ThemeApplyReport {
  const full = roundTrip(FULL_LOOK, {
    ...{ desktopSettings: FULL_WINDOW, name: "Full look", exportedAt: THEME_REFERENCE_TIMESTAMP },
  });
  // A brightness of 999 has to be refused. This result serves twice, as the first of the refusal
  // checks and as the validation part of the report.
  const invalid = read(minimalFile({ theme: { display: { backgroundBrightness: 999 } } }));
  // The library and the schedule bring self-checks of their own. They are built anew with
  // makeThemeCheck so that the report holds one kind of entry.
  const others = (list: readonly { name: string; ok: boolean; details: object }[]) =>
    list.map(({ details, name, ok }) => makeThemeCheck(name, ok, details));
  const checks = [
    ...checkFullLook(full),
    ...checkPictures(),
    ...checkRefusals(invalid),
    ...checkOtherReleases(),
    ...others(runThemeLibrarySelfChecks()),
    ...checkLists(),
    ...others(runThemeScheduleSelfChecks()),
  ];
  // For this file a refusal is the good outcome, so the validation counts as passed when the
  // import did not.
  const isRefused = !invalid.ok;
  // A single failed check makes the checks part fail. The export, import and conversion shown are
  // those of the full look, and the apply part states that nothing was applied.
  const report = buildThemeApplyReport({
    checks: { ok: checks.every(({ ok }) => ok), checks },
    export: full.written,
    validation: {
      ...{ ok: isRefused, rejectedInvalidFile: isRefused },
      ...{ rejectionErrors: invalid.errors, rejectionWarnings: invalid.warnings },
    },
    import: full.imported,
    conversion: full.conversion,
    apply: localApplyResult("The self-check has changed nothing."),
  });
  page.showThemeDiagnostics(report);
  return report;
}
