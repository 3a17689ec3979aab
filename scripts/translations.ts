/**
 * `node scripts/run.mjs translations`, and a part of `npm test`: checks that every text has a German, French and
 * Spanish translation with the same placeholders, and that each id belongs to only one text.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, relative } from "node:path";
import { type LanguageCode, markersIn } from "../shared/language/index.ts";

const SOURCES = ["shared", "src", "desktop", "local-server"];
/** Texts that several programs or subsystems share. All others are in `texts/` of their subsystem. */
const TABLES = "shared/language/translations";
const LANGUAGES = { de: "German", fr: "French", es: "Spanish" } satisfies Record<Exclude<LanguageCode, "en">, string>;

/** Texts of the main process that are always English: those of the detached player, and two codes for support */
const MAY_STAY_ENGLISH = new Set(["odpl01", "odpl02", "mc0003", "mc0013", "u4p0cf", "u4p0er"]);

/** A text in a string or in markup that would be shown with its brackets, because its id is missing or invalid */
const NO_MARKER = /["'`>](\[\[\p{L}[^[\]]*(?<!\s=[a-z0-9]+)\]\])/giu;

interface SourceText {
  text: string;
  /** The first file that contains the text */
  file: string;
}

/** Returns the files in and below a folder, with paths relative to the project. They contain "/" on Windows, too. */
function filesBelow(root: string, folder: string, isWanted: (name: string) => boolean): string[] {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && isWanted(entry.name))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)).replaceAll("\\", "/"))
    .sort();
}

/**
 * Returns the text as it is shown in a page, because quotes and line breaks are escaped differently in markup and in
 * scripts.
 */
function plainText(written: string): string {
  return written
    .replace(/\\n/g, " ")
    .replace(/\\(.)/g, "$1")
    .replace(/&(?:#39|apos);/g, "'")
    .replace(/&quot;/g, '"')
    .replace(/&lt;/g, "<")
    .replace(/&gt;/g, ">")
    .replace(/&amp;/g, "&")
    .replace(/\s+/g, " ");
}

function placeholders(text: string): string {
  return [...new Set(text.match(/\{\w+\}|\$\d/g))].sort().join(" ");
}

/** Returns a sentence for each error in the texts of the application. */
export function checkTranslations(root = "."): string[] {
  const read = (file: string) => readFileSync(join(root, file), "utf8");
  const faults: string[] = [];
  const texts = new Map<string, SourceText>();
  const sources = SOURCES.flatMap((folder) =>
    filesBelow(root, folder, (name) => /\.(?:ts|html)$/.test(name) && !name.endsWith(".test.ts")),
  );
  for (const file of sources) {
    const source = read(file);
    for (const [, text] of source.matchAll(NO_MARKER)) {
      faults.push(`${text} (${file}) doesn't end with " =" and an id of letters and digits.`);
    }
    for (const marker of markersIn(source)) {
      // Code can contain double brackets too, but our texts never do.
      const text = plainText(marker.text.split("[[").at(-1)!);
      const known = texts.get(marker.id);
      if (!known) texts.set(marker.id, { text, file });
      else if (known.text !== text) {
        faults.push(`The id ${marker.id} is used for "${known.text}" (${known.file}) and for "${text}" (${file}).`);
      }
    }
  }

  for (const [code, language] of Object.entries(LANGUAGES)) {
    const translations = new Map<string, SourceText>();
    const files = [
      ...filesBelow(root, join(TABLES, code), (name) => name.endsWith(".json")),
      ...filesBelow(root, "src", (name) => name === `${code}.json`),
    ];
    for (const file of files) {
      for (const [id, text] of Object.entries(JSON.parse(read(file)) as Record<string, string>)) {
        const known = translations.get(id);
        if (known && known.text !== text) {
          faults.push(`The ${language} translation of ${id} differs between ${known.file} and ${file}.`);
        }
        translations.set(id, { text, file });
      }
    }
    for (const [id, { text, file }] of texts) {
      const translation = translations.get(id);
      if (!translation?.text) {
        if (!MAY_STAY_ENGLISH.has(id)) faults.push(`"${text}" (${id}, ${file}) has no ${language} translation.`);
      } else if (placeholders(translation.text) !== placeholders(text)) {
        faults.push(`The ${language} translation of ${id} has other placeholders than "${text}" (${file}).`);
      }
    }
    for (const [id, { file }] of translations) {
      if (!texts.has(id)) faults.push(`${file} translates ${id}, but no text has this id.`);
    }
  }
  return faults;
}

export async function main(): Promise<void> {
  const faults = checkTranslations();
  if (faults.length) throw new Error(faults.join("\n"));
  console.log("All texts are translated.");
}
