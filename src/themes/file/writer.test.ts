/*
 * Sends theme files through the whole cycle: account and window settings are built into a theme,
 * written as JSON or compressed, imported again and converted into lists of settings to set and to
 * delete. Tests that compare such a round trip therefore break when the writing and the reading
 * side disagree. The remaining cases check warnings on export, refusals on import and the
 * conversion of single texts and values. The tests share only one constant picture, so they can
 * run in any order.
 */
import { expect, test } from "vitest";
import { decodeThemeFileInput, THEME_TEXT_FORM_PREFIX } from "./codec.ts";
import {
  buildThemeFile,
  clampDisplayToThemes,
  convertPendingThemeToPrivateSettings,
  encodeCompressedThemeFile,
  importThemeFileToPendingTheme,
  importThemeFileToPendingThemeAsync,
  normalizeDesktopThemeSettings,
  plainThemeText,
  serializeThemeFile,
  THEME_DISPLAY_FIELDS,
} from "./index.ts";
import { pngOf } from "./picture-fixture.ts";

/**
 * Only the header is real: 27 bytes that state 1600 by 1000, padded to 67. That is enough wherever
 * size and type are read from the first bytes.
 */
const picture = `data:image/png;base64,${pngOf(1600, 1000)}`;

test("keeps the name of a photo's author", () => {
  const photo = {
    full: "/images/photos/quiet-fog.svg",
    link: "https://photos.example/1",
    photographer: "Tomás Arrieta",
  };
  // The photo is stored as JSON text within a setting. Its accented letter must survive, although
  // names and descriptions of themes are limited to ASCII.
  const { theme } = buildThemeFile({ display: { "background-image": JSON.stringify(photo) } });
  const { pendingTheme } = importThemeFileToPendingTheme(serializeThemeFile(theme));
  const { updates } = convertPendingThemeToPrivateSettings(pendingTheme);
  expect(JSON.parse(updates?.display.set["background-image"] ?? "")).toMatchObject(photo);
});

test("exports and imports a look without changes", async () => {
  const display = {
    ...{ brightness: "dim", backgroundBlur: "12", backgroundBrightness: "100", backgroundMotion: "1" },
    ...{ mixBlendMode: "multiply", stackBackgroundColor: "#AABBCC", reducedMotionAll: "1", stackTextEnabled: "0" },
    "background-image": picture,
  };
  const desktopSettings = { desktopWindowTransparency: 32, desktopBackdropBlurAmount: 20, hotkey: "F1" };
  // 23:30 at five hours behind UTC is 04:30 on the next day in UTC, hence the 4th in the file name
  // below. `hotkey` isn't a theme setting and must not get into the file.
  const options = { desktopSettings, name: plainThemeText("Grün & „Blau“"), exportedAt: "2026-02-03T23:30:00-05:00" };
  const { fileName, theme, warnings } = buildThemeFile({ display }, options);
  expect(fileName).toBe("grun-blau-2026-02-04.dnv");
  // The single warning concerns the setting, not the picture: the setting is left out of the file,
  // while the picture itself travels in `assets`.
  expect(warnings.map(({ field }) => field)).toEqual(["theme.display.background-image"]);
  expect(theme.theme.assets?.background).toMatchObject({
    mediaType: "image/png",
    width: 1600,
    height: 1000,
    bytes: 67,
  });

  const { base64, blob, compressedBytes } = await encodeCompressedThemeFile(theme);
  const results = await Promise.all(
    [serializeThemeFile(theme), base64, await blob.arrayBuffer()].map((form) =>
      importThemeFileToPendingThemeAsync(form),
    ),
  );
  expect(results.map(({ compressedBytes, fileEncoding }) => [fileEncoding, compressedBytes])).toEqual([
    ["json", 0],
    ["gzip-base64", compressedBytes],
    ["gzip", compressedBytes],
  ]);
  const changes = results.map(({ pendingTheme }) => convertPendingThemeToPrivateSettings(pendingTheme).updates);
  expect(changes[1]).toEqual(changes[0]);
  expect(changes[2]).toEqual(changes[0]);
  // Without this check, the two comparisons above would also pass if all three imports had failed
  // and returned nothing.
  expect(changes[0]).toMatchObject({ target: "private", assets: { background: theme.theme.assets?.background } });
  // Values equal to their default, such as the brightness "100" and the switch "0", are omitted
  // from the file and so end up in `delete`. `reducedMotionAll` isn't portable and appears in
  // neither list, even though it was on.
  expect(changes[0]?.display).toEqual({
    set: {
      ...{ brightness: "dim", backgroundBlur: "12", backgroundMotion: "1" },
      ...{ mixBlendMode: "multiply", stackBackgroundColor: "#aabbcc" },
    },
    delete: [
      ...["background-image", "backgroundBrightness", "stackBrightness", "stackBackgroundEnabled"],
      ...[
        "stackBackgroundOpacity",
        "stackTextEnabled",
        "stackTextColor",
        "backgroundTextEnabled",
        "backgroundTextColor",
      ],
    ],
  });
  // The blur amount of 20 is the default, so only the transparency is set; the other six of the
  // seven window settings are reset.
  expect(changes[0]?.desktop.set).toEqual({ desktopWindowTransparency: 32 });
  expect(changes[0]?.desktop.delete).toHaveLength(6);
});

test("exports a brightness beyond the range of themes as their maximum", () => {
  const display = { backgroundBrightness: "296", stackBrightness: 80 };
  const { theme, warnings } = buildThemeFile({ display: clampDisplayToThemes(display) });
  expect([theme.theme.display, warnings]).toEqual([{ backgroundBrightness: 200, stackBrightness: 80 }, []]);
  // Without clamping, 296 exceeds the maximum of 200, and the setting is skipped with a warning
  // instead of being reduced.
  expect(buildThemeFile({ display }).warnings).toMatchObject([{ code: "THEME_EXPORT_FIELD_SKIPPED" }]);
});

test("reports pictures that can't be embedded, and exports the look without them", () => {
  const embed = (background: unknown) => {
    const { theme, warnings } = buildThemeFile(
      { display: { "background-image": picture } },
      { assets: { background } },
    );
    // The first warning is the one about the `background-image` setting, which this display causes
    // regardless of the asset passed.
    return [
      theme.theme.assets?.background?.width,
      ...warnings.slice(1).map(({ code }) => code.replace("THEME_EXPORT_ASSET_", "")),
    ];
  };
  // `undefined` falls back to the picture in the display settings, whereas `null` explicitly means
  // no picture.
  expect(embed(undefined)).toEqual([1600]);
  expect(embed(null)).toEqual([undefined]);
  expect(embed({ data: pngOf(9, 9), mediaType: "image/jpg" })).toEqual([undefined, "SIGNATURE"]);
  // The stated 7 by 8 is kept although the header says 9 by 9, but a stated size of 1 byte doesn't
  // fit the 67 decoded ones.
  expect(embed({ data: pngOf(9, 9), mediaType: "image/png", width: 7, height: 8, bytes: 1 })).toEqual([
    7,
    "SIZE_NORMALIZED",
  ]);
  expect(embed({ full: "https://example.org/a.jpg" })).toEqual([undefined, "REMOTE"]);
  expect(embed({ id: "a" })).toEqual([undefined, "MISSING"]);
  // These 67 bytes claim more than four billion pixels, so a limit on bytes alone wouldn't stop
  // them.
  expect(embed(`data:image/png;base64,${pngOf(65_000, 65_000)}`)).toEqual([undefined, "TOO_MANY_PIXELS"]);
});

test.each([
  ["Crème brûlée – Straße", "Creme brulee - Strasse"],
  ["data: //x", "data //x"],
  ["// https://example.org", "https //example.org"],
  ["夜 <b>", "b"],
  ["🌿", ""],
])("%s can be written as %j", (typed, written) => {
  expect(plainThemeText(typed)).toBe(written);
  if (written) expect(importThemeFileToPendingTheme(buildThemeFile({}, { name: written }).theme).ok).toBe(true);
});

test("refuses files that are damaged or decompress beyond the limit", async () => {
  const { theme } = buildThemeFile({}, { description: "x".repeat(200) });
  const { base64, blob, jsonBytes } = await encodeCompressedThemeFile(theme);
  const broken = `${THEME_TEXT_FORM_PREFIX}${btoa("{}")}`;
  // Line breaks every 76 characters, as mail programs insert them, must not make the text form
  // unreadable.
  const wrapped = THEME_TEXT_FORM_PREFIX + base64.slice(THEME_TEXT_FORM_PREFIX.length).replace(/.{76}/g, "$&\n");
  expect((await decodeThemeFileInput(wrapped, { maxJsonBytes: jsonBytes })).text).toBe(serializeThemeFile(theme));
  // The limit is inclusive: exactly `jsonBytes` was accepted above, one byte less is refused. The
  // other two are a truncated stream and valid Base64 that isn't compressed data.
  const refused = await Promise.all([
    importThemeFileToPendingThemeAsync(base64, { maxJsonBytes: jsonBytes - 1 }),
    importThemeFileToPendingThemeAsync((await blob.arrayBuffer()).slice(0, 60)),
    importThemeFileToPendingThemeAsync(broken),
  ]);
  for (const result of refused) {
    expect(result).toMatchObject({
      ok: false,
      fileEncoding: "unreadable",
      errors: [{ code: "THEME_COMPRESSION_FAILED" }],
    });
  }
});

test("returns valid values, whatever the window's settings contain", () => {
  // 250 is clamped to 100 and "12px" is read as 12. "HUD" matches no material, because case
  // counts, so the result is the default and not a converted spelling.
  const given = { desktopWindowTransparency: "250", desktopBackdropBlurAmount: "12px", desktopVibrancyMaterial: "HUD" };
  expect(normalizeDesktopThemeSettings({ ...given, desktopBackdropBlur: "yes" })).toEqual({
    ...{ desktopWindowBackgroundEnabled: false, desktopAppearanceMode: "solid", desktopBackdropBlur: false },
    ...{ desktopBackdropBlurAmount: 12, desktopVibrancyMaterial: "hud" },
    ...{ desktopBackgroundImageOpacity: 100, desktopWindowTransparency: 100 },
  });
});

test("an incomplete import can't change a look, and an empty theme resets the old one", () => {
  expect(convertPendingThemeToPrivateSettings(null).errors[0]?.message).toBe("A validated pending theme is required.");
  const { pendingTheme } = importThemeFileToPendingTheme(buildThemeFile({}).theme);
  const { updates } = convertPendingThemeToPrivateSettings(pendingTheme);
  const keys = Object.keys(THEME_DISPLAY_FIELDS).filter((key) => key !== "reducedMotionAll");
  expect(updates?.display).toEqual({ set: {}, delete: keys });
  // With `complete: false`, settings that the theme lacks stay as they are, so an empty theme
  // changes nothing.
  expect(convertPendingThemeToPrivateSettings(pendingTheme, { complete: false }).updates?.display.delete).toEqual([]);
});
