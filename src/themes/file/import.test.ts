/*
 * Runs theme files through the import and checks which findings come back, in what order, and what
 * remains of an accepted theme. A small valid envelope serves as the base, and the tests replace
 * single parts of it, so that the reported mistakes come from the replaced part. Findings are
 * compared by code and field, not by message. One test also passes its result on to the
 * conversion, because both steps clean the background picture.
 */
import { expect, test } from "vitest";
import {
  convertPendingThemeToPrivateSettings,
  createThemeFileSizeRejection,
  importThemeFileToPendingTheme,
  THEME_ASSET_MAX_BYTES,
  THEME_MAX_JSON_BYTES,
} from "./index.ts";
import { jpegOf, pngOf } from "./picture-fixture.ts";
import { base64DecodedByteCount } from "./values.ts";

const minimal = { format: "dovenix.theme", schemaVersion: 1, exportedAt: "2026-06-19", appVersion: "6.0.2" };
/**
 * The merge is shallow: a "theme" in the argument replaces the default one completely, so it has
 * to bring its own "display" unless the test is about its absence.
 */
const read = (file: object) =>
  importThemeFileToPendingTheme(JSON.stringify({ ...minimal, theme: { display: {} }, ...file }));
/**
 * Keeps the order of reporting, so comparing the whole list also checks the order in which the
 * import runs its checks.
 */
const errorsOf = (file: object) => read(file).errors.map(({ code, field }) => `${code} ${field}`);
/**
 * The byte count is calculated from the data and therefore matches it, unless "more", which is
 * applied last, overrides it. The claimed size of 1 by 1 stays even for data with other
 * dimensions.
 */
const asset = (data: string, more: object = {}) => ({
  type: "image",
  role: "background",
  mediaType: "image/png",
  width: 1,
  height: 1,
  bytes: base64DecodedByteCount(data),
  encoding: "base64",
  data,
  ...more,
});

// An unknown generator field only causes a warning and is dropped, and runs of spaces in the name
// shrink to one. Missing texts become "" and missing groups become empty objects.
test("accepts the smallest possible file, and cleans texts", () => {
  const { errors, pendingTheme, warnings } = read({ name: "  Space   Suit ", generator: { app: "x", more: 1 } });
  expect(errors).toEqual([]);
  expect(warnings.map(({ code }) => code)).toEqual(["THEME_UNKNOWN_GENERATOR_FIELD"]);
  expect(pendingTheme).toEqual({
    ...minimal,
    ...{ name: "Space Suit", author: "", description: "", generator: { app: "x" } },
    theme: { desktop: {}, display: {}, assets: {} },
    _meta: { pendingTheme: true },
  });
});

test.each<[string, object, string[]]>([
  [
    "a value that the setting doesn't offer",
    { display: { brightness: "Dark" } },
    ["THEME_INVALID_CHOICE display.brightness"],
  ],
  ["a number as a string", { display: { backgroundBlur: "12" } }, ["THEME_INVALID_FIELD_VALUE display.backgroundBlur"]],
  [
    "two invalid values for the window",
    { display: {}, desktop: { desktopBackdropBlur: "yes", desktopWindowTransparency: 101 } },
    [
      "THEME_INVALID_BOOLEAN desktop.desktopBackdropBlur",
      "THEME_INVALID_FIELD_VALUE desktop.desktopWindowTransparency",
    ],
  ],
  ["a short color", { display: { stackTextColor: "#fff" } }, ["THEME_INVALID_COLOR display.stackTextColor"]],
  ["a name that every object has", { display: { toString: 1 } }, ["THEME_UNKNOWN_DISPLAY_FIELD display.toString"]],
  [
    "a script address in a nested value",
    { display: {}, x: [{ y: " JavaScript:1" }] },
    ["THEME_REMOTE_REFERENCE_REJECTED x[0].y"],
  ],
  ["missing display settings", {}, ["THEME_INVALID_DISPLAY_OBJECT display"]],
])("refuses %s", (_, theme, expected) => {
  // The table leaves out the common "theme." prefix. Only the first space is replaced, so
  // "THEME_UNKNOWN_DISPLAY_FIELD display.toString" becomes "THEME_UNKNOWN_DISPLAY_FIELD
  // theme.display.toString".
  expect(errorsOf({ theme })).toEqual(expected.map((error) => error.replace(" ", " theme.")));
});

// An appVersion of 6 fails two checks and appears twice. A theme of 1 gives a single error,
// because its groups can't be examined after that.
test("reports every mistake outside the theme's settings", () => {
  expect(
    errorsOf({ format: "x", schemaVersion: "2", exportedAt: "soon", appVersion: 6, name: "Grün", theme: 1 }),
  ).toEqual([
    ...["THEME_UNSUPPORTED_FORMAT format", "THEME_INVALID_SCHEMA_VERSION schemaVersion"],
    ...["THEME_INVALID_EXPORTED_AT exportedAt", "THEME_INVALID_APP_VERSION appVersion"],
    ...["THEME_UNSAFE_TEXT name", "THEME_UNSAFE_TEXT appVersion", "THEME_INVALID_THEME_OBJECT theme"],
  ]);
  // A newer schema version is no mistake by itself: the file is still accepted, with one warning.
  expect(read({ schemaVersion: 2 })).toMatchObject({ ok: true, warningCount: 1 });
});

test("stops early if the input isn't a theme at all", () => {
  const codes = (input: unknown, maxJsonBytes?: number) =>
    importThemeFileToPendingTheme(input, { maxJsonBytes }).errors.map(({ code }) => code);
  expect(codes('{"format"')).toEqual(["THEME_INVALID_JSON"]);
  expect(codes("[]")).toEqual(["THEME_INVALID_DOCUMENT"]);
  expect(codes(null)).toEqual(["THEME_INVALID_INPUT"]);
  expect(codes("x".repeat(33), 32)).toEqual(["THEME_FILE_TOO_LARGE"]);
  // An object that contains itself has no JSON form, so copying it throws, which has to end as a
  // normal refusal.
  const circle: Record<string, unknown> = {};
  circle["circle"] = circle;
  expect(codes(circle)).toEqual(["THEME_INVALID_INPUT"]);
  expect(createThemeFileSizeRejection(THEME_MAX_JSON_BYTES + 1).errors[0]?.received).toContain(
    "10485761 bytes, limit 10485760",
  );
});

test("refuses keys that could change prototypes, wherever they are", () => {
  // The key is inserted into the text, because "__proto__" in an object literal would set the
  // prototype instead of creating a property. JSON.parse creates a real property.
  const text = JSON.stringify({ ...minimal, theme: { display: {}, assets: {} } });
  const unsafe = text.replace('"assets":{', '"assets":{"__proto__":{"type":"x"}');
  expect(importThemeFileToPendingTheme(unsafe).errors[0]).toMatchObject({ field: "theme.assets.__proto__" });
});

test("handles files with countless mistakes or levels without exhausting memory or stack", () => {
  // Each of the 20,000 unknown keys is a mistake. Only the first 100 are kept as objects, but the
  // count stays exact.
  const display = Object.fromEntries(Array.from({ length: 20_000 }, (_, place) => [`k${place}`, 0]));
  const result = read({ theme: { display } });
  expect([result.errors.length, result.errorCount]).toEqual([100, 20_000]);
  // The nested value is placed in an unknown field, in a field that should be a number, and in a
  // known setting, because different checks handle it in each place. The scan runs before them, so
  // its error comes first.
  const deep = "[".repeat(20_000) + "]".repeat(20_000);
  for (const place of [
    '"x":?,"theme":{"display":{}}',
    '"schemaVersion":?',
    '"theme":{"display":{"stackTextColor":?}}',
  ]) {
    const { errors } = importThemeFileToPendingTheme(`{${place.replace("?", deep)}}`);
    expect(errors[0]?.code).toBe("THEME_NESTED_TOO_DEEP");
  }
});

test("accepts a background picture as JSON text, but not as an object", () => {
  const image = {
    full: "https://example.org/a.jpg",
    width: "1600px",
    height: 0,
    more: 1,
    thumb: "data:image/png;base64,AA",
  };
  // "1600px" is read as 1600. The height of 0, the unknown key and the "data:" address are dropped
  // without refusing the picture.
  const kept = '{"full":"https://example.org/a.jpg","width":1600}';
  const named = read({ theme: { display: { "background-image": JSON.stringify(image) } } });
  expect(named.pendingTheme?.theme.display).toEqual({ "background-image": kept });
  // The page shows this value and the account stores it, so nothing may remove it later.
  const { updates } = convertPendingThemeToPrivateSettings(named.pendingTheme);
  // The conversion cleans the value a second time, so cleaning a cleaned value must not change it.
  expect(updates?.display.set).toEqual({ "background-image": kept });
  expect(updates?.display.delete).not.toContain("background-image");
  // As an object, the record's members are visited one by one by the scan for remote references.
  // As JSON text, it is a single string.
  expect(errorsOf({ theme: { display: { "background-image": image } } })).toHaveLength(2);
});

test("checks pictures by their content, not by the type that the file claims", () => {
  const errorsWith = (picture: object) => errorsOf({ theme: { display: {}, assets: { background: picture } } });
  const whole = read({ theme: { display: {}, assets: { background: asset(pngOf(8000, 8000)) } } });
  // A picture that was read successfully adds a finding of severity "info". It is in the list of
  // warnings but isn't counted, hence a count of 0 with one entry.
  expect(whole).toMatchObject({ ok: true, warningCount: 0, warnings: [{ severity: "info" }] });
  expect(errorsWith(asset(jpegOf(4000, 3000, 200_000), { mediaType: "image/jpeg" }))).toEqual([]);
  const at = "theme.assets.background";
  // 30,000 by 30,000 is 900 million pixels, while the 64 million of the picture above are
  // accepted.
  expect(errorsWith(asset(pngOf(30_000, 30_000)))).toEqual([`THEME_ASSET_TOO_MANY_PIXELS ${at}.data`]);
  expect(errorsWith(asset("iVBORw0KGgo="))).toEqual([`THEME_ASSET_TOO_MANY_PIXELS ${at}.data`]);
  expect(errorsWith(asset(pngOf(1, 1), { mediaType: "image/webp" }))).toEqual([
    `THEME_ASSET_SIGNATURE_MISMATCH ${at}.mediaType`,
  ]);
  // A single "url" is reported both as an unknown field and as a remote asset, even though "a"
  // isn't a complete address.
  expect(errorsWith(asset(pngOf(1, 1), { url: "a", bytes: 66 }))).toEqual([
    ...[`THEME_UNKNOWN_ASSET_FIELD ${at}.url`, `THEME_REMOTE_ASSET_REJECTED ${at}.url`],
    `THEME_ASSET_SIZE_MISMATCH ${at}.bytes`,
  ]);
  // The length is a multiple of four, so it is only the "=" in the middle that makes this invalid.
  expect(errorsWith(asset("A=AA"))).toEqual([`THEME_INVALID_ASSET_DATA ${at}.data`]);
});

test("limits the size of each picture and of all together", () => {
  // A picture of exactly the maximum size is still accepted.
  const large = asset(pngOf(1, 1, THEME_ASSET_MAX_BYTES));
  expect(errorsOf({ theme: { display: {}, assets: { background: large } } })).toEqual([]);
  // Each of the two is small enough by itself, but together they have 7,400,000 bytes. The second
  // counts although its key is "other".
  const half = asset(pngOf(1, 1, 3_700_000));
  expect(errorsOf({ theme: { display: {}, assets: { background: half, other: half } } })).toEqual([
    "THEME_TOTAL_ASSETS_TOO_LARGE theme.assets",
  ]);
  // Previews have a lower limit than backgrounds: 1,800,000 bytes are too many here, while the
  // background above may have 3,700,000.
  const preview = asset(pngOf(1, 1, 1_800_000), { role: "preview" });
  expect(errorsOf({ theme: { display: {}, assets: { preview } } })).toContain(
    "THEME_DECODED_ASSET_TOO_LARGE theme.assets.preview.data",
  );
});
