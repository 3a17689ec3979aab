/**
 * Checks every theme before it can affect the look: selected files, built-in themes, and those on the account server. A
 * single mistake refuses the whole file, and all mistakes are reported together. Nothing is applied.
 */
import { validateThemeAssets } from "./assets.ts";
import { type DecodedThemeFileInput, decodeThemeFileInput, type ThemeSizeLimit } from "./codec.ts";
import { createThemeIssue, FirstIssues, type ThemeIssue } from "./issues.ts";
import {
  THEME_DESKTOP_FIELDS,
  THEME_DISPLAY_FIELDS,
  THEME_FORMAT_ID,
  THEME_GENERATOR_FIELD_LIMITS,
  THEME_MAX_JSON_BYTES,
  THEME_OPTIONAL_FIELDS,
  THEME_REQUIRED_FIELDS,
  THEME_SCHEMA_VERSION,
  THEME_TEXT_LIMITS,
  THEME_UNSAFE_OBJECT_KEYS,
  type ThemeAssets,
  type ThemeDesktopValues,
  type ThemeDisplayValues,
  type ThemeFieldSpec,
  type ThemeGenerator,
  type ThemeValue,
} from "./schema.ts";
import { cleanThemeText, isRemoteOrExecutableReference, isSafeThemeText } from "./texts.ts";
import { cloneThemeJson, isParsableDate, isPlainObject, normalizeHexColor, type PlainObject } from "./values.ts";

/** A checked theme that hasn't been applied yet. It contains only what the tables of the format define. */
export interface PendingTheme {
  format: typeof THEME_FORMAT_ID;
  /**
   * Can be higher than THEME_SCHEMA_VERSION, because a newer file only causes a warning.
   */
  schemaVersion: number;
  /**
   * The text as it is in the file. It can be a date without a time, such as "2026-06-19".
   */
  exportedAt: string;
  appVersion: string;
  /** "" if the file has none, like the next two */
  name: string;
  author: string;
  description: string;
  generator: ThemeGenerator;
  /**
   * "desktop" and "assets" are empty objects if the file has none. Settings that are missing here
   * are reset by the conversion, unless it is told to keep them.
   */
  theme: { desktop: ThemeDesktopValues; display: ThemeDisplayValues; assets: ThemeAssets };
  /** Proves that the file was checked. The conversion accepts nothing else. */
  _meta: { pendingTheme: true };
}

export type ThemeImportOptions = ThemeSizeLimit;

/**
 * To find out how many mistakes there are, use the counts, not the lengths of the lists: 20,000
 * errors leave 100 entries in "errors".
 */
interface Findings {
  /** The first hundred */
  errors: ThemeIssue[];
  /** The first hundred, including those that only report a success */
  warnings: ThemeIssue[];
  /** The actual number */
  errorCount: number;
  /**
   * Leaves out findings of severity "info", so it can be 0 although "warnings" has an entry.
   */
  warningCount: number;
}
/**
 * Check "ok" first: it tells TypeScript whether "pendingTheme" is a theme or null. Warnings can be
 * present in both cases.
 */
export type ThemeImportResult = Findings &
  ({ ok: true; pendingTheme: PendingTheme } | { ok: false; pendingTheme: null });
export type ThemeFileImportResult = ThemeImportResult & {
  /** The format of the file */
  fileEncoding: DecodedThemeFileInput["format"] | "unreadable";
  /** 0 for plain JSON */
  compressedBytes: number;
};

/** Collects the findings of one import. */
class Report {
  /**
   * Public, because the check of the pictures adds its findings to these two lists directly
   * instead of calling the methods below.
   */
  readonly errors = new FirstIssues();
  readonly warnings = new FirstIssues();

  /**
   * Doesn't throw, so the checks continue and can find more. One call is enough for result() to
   * refuse the file.
   */
  error(code: string, field: string, message: string, expected: string, received: unknown): void {
    this.errors.push(createThemeIssue(code, field, message, expected, received));
  }

  warn(code: string, field: string, message: string, expected: string, received: unknown): void {
    this.warnings.push(createThemeIssue(code, field, message, expected, received, "warning"));
  }

  /**
   * Has to be called after all checks, because the counts are copied at this moment. Null refuses
   * the file even if no error was reported.
   */
  result(theme: PendingTheme | null): ThemeImportResult {
    const findings: Findings = {
      errors: this.errors.kept,
      warnings: this.warnings.kept,
      errorCount: this.errors.count,
      warningCount: this.warnings.count,
    };
    // The count decides, not the given theme. Callers can therefore pass a theme with invalid
    // parts, which is discarded here if anything was reported.
    return theme && !this.errors.count
      ? { ok: true, pendingTheme: theme, ...findings }
      : { ok: false, pendingTheme: null, ...findings };
  }
}

/**
 * For input that fails before its fields can be examined. The empty field name means the file as a
 * whole.
 */
function refusal(code: string, message: string, expected: string, received: unknown): ThemeImportResult {
  const report = new Report();
  report.error(code, "", message, expected, received);
  return report.result(null);
}

/**
 * Takes a description of the size, such as "text(33)", rather than the content, which could be
 * huge.
 */
function tooLarge(received: string): ThemeImportResult {
  const expected = "JSON document within the configured size limit";
  return refusal("THEME_FILE_TOO_LARGE", "The theme file is too large.", expected, received);
}

/** The result for a file that was refused because of its size, without reading it */
export function createThemeFileSizeRejection(byteCount: number, options: ThemeImportOptions = {}): ThemeImportResult {
  // A limit of 0 counts as not given, as it does when importing and decoding.
  return tooLarge(`file(${byteCount} bytes, limit ${options.maxJsonBytes || THEME_MAX_JSON_BYTES})`);
}

/** A valid theme has four levels. Much deeper files would overflow the stack. */
const MAX_DEPTH = 64;

/** Searches for keys that are forbidden everywhere in a file, even in unknown parts. */
function scanThemeDocument(value: object, path: string, report: Report, depth = 0): void {
  // The document itself has depth 0, so level 64 is still searched and level 65 is reported. Only
  // this branch ends; its siblings are still searched. What lies below needs no search, because
  // the error already refuses the file.
  if (depth > MAX_DEPTH) {
    const expected = `at most ${MAX_DEPTH} levels`;
    report.error("THEME_NESTED_TOO_DEEP", path, "Theme files cannot be nested this deeply.", expected, value);
    return;
  }
  if (Array.isArray(value)) {
    for (let place = 0; place < value.length; place++) {
      const element: unknown = value[place];
      if (typeof element === "object" && element) scanThemeDocument(element, `${path}[${place}]`, report, depth + 1);
    }
    return;
  }
  // The path of the document is "", so its own keys get no leading dot. Together with the index of
  // arrays, this gives paths such as "x[0].y".
  const pathOf = (key: string) => (path ? `${path}.${key}` : key);
  for (const key of Object.keys(value)) {
    const member = (value as PlainObject)[key];
    // The value of a forbidden key isn't searched, because the key alone refuses the file.
    if (THEME_UNSAFE_OBJECT_KEYS.includes(key)) {
      const message = "Theme files cannot hold this key.";
      report.error("THEME_UNSAFE_OBJECT_KEY", pathOf(key), message, "safe JSON object key", key);
    } else if (typeof member === "object" && member) {
      scanThemeDocument(member, pathOf(key), report, depth + 1);
    } else if (isRemoteOrExecutableReference(member)) {
      // The JSON text of a background picture gets past this check even with addresses in it. They
      // are cleaned when the field itself is validated.
      const message = "Theme files cannot load remote or executable references during import.";
      report.error("THEME_REMOTE_REFERENCE_REJECTED", pathOf(key), message, "local text", member);
    }
  }
}

const KNOWN_FIELDS: readonly string[] = [...THEME_REQUIRED_FIELDS, ...THEME_OPTIONAL_FIELDS];
const PLAIN_TEXT = "plain text within the accepted length";

/**
 * Only reports and returns nothing; the import reads the values from the document again
 * afterwards. All checks run even if earlier ones fail, except that a theme that isn't an object
 * ends the function.
 */
function validateThemeFileEnvelope(file: PlainObject, report: Report): void {
  for (const key of Object.keys(file)) {
    if (KNOWN_FIELDS.includes(key)) continue;
    report.warn("THEME_UNKNOWN_FIELD", key, "Unknown theme field ignored.", KNOWN_FIELDS.join(", "), file[key]);
  }
  // A field that is missing here can be reported again by its own check below, which then sees
  // undefined.
  for (const key of THEME_REQUIRED_FIELDS) {
    if (Object.hasOwn(file, key)) continue;
    report.error("THEME_MISSING_REQUIRED_FIELD", key, "A required theme field is missing.", "present field", undefined);
  }
  const { appVersion, exportedAt, format, schemaVersion, theme } = file;
  if (format !== THEME_FORMAT_ID) {
    const message = "The theme format is not supported.";
    report.error("THEME_UNSUPPORTED_FORMAT", "format", message, THEME_FORMAT_ID, format);
  }
  // The first condition has to come first: it refuses everything but whole numbers, including "2",
  // so Number() never gets an array or object here.
  if (!Number.isInteger(schemaVersion) || Number(schemaVersion) < 1) {
    const message = "The theme schema version is invalid.";
    report.error("THEME_INVALID_SCHEMA_VERSION", "schemaVersion", message, "positive integer", schemaVersion);
  }
  // Number() converts an array by joining its elements, level by level, which would overflow the
  // stack for a deeply nested one. Strings are included, so "2" can cause both the error above and
  // this warning.
  const isNumber = typeof schemaVersion === "number" || typeof schemaVersion === "string";
  if (isNumber && Number(schemaVersion) > THEME_SCHEMA_VERSION) {
    const message = "The theme schema is newer than this importer.";
    report.warn("THEME_NEWER_SCHEMA_VERSION", "schemaVersion", message, String(THEME_SCHEMA_VERSION), schemaVersion);
  }
  if (!isParsableDate(exportedAt)) {
    const message = "The export date is invalid.";
    report.error("THEME_INVALID_EXPORTED_AT", "exportedAt", message, "ISO 8601 date and time", exportedAt);
  }
  // Overlaps with the check of all texts below: an appVersion of 6 is reported by both.
  if (!cleanThemeText(appVersion, THEME_TEXT_LIMITS.appVersion)) {
    const message = "The application version is invalid.";
    report.error("THEME_INVALID_APP_VERSION", "appVersion", message, "non-empty version string", appVersion);
  }
  // Absent texts are skipped, because the optional ones may be missing and the required ones have
  // been reported above.
  for (const [key, max] of Object.entries(THEME_TEXT_LIMITS)) {
    if (!Object.hasOwn(file, key) || isSafeThemeText(file[key], max)) continue;
    report.error("THEME_UNSAFE_TEXT", key, "Theme text fields must be plain local text.", PLAIN_TEXT, file[key]);
  }
  if (!isPlainObject(theme)) {
    report.error("THEME_INVALID_THEME_OBJECT", "theme", "The theme payload must be an object.", "object", theme);
    // The theme can be null here, and taking properties from it would throw.
    return;
  }
  const { desktop, display } = theme;
  if (!isPlainObject(display)) {
    const message = "Theme display settings must be an object.";
    report.error("THEME_INVALID_DISPLAY_OBJECT", "theme.display", message, "object", display);
  }
  // Unlike the display settings, these may be missing, which means that the theme has none.
  if (desktop !== undefined && !isPlainObject(desktop)) {
    const message = "Theme desktop settings must be an object when present.";
    report.error("THEME_INVALID_DESKTOP_OBJECT", "theme.desktop", message, "object", desktop);
  }
}

/**
 * Unknown keys only cause warnings here, while unknown settings refuse the file. The returned
 * object contains only texts that were accepted, so it is {} if there are none.
 */
function validateThemeGenerator(generator: unknown, report: Report): ThemeGenerator {
  if (generator === undefined) return {};
  if (!isPlainObject(generator)) {
    report.error("THEME_INVALID_GENERATOR", "generator", "The generator must be an object.", "object", generator);
    return {};
  }
  const accepted: ThemeGenerator = {};
  for (const key of Object.keys(generator)) {
    const value = generator[key];
    const field = `generator.${key}`;
    if (key !== "app" && key !== "platform") {
      const message = "Unknown generator field ignored.";
      report.warn("THEME_UNKNOWN_GENERATOR_FIELD", field, message, "app or platform", value);
    } else if (isSafeThemeText(value, THEME_GENERATOR_FIELD_LIMITS[key])) {
      // The key can only be "app" or "platform" at this point, so no name from the file is used to
      // create a property.
      accepted[key] = cleanThemeText(value, THEME_GENERATOR_FIELD_LIMITS[key]);
    } else report.error("THEME_UNSAFE_GENERATOR_TEXT", field, "The generator must be plain text.", PLAIN_TEXT, value);
  }
  return accepted;
}

/** The value as a theme stores it. If the field doesn't accept it, returns undefined and reports an error. */
function validateThemeFieldValue(
  spec: ThemeFieldSpec,
  value: unknown,
  field: string,
  report: Report,
): ThemeValue | undefined {
  const refuse = (code: string, message: string, expected: string) =>
    report.error(code, field, message, expected, value);
  switch (spec.type) {
    case "background-image": {
      // The same function runs again during the conversion. The theme keeps its cleaned result,
      // not the text from the file.
      const image = spec.toRuntime?.(value);
      const message = "The theme background image metadata is invalid.";
      if (!image) refuse("THEME_INVALID_BACKGROUND_IMAGE", message, "background image metadata JSON");
      return image;
    }
    case "integer":
      // Both limits are included. Strings aren't converted, so "12" is refused although 12 might
      // be accepted.
      if (Number.isInteger(value) && Number(value) >= spec.min && Number(value) <= spec.max) return Number(value);
      refuse(
        "THEME_INVALID_FIELD_VALUE",
        "The theme field is outside the accepted range.",
        `integer ${spec.min}..${spec.max}`,
      );
      return undefined;
    case "color": {
      const color = normalizeHexColor(value);
      if (!color) refuse("THEME_INVALID_COLOR", "The theme field must be a color.", "#rrggbb");
      return color;
    }
    case "enum": {
      // The comparison is exact, including the case. Returning the entry from the list, not the
      // given value, provides the specific type without a cast.
      const word = spec.values.find((known) => known === value);
      if (!word) refuse("THEME_INVALID_CHOICE", "The theme field has an unknown value.", spec.values.join(", "));
      return word;
    }
    case "boolean":
      if (typeof value === "boolean") return value;
      refuse("THEME_INVALID_BOOLEAN", "The theme field must be a boolean.", "true or false");
      return undefined;
  }
}

function validateThemeFields(
  group: "display" | "desktop",
  values: unknown,
  fields: Readonly<Record<string, ThemeFieldSpec>>,
  report: Report,
): Record<string, ThemeValue> {
  // Gets only keys that the table of fields contains, so a file can't add other properties to it.
  const accepted: Record<string, ThemeValue> = {};
  // A group of the wrong type has already been reported with the envelope, and a missing desktop
  // group is no mistake, so there is nothing to report here.
  if (!isPlainObject(values)) return accepted;
  for (const key of Object.keys(values)) {
    const field = `theme.${group}.${key}`;
    // Inherited properties such as "toString" aren't fields.
    const spec = Object.hasOwn(fields, key) ? fields[key] : undefined;
    if (spec) {
      // False and 0 can be valid settings, so only undefined means that the value was refused.
      const value = validateThemeFieldValue(spec, values[key], field, report);
      if (value !== undefined) accepted[key] = value;
    } else {
      // Results in THEME_UNKNOWN_DISPLAY_FIELD or THEME_UNKNOWN_DESKTOP_FIELD.
      const code = `THEME_UNKNOWN_${group.toUpperCase()}_FIELD`;
      report.error(
        code,
        field,
        `Unknown ${group} fields are not supported.`,
        `known ${group} visual field`,
        values[key],
      );
    }
  }
  return accepted;
}

/** The parsed document, or the result that ends the import */
function parseThemeFileInput(input: unknown, limit: number): { document: unknown } | { end: ThemeImportResult } {
  if (typeof input === "string") {
    // Checked before parsing, so that an oversized text costs no more than this comparison. It
    // counts characters of the string, and a text of exactly the limit is accepted.
    if (input.length > limit) return { end: tooLarge(`text(${input.length})`) };
    try {
      return { document: JSON.parse(input) };
    } catch (error) {
      const reason = (error instanceof Error && error.message) || input;
      return { end: refusal("THEME_INVALID_JSON", "The theme file is not valid JSON.", "valid JSON", reason) };
    }
  }
  try {
    // Content that is already parsed is copied, so the checks work on plain JSON data. If copying
    // throws, for example because an object contains itself, the refusal below is returned, as it
    // is for null or a number.
    if (isPlainObject(input)) return { document: cloneThemeJson(input) };
  } catch {
    // The object can't be converted to JSON.
  }
  const message = "The theme could not be read.";
  return { end: refusal("THEME_INVALID_INPUT", message, "JSON text or object", input) };
}

/** Checks the JSON text of a theme file, or its parsed content. */
export function importThemeFileToPendingTheme(input: unknown, options: ThemeImportOptions = {}): ThemeImportResult {
  const parsed = parseThemeFileInput(input, options.maxJsonBytes || THEME_MAX_JSON_BYTES);
  if ("end" in parsed) return parsed.end;
  const { document } = parsed;
  const report = new Report();
  // Runs first, so its errors precede all others. Later checks run even if it finds too many
  // levels, so they must not descend into unknown values without a limit.
  if (typeof document === "object" && document) scanThemeDocument(document, "", report);
  if (!isPlainObject(document)) {
    report.error("THEME_INVALID_DOCUMENT", "", "The theme file must contain an object.", "object", document);
    return report.result(null);
  }
  validateThemeFileEnvelope(document, report);
  const generator = validateThemeGenerator(document["generator"], report);
  // The empty object lets the remaining checks run without a second error for a theme that has
  // already been reported.
  const theme = isPlainObject(document["theme"]) ? document["theme"] : {};
  const display: ThemeDisplayValues = validateThemeFields("display", theme["display"], THEME_DISPLAY_FIELDS, report);
  const desktop: ThemeDesktopValues = validateThemeFields("desktop", theme["desktop"], THEME_DESKTOP_FIELDS, report);
  const pictures = theme["assets"];
  // Adds its errors to the report's own list, so a refused picture also refuses the file.
  const assets = isPlainObject(pictures) ? validateThemeAssets(pictures, report.errors, report.warnings) : {};
  return report.result({
    // Anything that doesn't match these types has already been reported, which refuses the file.
    format: document["format"] as typeof THEME_FORMAT_ID,
    schemaVersion: document["schemaVersion"] as number,
    exportedAt: document["exportedAt"] as string,
    appVersion: document["appVersion"] as string,
    name: cleanThemeText(document["name"], THEME_TEXT_LIMITS.name),
    author: cleanThemeText(document["author"], THEME_TEXT_LIMITS.author),
    description: cleanThemeText(document["description"], THEME_TEXT_LIMITS.description),
    generator,
    theme: { desktop, display, assets },
    _meta: { pendingTheme: true },
  });
}

/** Checks a theme file of any format. Never rejects. */
export async function importThemeFileToPendingThemeAsync(
  input: unknown,
  options: ThemeImportOptions = {},
): Promise<ThemeFileImportResult> {
  try {
    // Awaited inside the try block, so that invalid Base64 or damaged gzip data is caught here. A
    // compressed file that exceeds the limit also ends up there, as THEME_COMPRESSION_FAILED,
    // while plain JSON that is too long gets THEME_FILE_TOO_LARGE from the import.
    const { compressedBytes, format, text } = await decodeThemeFileInput(input, options);
    // The format is reported even if the theme is refused: gzipped text that isn't valid JSON
    // still has the encoding "gzip".
    return { ...importThemeFileToPendingTheme(text, options), fileEncoding: format, compressedBytes };
  } catch (error) {
    const message = "The compressed theme file could not be read or written.";
    // Anything can be thrown, so a value that isn't an Error, or has no message, is passed on as
    // it is.
    const reason = (error instanceof Error && error.message) || error;
    const result = refusal("THEME_COMPRESSION_FAILED", message, "gzip-compressed DNV file", reason);
    return { ...result, fileEncoding: "unreadable", compressedBytes: 0 };
  }
}
