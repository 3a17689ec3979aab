/**
 * Measures how long it takes to check a theme file, compared with parsing its JSON: with pictures of the maximum size,
 * or full of errors.
 */
import { type Figure, median } from "../scripts/bench.ts";
import { importThemeFileToPendingTheme, THEME_MAX_JSON_BYTES } from "../src/themes/file/index.ts";
import { pngOf } from "../src/themes/file/picture-fixture.ts";

const ROUNDS = 9;

/**
 * The size goes into the description as well as into the generated PNG, so both state the same
 * number of bytes.
 */
function asset(role: string, bytes: number): object {
  const picture = { type: "image", role, mediaType: "image/png", width: 1600, height: 1000, bytes, encoding: "base64" };
  return { ...picture, data: pngOf(1600, 1000, bytes) };
}

function fileOf(theme: object): string {
  const envelope = {
    format: "dovenix.theme",
    schemaVersion: 1,
    exportedAt: "2026-01-01T00:00:00Z",
    appVersion: "6.0.2",
  };
  return JSON.stringify({ ...envelope, theme });
}

/**
 * The median of nine runs is the fifth fastest, so a single pause for garbage collection doesn't
 * distort the figure.
 */
function timeOf(action: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    action();
    return performance.now() - start;
  });
  return median(times);
}

export async function measure(): Promise<Figure[]> {
  const assets = { background: asset("background", 5 * 1024 * 1024), preview: asset("preview", 1_700_000) };
  const pictures = fileOf({ display: { brightness: "dim" }, assets });
  // An entry takes six characters plus its digits: "k123456":0 and a comma make 12. All 700,000
  // together come to about 8.3 million characters.
  const keys = Array.from({ length: 700_000 }, (_, place) => [`k${place}`, 0]);
  const mistakes = fileOf({ display: Object.fromEntries(keys) });
  // Only the file with pictures has to be accepted, because the other one is full of errors on
  // purpose. Both are ASCII, so their length in characters is also their size in bytes.
  if (
    Math.max(pictures.length, mistakes.length) > THEME_MAX_JSON_BYTES ||
    !importThemeFileToPendingTheme(pictures).ok
  ) {
    throw new Error("The server doesn't accept the themes for this measurement.");
  }
  // Dividing by the parse time of the same text makes the figure depend less on the speed of the
  // machine.
  return [
    ["with pictures", pictures],
    ["of mistakes", mistakes],
  ].map(([name, text = ""]) => ({
    name: `checking a theme of ${Math.round(text.length / 1e6)} MB ${name}, beside its JSON.parse`,
    value: timeOf(() => importThemeFileToPendingTheme(text)) / timeOf(() => JSON.parse(text)),
    unit: "times",
  }));
}
